/** The dialog that creates a channel asks the server once the typing has paused this long. */
export const CREATE_CHANNEL_SEARCH_DELAY_MS = 300;
