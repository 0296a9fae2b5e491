/** The application's id at OpenAI. It has a file of its own because the configuration of the unit tests imports it. */
export const OPENAI_CLIENT_ID = 'app_kelvanetrial'
