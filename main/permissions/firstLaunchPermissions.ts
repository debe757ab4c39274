/*
 * Runs the permission prompts of a first start on macOS, in two independent flows: one for
 * microphone and screen recording, one for notifications. Each flow checks for its own marker file
 * in the user data folder, asks the system, and then writes the marker so that later starts skip
 * it. Errors are logged and not passed on, so a failed prompt doesn't reject the caller's promise.
 */
import { existsSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { app, type BrowserWindow, desktopCapturer, Notification, systemPreferences } from 'electron';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { hostTranslator } from '../hostTranslator';
import { sendToRenderer } from '../startup/hostState';
import type { NotificationPermission } from './createNotificationPermission';
import { notificationPermission } from './notificationPermission';

const SCREENS_LIMIT_MS = 5000;

const info = (text: string) => hostLog.info(`[firstLaunchPermissions] ${text}`);
const warn = (text: string) => hostLog.warn(`[firstLaunchPermissions] ${text}`);

/** Path of a file that exists once the user has been asked for a permission. */
const marker = (name: string) => join(app.getPath('userData'), name);
const PERMISSIONS_MARKER = 'zozuri-first-run-permissions.json';
const NOTIFICATIONS_MARKER = 'notification-permission-requested.json';

/** Requesting the list of screens makes macOS show the app in its settings for screen recording. */
async function registerForScreenRecording(): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  // This promise never resolves; it only rejects after the limit, so that the race below can't
  // wait forever. With 5000 ms, an unanswered request holds up the flow for five seconds at most.
  const timeout = new Promise((_resolve, reject) => {
    timer = setTimeout(() => reject(new Error('the request for the list of screens timed out')), SCREENS_LIMIT_MS);
  });
  try {
    // The returned pictures aren't used, so the smallest thumbnail is enough.
    const screens = desktopCapturer.getSources({ types: ['screen'], thumbnailSize: { width: 1, height: 1 } });
    await Promise.race([screens, timeout]);
    info('screen-recording registration complete');
  } catch (error) {
    // The error isn't thrown again, so the check for missing permissions still runs afterwards.
    info(`screen-recording registration: ${error}`);
  } finally {
    // Without this, the timer would stay active for the rest of the limit after the list has
    // arrived.
    clearTimeout(timer);
  }
}

async function askForMicrophone(): Promise<void> {
  const status = systemPreferences.getMediaAccessStatus('microphone');
  info(`microphone status: ${status}`);
  // macOS shows its prompt only while the user hasn't decided, so asking again after a denial
  // would achieve nothing.
  if (status !== 'not-determined') return;
  try {
    info(`microphone access granted: ${await systemPreferences.askForMediaAccess('microphone')}`);
  } catch (error) {
    hostLog.error('[firstLaunchPermissions]', error);
  }
}

/**
 * Reads both states again after the prompts, and tells the page about them if at least one isn't
 * granted. For example, a granted microphone with a denied screen still opens the dialog, with
 * both values in the message.
 */
function showMissingPermissions(main: BrowserWindow | null): void {
  const screen = systemPreferences.getMediaAccessStatus('screen');
  const mic = systemPreferences.getMediaAccessStatus('microphone');
  info(`post-probe — screen: ${screen}, mic: ${mic}`);
  if (screen === 'granted' && mic === 'granted') return;
  if (!main || main.isDestroyed()) {
    warn('no live main window to show permissions dialog');
    return;
  }
  sendToRenderer('show-permissions-dialog', { mic, screen });
  info('sent show-permissions-dialog to renderer');
}

/** On macOS, asks once per installation for the permissions that recording a meeting needs. */
export async function runFirstLaunchPermissions(
  getMainWindow: () => BrowserWindow | null,
  platform = process.platform,
): Promise<void> {
  if (platform !== 'darwin' || existsSync(marker(PERMISSIONS_MARKER))) return;
  try {
    await askForMicrophone();
    await registerForScreenRecording();
    // The window is looked up only now, because it may have been closed or replaced while the
    // prompts were open.
    showMissingPermissions(getMainWindow());
  } catch (error) {
    hostLog.error(`[firstLaunchPermissions] ${stackOf(error)}`);
  }
  // This also runs after an error above, so the prompts aren't repeated at the next start. If the
  // write itself fails, the marker is missing and the next start asks again.
  const record = JSON.stringify({ promptedAt: new Date().toISOString() });
  await writeFile(marker(PERMISSIONS_MARKER), record).catch((error) => warn(`could not write marker: ${error}`));
}

/** Keeps the notification from being garbage-collected before it closes. */
let welcome: Notification | null = null;

function showWelcome(): void {
  if (!Notification.isSupported()) {
    info('welcome notification: Notification not supported');
    return;
  }
  welcome = new Notification({
    title: hostTranslator.__('notifications_welcome_title'),
    body: hostTranslator.__('notifications_welcome_body'),
  });
  welcome.on('show', () => info('welcome notification shown'));
  welcome.on('failed', (_event, error) => warn(`welcome notification failed: ${error}`));
  welcome.on('close', () => {
    welcome = null;
  });
  welcome.show();
}

/**
 * Asks for the notification permission only while the user hasn't decided, and welcomes them only
 * after a fresh grant. An existing decision is just recorded.
 */
export async function requestNotificationPermissionOnce(
  permission: NotificationPermission = notificationPermission,
  platform = process.platform,
): Promise<void> {
  if (platform !== 'darwin' || existsSync(marker(NOTIFICATIONS_MARKER))) return;
  try {
    const status = await permission.getStatus();
    info(`notification status: ${status}`);
    // The system didn't say whether the permission was granted, so the next start tries again.
    if (status === 'unknown') return;
    if (status === 'not-determined') {
      const granted = await permission.requestAuthorization();
      info(`notification access granted: ${granted}`);
      if (granted) showWelcome();
    }
    // The recorded status is the one read before the request, so a user who has just agreed is
    // stored as 'not-determined'.
    const record = JSON.stringify({ requestedAt: new Date().toISOString(), status });
    await writeFile(marker(NOTIFICATIONS_MARKER), record).catch((error) =>
      warn(`could not write notification marker: ${error}`),
    );
  } catch (error) {
    hostLog.error(`[firstLaunchPermissions] notification permission: ${stackOf(error)}`);
  }
}
