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

/** Chromium's permissions, with the name and media type that Electron uses for them. */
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
 * Decides which permissions pages have. Chromium would ask the user when a page needs one, and the host could not
 * respond instead. So the host's handler is called beforehand, for each page that opens. Without a handler, everything
 * is granted.
 */
export class Permissions {
  handler: PermissionHandler | null = null;
  private readonly granted = new Map<string, Set<string>>();

  async grantAll(browser: DevToolsSession): Promise<void> {
    const grants = permissions.map(({ name }) =>
      browser.send('Browser.setPermission', { permission: { name }, setting: 'granted' }),
    );
    // Not every version of Chromium knows all of these names.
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
      // All pages of the app share one origin. So a permission that one page has must not be removed for the next.
      if (isGranted) granted.add(name);
      const setting = granted.has(name) ? 'granted' : 'denied';
      browser.tell('Browser.setPermission', { permission: { name }, setting, origin });
    }
  }
}
