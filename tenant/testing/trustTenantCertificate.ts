import dns from 'node:dns';
import tls from 'node:tls';
import type { Tenant } from '../startTenant';

/**
 * Lets this process connect to the mock server, whose certificate Node rejects by default. Until the returned function
 * is called, TLS connections to other servers fail.
 */
export function trustTenantCertificate(tenant: Pick<Tenant, 'ca'>): () => void {
  const { lookup } = dns;
  const { createSecureContext } = tls;
  dns.lookup = Object.assign(
    (host: string, ...rest: unknown[]) =>
      Reflect.apply(lookup, dns, [host.endsWith('.localhost') ? '127.0.0.1' : host, ...rest]),
    lookup,
  ) as typeof lookup;
  tls.createSecureContext = (options) => createSecureContext({ ...options, ca: options?.ca ?? tenant.ca });
  return () => {
    dns.lookup = lookup;
    tls.createSecureContext = createSecureContext;
  };
}
