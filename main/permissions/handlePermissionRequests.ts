import { session, type WebContents } from 'electron';
import { localPathOf } from '../links/isSamePage';
import { isTenantAddress } from '../links/navigationGuard';
import { devOrigins } from '../startup/hostPaths';

const callPermissions = new Set(['media', 'display-capture', 'fullscreen', 'clipboard-sanitized-write']);
const ownPermissions = new Set([
  ...callPermissions,
  'notifications',
  'clipboard-read',
  'idle-detection',
  'persistent-storage',
  'window-management',
  'speaker-selection',
]);

const callPages = new WeakSet<WebContents>();

/**
 * Lets the page of a call use the camera, microphone and screen, but not after it has navigated away from the company's
 * site.
 */
export function allowCalls(page: WebContents): void {
  callPages.add(page);
}

const isOwnPage = (address: string) =>
  localPathOf(address) !== null || devOrigins().includes(URL.parse(address)?.origin ?? '');

/**
 * True when the page may have the permission. Only our own pages and the pages of calls get any. Sign-in pages and
 * frames with other websites get none.
 */
export function isPermissionAllowed(permission: string, page: WebContents | null, address: string): boolean {
  if (isOwnPage(address)) return ownPermissions.has(permission);
  return page !== null && callPages.has(page) && isTenantAddress(address) && callPermissions.has(permission);
}

/** Must be called for each Electron session, because each has its own permissions. */
export function handlePermissionRequests(partition: Electron.Session = session.defaultSession): void {
  partition.setPermissionRequestHandler((page, permission, callback, details) =>
    callback(isPermissionAllowed(permission, page, details.requestingUrl || page.getURL())),
  );
  partition.setPermissionCheckHandler((page, permission, origin, details) =>
    isPermissionAllowed(permission, page, details.requestingUrl ?? origin),
  );
}
