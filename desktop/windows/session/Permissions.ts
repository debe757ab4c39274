import type { DevToolsSession } from '../chromium/DevToolsConnection';

interface PermissionDetails {
  requestingUrl: string;
  isMainFrame: boolean;
  mediaTypes?: string[];
}

export type PermissionHandler = (
  webContents: unknown,
  permission: string,
  callback: (granted: boolean) => void,
  details: PermissionDetails,
) => void;

/** Chromium's permissions, each with the name and the media type that Electron uses for it. */
const permissions: { name: string; asked: string; mediaTypes?: string[] }[] = [
  { name: 'camera', asked: 'media', mediaTypes: ['video'] },
  { name: 'microphone', asked: 'media', mediaTypes: ['audio'] },
  { name: 'display-capture', asked: 'display-capture' },
  { name: 'notifications', asked: 'notifications' },
  { name: 'clipboard-read', asked: 'clipboard-read' },
  { name: 'clipboard-write', asked: 'clipboard-sanitized-write' },
  { name: 'geolocation', asked: 'geolocation' },
  { name: 'idle-detection', asked: 'idle-detection' },
  { name: 'window-management', asked: 'window-management' },
  { name: 'persistent-storage', asked: 'persistent-storage' },
  { name: 'local-fonts', asked: 'local-fonts' },
  { name: 'local-network-access', asked: 'local-network-access' },
  { name: 'midi', asked: 'midi' },
];

/**
 * Asks the host which permissions a page gets, as soon as the page opens. Later, Chromium could only ask the user, not
 * the host. Without a handler, all permissions are granted.
 */
export class Permissions {
  handler: PermissionHandler | null = null;
  private readonly granted = new Map<string, Set<string>>();

  async grantAll(browser: DevToolsSession): Promise<void> {
    const grants = permissions.map(({ name }) =>
      browser.send('Browser.setPermission', { permission: { name }, setting: 'granted' }),
    );
    // Some versions of Chromium don't know all of these permissions. The known ones must still be set.
    await Promise.allSettled(grants);
  }

  async askFor(browser: DevToolsSession, page: unknown, url: string): Promise<void> {
    const { handler } = this;
    if (!handler || !URL.canParse(url)) return;
    const { protocol, host } = new URL(url);
    const origin = `${protocol}//${host}`;
    const granted = this.granted.get(origin) ?? new Set();
    this.granted.set(origin, granted);
    for (const { name, asked, mediaTypes } of permissions) {
      const details = { requestingUrl: url, isMainFrame: true, ...(mediaTypes ? { mediaTypes } : {}) };
      const isGranted = await new Promise<boolean>((resolve) => handler(page, asked, resolve, details));
      // All pages of the app have the same origin, so they share their permissions in Chromium. A new page must not
      // remove a permission that an earlier page has.
      if (isGranted) granted.add(name);
      const setting = granted.has(name) ? 'granted' : 'denied';
      browser.tell('Browser.setPermission', { permission: { name }, setting, origin });
    }
  }
}
