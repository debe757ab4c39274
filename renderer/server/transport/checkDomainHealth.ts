/*
 * Requests the `/healthcheck` address of a domain and turns an empty domain, a network error, a
 * timeout or an unexpected response into the same rejection.
 */
import { urlScheme } from '../../foundation/identity/appIdentity';
import { isMaintenancePage } from './isMaintenancePage';

const TIMEOUT_MS = 5000;

async function isHealthy(domain: string): Promise<boolean> {
  const signal = AbortSignal.timeout(TIMEOUT_MS);
  const response = await fetch(`${urlScheme}://${domain}/healthcheck`, { credentials: 'omit', signal });
  // The status alone isn't enough, because the maintenance page also arrives with status 200.
  return response.status === 200 && !isMaintenancePage(await response.text());
}

/** Checks whether a tenant's server works. Resolves to "connected" or rejects with "connect_failed". */
export async function checkDomainHealth(domain: string): Promise<'connected'> {
  if (!domain || !(await isHealthy(domain).catch(() => false))) throw 'connect_failed';
  return 'connected';
}
