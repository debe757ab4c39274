import { currentDomain } from '../foundation/addresses';
import { urlScheme } from '../foundation/identity/appIdentity';
import { buildHeaders } from '../server/transport/requestHeaders';

const API_PATH_PREFIX = '/api/v1/';

/** The whole address of one of the tenant's own paths; any other gives none. */
export function tenantApiUrl(path: unknown): string {
  const domain = currentDomain();
  return domain && typeof path === 'string' && path.startsWith(API_PATH_PREFIX)
    ? `${urlScheme}://${domain}${path}`
    : '';
}

/** Whether the session may be told to an address. */
export function isTenantApiUrl(address: unknown): boolean {
  const base = tenantApiUrl(API_PATH_PREFIX);
  return base !== '' && typeof address === 'string' && address.startsWith(base);
}

export const documentRequestHeaders = (token?: string | null): Record<string, string> => ({
  ...buildHeaders(token, true),
  Accept: 'application/pdf,application/octet-stream;q=0.9,*/*;q=0.8',
});
