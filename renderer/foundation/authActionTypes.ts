/** The auth slice's action types, and the error types of the page's error model. */
export const authActionTypes = {
  LOGOUT: 'auth/logout',
  LOGOUT_AND_CLEAR: 'auth/logoutAndClear',
  AUTHENTICATION_ERROR: 'AUTHENTICATION_ERROR',
  SERVER_DOWN_ERROR: 'SERVER_DOWN_ERROR',
  WIPEOUT_ERROR: 'WP',
  DEACTIVATE_ERROR: 'DP',
  DISABLED_ERROR: 'D',
  // The server and older callers spell it so.
  NO_PERMISSION_ERRORR: 'CONV_003',
  INAPPROPRIATE_USER: 'INAPPROPRIATE_USER',
  DUPLICATE_REQ_ERROR: 'DUPLICATE_REQ_ERROR',
} as const;
