/*
 * Chooses one of three routes for a notification: a message to the built-in Windows notifier, a
 * message to the macOS one, or a web notification. `showNotification` first rejects private chats
 * that aren't allowed, then starts `deliver` without waiting for it. Only the macOS route may have
 * to load a picture first, so it checks that the session is still the same before it sends.
 */
import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { log } from '../foundation/log/log';
import { platform } from '../foundation/platform/platform';
import { sessionNumber } from '../foundation/session/sessionLife';
import { toDataURLUsingFetch } from '../foundation/utils/dataUrls';
import { getLocalPref } from '../preferences/localPref';
import { companionPayloadOf } from './companionPayload';
import { macNotificationPayloadOf } from './macNotificationPayload';
import type { NotificationRequest } from './notificationRecords';
import { showWebNotification } from './showWebNotification';

export type { NotificationRequest };

const DEFAULT_PHOTO = 'public_default.jpg';

async function showOnMac(request: NotificationRequest): Promise<void> {
  const { photo } = request;
  const session = sessionNumber();
  // Only a real photo is fetched and turned into a data URL. A missing or default photo is passed
  // on as it is, without waiting.
  const icon = !photo || photo.includes(DEFAULT_PHOTO) ? (photo ?? null) : await toDataURLUsingFetch(photo);
  // If the user has signed out while the picture was loading, the next user must not see the message.
  if (sessionNumber() !== session) return;
  platform.ipc.send('show-notification', macNotificationPayloadOf(request, icon || null));
}

async function deliver(request: NotificationRequest): Promise<void> {
  const { isWindows, isMac } = platform.env;
  const preferences = getLocalPref();
  // Windows with another `deliverNotifVia` setting, and macOS requests of a type other than
  // 'CHAT', fall through to the web notification, which needs a title or a body.
  if (isDesktopBuild && isWindows && preferences.deliverNotifVia === 'built-in') {
    platform.ipc.send('notificationnet', JSON.stringify(companionPayloadOf(request, preferences)));
  } else if (isDesktopBuild && isMac && request.type === 'CHAT') {
    await showOnMac(request);
  } else if (request.title || request.body) {
    const { title = '', body, photo, callback, closeAfterMs, silent } = request;
    await showWebNotification(title, body, photo, callback, closeAfterMs, silent);
  }
}

/** Shows a notification in the way that fits the operating system and the user's settings. Errors are only logged. */
export function showNotification(request: NotificationRequest): void {
  // Only an explicit false blocks the notification. An undefined setting lets it through.
  if (!request.isGroup && request.AllowPrivateChats === false) {
    log.info('[utils showNotification] Private chats are not allowed, skipping notification');
    return;
  }
  // `deliver` is async, so errors thrown while a payload is being built also end up in this
  // `catch`.
  deliver(request).catch((failure) => log.error('[utils showNotification]: ', failure?.message));
}
