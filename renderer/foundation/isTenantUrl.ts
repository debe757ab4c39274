import { isPlainHttpAllowed } from './identity/appIdentity';
import { discoveryBaseHost, productDomain } from './identity/discovery';
import { readTenantHosts } from './identity/tenantHosts';

const URL_SCHEME_PATTERN = /^[a-z][a-z0-9+.-]*:/i;
const NAME_LABEL = /^[a-z0-9](?:[a-z0-9-]*[a-z0-9])?$/;

/** Parses an address. The scheme can be missing, unless the address has a port. Null when it is invalid. */
export function readAddress(text: unknown): URL | null {
  const trimmed = typeof text === 'string' ? text.trim() : '';
  if (!trimmed) return null;
  return URL.parse(URL_SCHEME_PATTERN.test(trimmed) ? trimmed : `https://${trimmed}`);
}

/**
 * True when `domain` is a company's address under the discovery domain, and `host` is the same company's address under
 * the product's domain. False the other way round.
 */
function isProductTwin(host: string, domain: string): boolean {
  const suffix = `.${discoveryBaseHost}`;
  const label = domain.endsWith(suffix) ? domain.slice(0, -suffix.length) : '';
  return NAME_LABEL.test(label) && host === `${label}.${productDomain}`;
}

/** True when `host` belongs to the same company as `domain`. */
export const isTenantHost = (host: string, domain: string): boolean =>
  host === domain || readTenantHosts(domain).includes(host) || isProductTwin(host, domain);

/** True when the address belongs to the signed-in tenant. Only such addresses may receive the session token. */
export function isTenantUrl(url: unknown, domain: unknown, { allowHttp = isPlainHttpAllowed() } = {}): boolean {
  const tenant = typeof domain === 'string' ? domain.trim().toLowerCase() : '';
  const address = readAddress(url);
  if (!tenant || !address) return false;
  if (address.protocol !== 'https:' && !(allowHttp && address.protocol === 'http:')) return false;
  if (address.username || address.password) return false;
  const host = address.host.toLowerCase();
  return host.endsWith(`.${tenant}`) || isTenantHost(host, tenant);
}
