import { aiAskV1 } from './endpoints/aiAskV1';
import { aiNotepadV1 } from './endpoints/aiNotepadV1';
import { calendarV1 } from './endpoints/calendarV1';
import { chatV1 } from './endpoints/chatV1';
import { driveV1 } from './endpoints/driveV1';
import { homeV1 } from './endpoints/homeV1';
import { recorderV1 } from './endpoints/recorderV1';

/** All paths of the tenant's API. Callers add the scheme and the host, and the query string if the path has none. */
export const apiEndpoints = {
  login: '/api/v1/auth/login',
  refreshToken: '/api/v1/auth/refresh',
  logout: '/api/v1/auth/logout',
  profile: '/api/v1/auth/profile',
  getMe: '/api/v1/auth/profile',
  webviewToken: '/api/v1/auth/webview_token',
  loginConfig: '/api/v1/auth/login_config',
  ssoInitiate: '/api/v1/auth/sso/initiate',
  ssoExchange: '/api/v1/auth/sso/exchange',
  businessesByEmail: '/api/v1/businesses/by_email',
  businessesLookup: '/api/v1/businesses/lookup',
  colleagues: '/api/v1/users',
  searchUser: '/api/v1/users',
  /** The caller replaces "{0}" with the user ID. */
  getUser: '/api/v1/users/{0}/profile',
  brandingV1: { theme: '/api/v1/branding/theme' },
  desktopV1: { bootstrap: '/api/v1/desktop/bootstrap' },
  tasksV1: { config: '/api/v1/tasks/config', create: '/api/v1/tasks' },
  chatV1,
  aiNotepadV1,
  driveV1,
  homeV1,
  calendarV1,
  recorderV1,
  aiAskV1,
} as const;
