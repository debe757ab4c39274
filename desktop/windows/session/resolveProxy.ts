import { BlockList, isIP } from 'node:net';
import { isLoopbackAddress } from '../../../common/host/network/isLoopbackAddress';
import { proxyFromEnvironment } from '../../../common/host/network/proxyRoutes';

const familyOf = (address: string) => (isIP(address) === 6 ? 'ipv6' : 'ipv4');

/** True when `host` is an IP address in a range such as "10.0.0.0/8". */
function isWithin(range: string, host: string): boolean {
  const [start = '', length] = range.split('/');
  if (!isIP(host) || !isIP(start)) return false;
  const list = new BlockList();
  try {
    list.addSubnet(start, Number(length), familyOf(start));
  } catch {
    return false;
  }
  return list.check(host, familyOf(host));
}

/**
 * True when an entry of `no_proxy` matches the host. An entry is "*", an IP address, an IP range, or a domain, which
 * includes its subdomains and can have a port.
 */
function isExcepted(entry: string, host: string, port: string): boolean {
  if (entry.includes('/')) return isWithin(entry, host);
  const [name = '', ofPort = port] = isIP(entry) === 6 ? [entry] : entry.split(':');
  const place = name.toLowerCase().replace(/^\*?\./, '');
  return ofPort === port && (place === '*' || host === place || host.endsWith(`.${place}`));
}

/** Returns the proxy for an address. Reads it from `http_proxy`, `https_proxy` and `no_proxy`, as Chromium does. */
export function resolveProxy(address: string): string {
  const { protocol, hostname, port } = new URL(address);
  const isSafe = /^(https|wss):$/.test(protocol);
  const host = hostname.replace(/^\[|\]$/g, '');
  const proxy = proxyFromEnvironment(isSafe ? 'https_proxy' : 'http_proxy');
  const exceptions = (process.env.no_proxy || process.env.NO_PROXY || '').split(/[\s,]+/).filter(Boolean);
  const isStraight = exceptions.some((entry) => isExcepted(entry, host, port || (isSafe ? '443' : '80')));
  if (!proxy || isStraight || isLoopbackAddress(host)) return 'DIRECT';
  const [kind, usualPort] = proxy.protocol === 'https:' ? ['HTTPS', 443] : ['PROXY', 80];
  return `${kind} ${proxy.hostname}:${proxy.port || usualPort}`;
}
