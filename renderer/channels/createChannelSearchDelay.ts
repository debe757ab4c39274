/** Milliseconds without typing before the channel directory or the dialog for a new channel sends a request. */
export const CREATE_CHANNEL_SEARCH_DELAY_MS = 300;
