import { AppNav } from './AppNav';
import { recordEndedSession } from './endedSessions';

const RUN_STARTED = 'kvAppRunStarted';

export function isStaySignedIn(): boolean {
  try {
    return localStorage.getItem('staySignedIn') !== 'false';
  } catch {
    return true;
  }
}

export function setStaySignedIn(flag: boolean): void {
  AppNav.Set('staySignedIn', String(flag));
}

/**
 * Ends the stored session when the app starts, if the user has chosen not to stay signed in. sessionStorage survives a
 * reload but not the closing of the window, so a reload keeps the session.
 */
export function wipeSessionOnFirstRun(): boolean {
  let isFirstRun: boolean;
  try {
    isFirstRun = sessionStorage.getItem(RUN_STARTED) !== '1';
    sessionStorage.setItem(RUN_STARTED, '1');
  } catch {
    return false;
  }
  if (!isFirstRun || isStaySignedIn()) return false;
  const { Domain: domain, SessionId: token, RefreshToken: refreshToken } = new AppNav();
  recordEndedSession({ domain, token, refreshToken });
  for (const key of ['SessionId', 'RefreshToken', 'UserID']) AppNav.Set(key, '');
  return true;
}
