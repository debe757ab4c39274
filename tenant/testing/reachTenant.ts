import dns from 'node:dns';
import tls from 'node:tls';
import type { Tenant } from '../startTenant';

/**
 * Lets this process reach the tenant, and over TLS nothing else, with whatever it uses: `fetch`, sockets, libraries.
 * Node resolves no names below `localhost` and learns of a certificate of one's own only from its environment, so both
 * are told here. Gives the way back.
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
