/** The domain of the discovery service, which all tenants share. */
export const discoveryBaseHost: string = import.meta.env.VITE_DISCOVERY_HOST || 'discovery.example';
export const productDomain: string = import.meta.env.VITE_PRODUCT_DOMAIN || 'product.example';

/**
 * `tenantSuffix` follows a tenant's name in its host, while `apiLabel` is the first label of the
 * API host.
 */
const environments = {
  production: { tenantSuffix: '', apiLabel: 'api' },
  staging: { tenantSuffix: '-staging', apiLabel: 'staging' },
  qa: { tenantSuffix: '-qa', apiLabel: 'qa' },
  demo: { tenantSuffix: '-demo', apiLabel: 'demo' },
  development: { tenantSuffix: '-dev', apiLabel: 'dev' },
} as const;

type DiscoveryEnv = keyof typeof environments;

/**
 * Falls back to production when nothing is stored or when the stored text isn't a key of
 * `environments`.
 */
function getDiscoveryEnv(): DiscoveryEnv {
  const stored = localStorage.getItem('discoveryEnv') ?? '';
  // `Object.hasOwn` ignores inherited names, so a stored `toString` also gives production.
  return Object.hasOwn(environments, stored) ? (stored as DiscoveryEnv) : 'production';
}

const overridingHost = () => localStorage.getItem('commonApiHost')?.trim() ?? '';

export const discoveryApiHost = (): string =>
  overridingHost() || `${environments[getDiscoveryEnv()].apiLabel}.${discoveryBaseHost}`;

export function webHost(): string {
  if (overridingHost()) return overridingHost();
  return getDiscoveryEnv() === 'production' ? `www.${discoveryBaseHost}` : discoveryApiHost();
}

/**
 * With the staging environment, ` Acme ` becomes `acme-staging.` plus the base host. A blank name
 * gives an empty text, not a host that begins with a dot.
 */
export function tenantDiscoveryHost(subdomain: string): string {
  const name = (subdomain ?? '').trim().toLowerCase();
  return name && `${name}${environments[getDiscoveryEnv()].tenantSuffix}.${discoveryBaseHost}`;
}

export function hostFromUrl(address: string): string {
  const withoutScheme = (address ?? '').replace(/^[a-z][a-z0-9+.-]*:\/\//i, '');
  return withoutScheme.replace(/[/?#].*$/s, '').toLowerCase();
}
