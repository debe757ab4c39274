export const navigationActionTypes = {
  /** The root reducer rebuilds the whole store on it. */
  RESET_STATES: 'navigation/resetStates',
  GENERIC_ERROR: 'NAVIGATION_GENERIC_ERROR',
  ADHOC_CHAT_CREATOR: 'ADHOC_CHAT_CREATOR',
  PEOPLE_CHAT_CREATOR: 'PEOPLE_CHAT_CREATOR',
} as const;
