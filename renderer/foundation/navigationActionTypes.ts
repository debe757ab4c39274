export const navigationActionTypes = {
  /** Resets the whole store. */
  RESET_STATES: 'navigation/resetStates',
  GENERIC_ERROR: 'NAVIGATION_GENERIC_ERROR',
  ADHOC_CHAT_CREATOR: 'ADHOC_CHAT_CREATOR',
  PEOPLE_CHAT_CREATOR: 'PEOPLE_CHAT_CREATOR',
} as const;
