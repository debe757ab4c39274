import { log } from '../../foundation/log/log';
import { endedSessions, forgetEndedSession } from '../../foundation/session/endedSessions';
import { apiEndpoints } from '../../server/apiEndpoints';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { tenantRequest } from './tenantRequest';

const RETRY_MS = 60_000;

let timer: ReturnType<typeof setTimeout> | undefined;
let running: Promise<void> | null = null;

async function endAllSessions(): Promise<void> {
  for (const session of endedSessions()) {
    const { domain, token, refreshToken: refresh_token } = session;
    const body = refresh_token ? { refresh_token } : {};
    try {
      const { status } = await tenantRequest(domain, apiEndpoints.logout, { token, body });
      // A rejection, for example with the status 401, means that the session has already ended. After any other error,
      // the request is sent again later.
      if (status < 400 || status === 401 || isRefused({ status })) forgetEndedSession(session);
    } catch (failure) {
      log.error(`[AuthService] logout: ${(failure as Error)?.message}`);
    }
  }
}

/**
 * Ends sessions on their servers after the user has signed out here. Retries every minute while a server can't be
 * reached.
 */
export function endSessionsOnServers(): Promise<void> {
  clearTimeout(timer);
  running ??= endAllSessions().finally(() => {
    running = null;
    if (endedSessions().length) timer = setTimeout(endSessionsOnServers, RETRY_MS);
  });
  return running;
}
