import { urlScheme } from './identity/appIdentity';
import { isTenantUrl } from './isTenantUrl';
import { AppNav } from './session/AppNav';

export const currentDomain = (): string => AppNav.Get().Domain;

/** True for a presigned storage address. Adding a parameter would make its signature invalid. */
function isSignedUrl(address: unknown): boolean {
  return typeof address === 'string' && /[?&]X-Amz-(?:Signature|Credential|Algorithm)=/i.test(address);
}

/** Adds a query parameter to an address, before a fragment such as "#top". */
function withParameter(address: string, name: string, value: string | number): string {
  const at = address.indexOf('#');
  const base = at < 0 ? address : address.slice(0, at);
  const fragment = at < 0 ? '' : address.slice(at);
  return `${base}${base.includes('?') ? '&' : '?'}${name}=${encodeURIComponent(value)}${fragment}`;
}

export const withCacheBuster = (address: string): string => withParameter(address, 'tsp', Date.now());

/**
 * True when the address belongs to the tenant and isn't presigned, so that it may contain the session token. The
 * address is parsed as in a browser. Otherwise, a crafted address could send the token to a foreign host.
 */
function canCarryToken(address: string): boolean {
  const domain = currentDomain();
  return !isSignedUrl(address) && isTenantUrl(URL.parse(address, `https://${domain}`)?.href, domain);
}

export function withRequestToken(address: string, add: boolean, token?: string | null): string {
  return add && token && canCarryToken(address) ? withParameter(address, 'request_token', token) : address;
}

export const appendRequestToken = withRequestToken;

export function withSessionParam(address: string | null | undefined, token: string): string {
  if (!address) return '';
  if (!canCarryToken(address)) return address;
  return `${address}${address.includes('?') ? '&' : '?'}_morel_session_id=${encodeURIComponent(token)}`;
}

export function absoluteUrl(path: string): string {
  if (!path?.startsWith('/')) return path;
  try {
    const domain = localStorage.getItem('domain')?.toLowerCase();
    const scheme = localStorage.getItem('isHttp') === 'true' ? 'http' : 'https';
    return domain ? `${scheme}://${domain}${path}` : path;
  } catch {
    return path;
  }
}

export function resolveMediaUrl(path: string | null | undefined, fallback = '', token?: string | null): string {
  if (path && /^(?:https?|blob|data):/i.test(path)) return path;
  if (/^https?:/i.test(fallback)) return fallback;
  if (!path) return fallback ?? '';
  return withRequestToken(absoluteUrl(path), Boolean(token), token);
}

export function versionedAssetUrl(address: string, version?: string | number | null): string {
  const absolute = absoluteUrl(address);
  if (!absolute || version == null || version === '' || isSignedUrl(absolute)) return absolute;
  return withParameter(absolute, 'v', version);
}

const STORAGE_REDIRECT = /\/rails\/active_storage\/(?:[a-z_]+\/)*redirect\/([\w=-]+)/;

/** Returns the same key for all signed addresses of one stored file. */
export function blobKeyOf(address: string | null | undefined): string {
  if (!address) return '';
  const token = STORAGE_REDIRECT.exec(address)?.[1];
  if (token) {
    try {
      const cut = token.lastIndexOf('--');
      const base64 = (cut < 0 ? token : token.slice(0, cut)).replace(/-/g, '+').replace(/_/g, '/');
      const record = JSON.parse(atob(base64.padEnd(Math.ceil(base64.length / 4) * 4, '=')));
      if (record?._rails?.data !== undefined) return `as-blob:${record._rails.data}`;
    } catch {
      // The file's ID in the address can't be decoded, so the address without its parameters is returned.
    }
  }
  return address.replace(/\?.*$/s, '');
}

export const webComposeLink = (domain: string): string =>
  `${urlScheme}://${domain}/ce/vurle/user/home?desktop_client_show_compose=update_mssg_dialog`;
