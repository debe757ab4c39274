import { existsSync } from 'node:fs';
import type { WebContents } from 'electron';
import { isSamePage, isStrictlyInside, localPathOf } from './isSamePage';
import { defaultExternalOpener, type ExternalOpener, openExternalGuarded } from './openExternalGuarded';

interface GuardPlaces {
  appRoot: string;
  /** Origins of the development server. Empty in a shipped build. */
  devOrigins: readonly string[];
}

const exemptPages = new WeakSet<WebContents>();
let tenantOrigin: string | null = null;

export function setTenantOrigin(origin: string | null): void {
  tenantOrigin = origin;
}

export const isTenantAddress = (address: string): boolean =>
  tenantOrigin !== null && URL.parse(address)?.origin === tenantOrigin;

/**
 * Turns off the navigation guard for a page, for example in a call window. The code that opens the page must restrict
 * where it navigates.
 */
export function exemptFromNavigationGuard(page: WebContents): void {
  exemptPages.add(page);
}

/** True when the page loads itself again, with any query. Pages must not navigate anywhere else. */
function isInAppNavigation(target: string, { appRoot, devOrigins }: GuardPlaces, current: string): boolean {
  if (!isSamePage(target, current)) return false;
  const path = localPathOf(target);
  if (path === null) return devOrigins.includes(new URL(target).origin);
  return /\.html$/i.test(path) && isStrictlyInside(path, appRoot) && existsSync(path);
}

/**
 * Messages contain relative links, such as `/users/5`. In a local page, these become file:// addresses. Returns the
 * corresponding address on the tenant's server, or null for other addresses.
 */
export function mapLocalFileUrl(target: string, { appRoot }: GuardPlaces, current: string): string | null {
  const url = URL.parse(target);
  const path = localPathOf(target);
  if (!tenantOrigin || !url || url.host || path === null) return null;
  const { pathname, search, hash } = url;
  const pageFolder = localPathOf(current) === null ? null : new URL('.', current).pathname;
  if (pageFolder && pathname.startsWith(pageFolder) && pathname !== pageFolder) {
    return `${tenantOrigin}/${pathname.slice(pageFolder.length)}${search}${hash}`;
  }
  // This address is one of the app's own files. Its path must not be sent to the tenant's server.
  if (isStrictlyInside(path, appRoot)) return null;
  return `${tenantOrigin}${pathname.replace(/^\/[a-z]:(?=\/)/i, '')}${search}${hash}`;
}

/** Keeps the page from navigating away. Its links open outside the app if they are allowed. */
export function installNavigationGuard(
  page: WebContents,
  places: GuardPlaces,
  opener: ExternalOpener = defaultExternalOpener,
): void {
  const openOutside = (address: string) => {
    void openExternalGuarded(mapLocalFileUrl(address, places, page.getURL()) ?? address, opener);
  };
  page.on('will-navigate', (event) => {
    if (exemptPages.has(page) || isInAppNavigation(event.url, places, page.getURL())) return;
    event.preventDefault();
    openOutside(event.url);
  });
  page.setWindowOpenHandler(({ url }) => {
    if (exemptPages.has(page)) return { action: 'allow' };
    openOutside(url);
    return { action: 'deny' };
  });
}
