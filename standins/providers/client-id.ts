/** The name under which OpenAI knows the application. On its own, since the unit tests' configuration reads it. */
export const OPENAI_CLIENT_ID = 'app_kelvanetrial'
