/** Milliseconds without typing before the dialog sends a request. */
export const CREATE_CHANNEL_SEARCH_DELAY_MS = 300;
