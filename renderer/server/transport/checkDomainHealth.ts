import { urlScheme } from '../../foundation/identity/appIdentity';

const TIMEOUT_MS = 5000;

/** Resolves with "connected", or rejects with "connect_failed". */
export async function checkDomainHealth(domain: string): Promise<'connected'> {
  const answer = domain
    ? await fetch(`${urlScheme}://${domain}/healthcheck`, {
        credentials: 'omit',
        signal: AbortSignal.timeout(TIMEOUT_MS),
      }).catch(() => null)
    : null;
  if (answer?.status !== 200) throw 'connect_failed';
  return 'connected';
}
