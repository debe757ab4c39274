import { isPlainHttpAllowed } from './identity/appIdentity';
import { discoveryBaseHost, productDomain } from './identity/discovery';
import { readTenantHosts } from './identity/tenantHosts';

const URL_SCHEME_PATTERN = /^[a-z][a-z0-9+.-]*:/i;
const NAME_LABEL = /^[a-z0-9](?:[a-z0-9-]*[a-z0-9])?$/;

/** An address as a person writes it, with or without its scheme; null when it reads as none. */
export function readAddress(text: unknown): URL | null {
  const trimmed = typeof text === 'string' ? text.trim() : '';
  if (!trimmed) return null;
  return URL.parse(URL_SCHEME_PATTERN.test(trimmed) ? trimmed : `https://${trimmed}`);
}

/** A company may be reached under the discovery service's domain and under the product's own. */
function isProductTwin(host: string, domain: string): boolean {
  const suffix = `.${discoveryBaseHost}`;
  const label = domain.endsWith(suffix) ? domain.slice(0, -suffix.length) : '';
  return NAME_LABEL.test(label) && host === `${label}.${productDomain}`;
}

/** Whether the company's own site answers there, under any of its names. */
export const isTenantHost = (host: string, domain: string): boolean =>
  host === domain || readTenantHosts(domain).includes(host) || isProductTwin(host, domain);

/** Whether an address belongs to the signed-in tenant: only there may its session token go. */
export function isTenantUrl(url: unknown, domain: unknown, { allowHttp = isPlainHttpAllowed() } = {}): boolean {
  const tenant = typeof domain === 'string' ? domain.trim().toLowerCase() : '';
  const address = readAddress(url);
  if (!tenant || !address) return false;
  if (address.protocol !== 'https:' && !(allowHttp && address.protocol === 'http:')) return false;
  if (address.username || address.password) return false;
  const host = address.host.toLowerCase();
  return host.endsWith(`.${tenant}`) || isTenantHost(host, tenant);
}
