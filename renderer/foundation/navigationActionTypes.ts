export const navigationActionTypes = {
  /** Resets the store, so that no data of the previous user remains. */
  RESET_STATES: 'navigation/resetStates',
  GENERIC_ERROR: 'NAVIGATION_GENERIC_ERROR',
  ADHOC_CHAT_CREATOR: 'ADHOC_CHAT_CREATOR',
  PEOPLE_CHAT_CREATOR: 'PEOPLE_CHAT_CREATOR',
} as const;
