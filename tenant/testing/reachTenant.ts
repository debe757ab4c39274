import dns from 'node:dns';
import tls from 'node:tls';
import type { Tenant } from '../startTenant';

/**
 * Lets `fetch`, sockets and libraries in this process reach the mock server. By default, Node doesn't find names that
 * end with `.localhost`, and rejects the certificate. TLS connections to other servers fail until the returned function
 * is called.
 */
export function reachTenant(tenant: Pick<Tenant, 'ca'>): () => void {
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
