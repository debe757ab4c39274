import { currentDomain } from '../foundation/addresses';
import { urlScheme } from '../foundation/identity/appIdentity';
import { buildHeaders } from '../server/transport/requestHeaders';

const API_PATH_PREFIX = '/api/v1/';

/**
 * Returns the full address for a path that starts with "/api/v1/", on the company's server. Empty for any other path,
 * and while no company is known.
 */
export function tenantApiUrl(path: unknown): string {
  const domain = currentDomain();
  return domain && typeof path === 'string' && path.startsWith(API_PATH_PREFIX)
    ? `${urlScheme}://${domain}${path}`
    : '';
}

/**
 * True when the address belongs to the API of the company's server. Only then may the request headers contain the
 * session token.
 */
export function isTenantApiUrl(address: unknown): boolean {
  const base = tenantApiUrl(API_PATH_PREFIX);
  return base !== '' && typeof address === 'string' && address.startsWith(base);
}

export const documentRequestHeaders = (token?: string | null): Record<string, string> => ({
  ...buildHeaders(token, true),
  Accept: 'application/pdf,application/octet-stream;q=0.9,*/*;q=0.8',
});
