import { session, type WebContents } from 'electron';
import { localPathOf } from '../links/isSamePage';
import { isTenantAddress } from '../links/navigationGuard';
import { devOrigins } from '../startup/hostPaths';

/** Calls show the other side's picture and one's own screen; the application's own pages also record and read the clipboard. */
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

/** A page that may use camera, microphone and screen for a call, as long as it shows the tenant's site. */
export function allowCalls(page: WebContents): void {
  callPages.add(page);
}

const isOwnPage = (address: string) =>
  localPathOf(address) !== null || devOrigins().includes(URL.parse(address)?.origin ?? '');

/** Each kind of page gets what it needs, and everybody else nothing: not the sign-in pages, not a frame from outside. */
export function mayHave(permission: string, page: WebContents | null, address: string): boolean {
  if (isOwnPage(address)) return ownPermissions.has(permission);
  return page !== null && callPages.has(page) && isTenantAddress(address) && callPermissions.has(permission);
}

/** For every store of cookies and data that a window opens. */
export function answerPermissionRequests(partition: Electron.Session = session.defaultSession): void {
  partition.setPermissionRequestHandler((page, permission, callback, details) =>
    callback(mayHave(permission, page, details.requestingUrl || page.getURL())),
  );
  partition.setPermissionCheckHandler((page, permission, origin, details) =>
    mayHave(permission, page, details.requestingUrl ?? origin),
  );
}
