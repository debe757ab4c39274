const KEY = 'endedSessions';

/**
 * A session that has ended on this computer, but not yet on the server. It is stored so that the app can end it there
 * later, because its tokens still work until then.
 */
interface EndedSession {
  domain: string;
  token: string | null;
  refreshToken: string | null;
}

export function endedSessions(): EndedSession[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(KEY) ?? '[]');
    return Array.isArray(stored) ? stored : [];
  } catch {
    return [];
  }
}

export function storeEndedSessions(sessions: EndedSession[]): void {
  if (sessions.length) localStorage.setItem(KEY, JSON.stringify(sessions));
  else localStorage.removeItem(KEY);
}

export function recordEndedSession(session: EndedSession): void {
  if (session.domain && (session.token || session.refreshToken)) storeEndedSessions([...endedSessions(), session]);
}

export function forgetEndedSession({ token, refreshToken }: EndedSession): void {
  storeEndedSessions(endedSessions().filter((each) => each.token !== token || each.refreshToken !== refreshToken));
}
