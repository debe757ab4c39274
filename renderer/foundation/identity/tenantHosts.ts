import { discoveryBaseHost, productDomain } from './discovery';

const STORED = 'tenantHosts';
const LABEL = '[a-z0-9](?:[a-z0-9-]*[a-z0-9])?';
const HOST_NAME = new RegExp(`^${LABEL}(?:\\.${LABEL})+(?::\\d{1,5})?$`);
const SINGLE_LABEL = new RegExp(`^${LABEL}$`);

/** The hosts of a company, as the discovery service sends them. */
interface CompanyHosts {
  hosts?: unknown;
  primary_host?: unknown;
}

function normalizeTenantHost(value: unknown): string {
  if (typeof value !== 'string') return '';
  const host = value.trim().toLowerCase().replace(/\.$/, '');
  return HOST_NAME.test(host) ? host : '';
}

function isOwnSubdomain(host: string): boolean {
  return [discoveryBaseHost, productDomain].some(
    (base) => host.endsWith(`.${base}`) && SINGLE_LABEL.test(host.slice(0, -base.length - 1)),
  );
}

/** Returns the company's hosts that the app can trust: `domain` itself and subdomains of the product. */
function allowedTenantHosts(domain: string, company: CompanyHosts | null | undefined): string[] {
  const own = normalizeTenantHost(domain);
  const hosts = Array.isArray(company?.hosts) ? company.hosts.map(normalizeTenantHost) : [];
  return [...new Set(hosts.filter((host) => host && (host === own || isOwnSubdomain(host))))];
}

/**
 * Returns the company's main host, so that the app can switch to it. Null when `domain` is already the main host, when
 * `hosts` doesn't contain both `domain` and the main host, or when the app can't trust the main host.
 */
export function primaryHostSwitch(domain: string, company: CompanyHosts | null | undefined): string | null {
  const own = normalizeTenantHost(domain);
  const primary = normalizeTenantHost(company?.primary_host);
  if (!own || !primary || own === primary) return null;
  const allowed = allowedTenantHosts(domain, company);
  return allowed.includes(own) && allowed.includes(primary) ? primary : null;
}

export function saveTenantHosts(domain: string, company: CompanyHosts | null | undefined): void {
  const own = normalizeTenantHost(domain);
  const hosts = allowedTenantHosts(domain, company);
  try {
    if (own && hosts.includes(own)) localStorage.setItem(STORED, JSON.stringify({ domain: own, hosts }));
    else localStorage.removeItem(STORED);
  } catch {
    // If the hosts can't be stored, links to the company's other hosts open in the browser instead of the app.
  }
}

export function readTenantHosts(domain: string): string[] {
  const own = normalizeTenantHost(domain);
  try {
    const stored = JSON.parse(localStorage.getItem(STORED) ?? 'null');
    return own && stored?.domain === own ? allowedTenantHosts(own, stored) : [];
  } catch {
    return [];
  }
}

export function clearTenantHosts(): void {
  try {
    localStorage.removeItem(STORED);
  } catch {
    // Without localStorage, no hosts were stored, so there is nothing to delete.
  }
}
