import type { Notification } from 'electron';

const MOST_HELD = 21;
const DROPPED_AT_ONCE = 5;
const MOST_OLDER = 500;

/** The latest notifications. Without this list they would be garbage-collected, and clicks on them would be lost. */
export const liveNotifications: Notification[] = [];
/** Earlier notifications, which the system may still show in its list. */
const olderNotifications: Notification[] = [];

/**
 * Must be called on sign-out. Otherwise, the next user could read the notifications, and a reply would be sent in their
 * name.
 */
export function closeNotifications(): void {
  for (const notification of [...olderNotifications.splice(0), ...liveNotifications.splice(0)]) notification.close();
}

export function holdNotification(notification: Notification): void {
  if (liveNotifications.length >= MOST_HELD) olderNotifications.push(...liveNotifications.splice(0, DROPPED_AT_ONCE));
  // Notifications that are removed from this list are closed, because the app could no longer react to clicks on them.
  while (olderNotifications.length > MOST_OLDER) olderNotifications.shift()?.close();
  liveNotifications.push(notification);
}
