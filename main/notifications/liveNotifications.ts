import type { Notification } from 'electron';

const MOST_HELD = 21;
const DROPPED_AT_ONCE = 5;
const MOST_OLDER = 500;

/** A native notification that nobody holds is collected, and its click is then never heard. */
export const liveNotifications: Notification[] = [];
/** Those before them, which may still lie in the system's list. */
const olderNotifications: Notification[] = [];

/** Notifications show what one person was written, and a reply typed into one would go out in the name of the next. */
export function closeNotifications(): void {
  for (const notification of [...olderNotifications.splice(0), ...liveNotifications.splice(0)]) notification.close();
}

export function holdNotification(notification: Notification): void {
  if (liveNotifications.length >= MOST_HELD) olderNotifications.push(...liveNotifications.splice(0, DROPPED_AT_ONCE));
  // What nobody holds must not be there to be answered.
  while (olderNotifications.length > MOST_OLDER) olderNotifications.shift()?.close();
  liveNotifications.push(notification);
}
