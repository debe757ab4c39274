const KEY = 'endedSessions';

/**
 * A session that has ended on this computer. It is stored until the server has ended it too, because anybody who finds
 * the tokens could continue it until then.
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

export function noteEndedSession(session: EndedSession): void {
  if (session.domain && (session.token || session.refreshToken)) storeEndedSessions([...endedSessions(), session]);
}

export function forgetEndedSession({ token, refreshToken }: EndedSession): void {
  storeEndedSessions(endedSessions().filter((each) => each.token !== token || each.refreshToken !== refreshToken));
}
