/*
 * Wraps the callback-style native module for notifications in promises that resolve to a fallback
 * instead of rejecting. Reading the status and requesting authorization both go through one
 * helper, which loads the module on first use. Opening the settings needs only the platform and
 * the kernel version, so it works without the module.
 */
import { hostLog } from '../hostLog';
import type { NotificationAddon } from './loadAddon';

type NotificationStatus = 'not-determined' | 'denied' | 'authorized' | 'provisional' | 'unknown';

export interface NotificationPermission {
  getStatus(): Promise<NotificationStatus>;
  requestAuthorization(): Promise<boolean>;
  openSettings(): Promise<boolean>;
}

interface Parts {
  platform: NodeJS.Platform;
  loadAddon: () => NotificationAddon | null;
  openExternal: (address: string) => Promise<unknown>;
  kernelRelease: string;
}

const STATUS_LIMIT_MS = 5000;
const known: readonly unknown[] = ['not-determined', 'denied', 'authorized', 'provisional'];
const warn = (text: string) => hostLog.warn(`[notificationPermission] ${text}`);

/**
 * Reads and requests the permission for notifications. Only macOS has this permission, and a small native module is
 * needed for it.
 */
export function createNotificationPermission(parts: Parts): NotificationPermission {
  const { platform, openExternal, kernelRelease } = parts;
  const isMac = platform === 'darwin';
  // Undefined means that loading hasn't been tried; null means that it gave no module. Both
  // results are remembered, so a failed load isn't repeated in this run.
  let addon: NotificationAddon | null | undefined;

  function getAddon(): NotificationAddon | null {
    if (addon === undefined) {
      try {
        addon = parts.loadAddon();
      } catch (error) {
        warn(`addon load failed: ${(error as Error).message}`);
        addon = null;
      }
    }
    return addon;
  }

  // Resolves with the fallback when there is no module, when the call throws or when the limit
  // passes. An answer that comes after the limit has no effect, because a promise settles only
  // once.
  function call<Result>(
    fallback: Result,
    limitMs: number | null,
    ask: (module: NotificationAddon, done: (result: Result) => void) => void,
  ): Promise<Result> {
    const module = isMac ? getAddon() : null;
    if (!module) return Promise.resolve(fallback);
    return new Promise((resolve) => {
      const giveUp = () => {
        warn('addon call timed out');
        resolve(fallback);
      };
      const timer = limitMs === null ? undefined : setTimeout(giveUp, limitMs);
      const done = (result: Result) => {
        clearTimeout(timer);
        resolve(result);
      };
      try {
        ask(module, done);
      } catch (error) {
        warn(`addon call threw: ${(error as Error).message}`);
        done(fallback);
      }
    });
  }

  return {
    // A value outside the known list becomes 'unknown', so callers can rely on the type whatever
    // the module returns.
    getStatus: () =>
      call<NotificationStatus>('unknown', STATUS_LIMIT_MS, (module, done) =>
        module.getStatus((status) => done(known.includes(status) ? (status as NotificationStatus) : 'unknown')),
      ),
    // There is no time limit, because the answer may have to wait for the user. Only a strict true
    // counts as granted.
    requestAuthorization: () =>
      call(false, null, (module, done) =>
        module.requestAuthorization((granted, error) => {
          if (error) warn(`requestAuthorization: ${error}`);
          done(granted === true);
        }),
      ),
    async openSettings() {
      if (!isMac) return false;
      // Since macOS 13 (kernel 22), the system's settings for notifications have another address.
      const pane =
        Number.parseInt(kernelRelease, 10) >= 22
          ? 'com.apple.Notifications-Settings.extension'
          : 'com.apple.preference.notifications';
      try {
        // The pane follows the major kernel number: '21.6.0' parses to 21 and opens the older
        // address, '22.1.0' parses to 22 and opens the newer one.
        await openExternal(`x-apple.systempreferences:${pane}`);
        return true;
      } catch (error) {
        warn(`open settings failed: ${(error as Error).message}`);
        return false;
      }
    },
  };
}
