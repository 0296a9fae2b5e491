/**
 * Declares the plugin's id and the one channel that it provides.
 */
export default { id: 'wecom-openclaw-plugin', channels: ['wecom'] }
