import type { Notification } from 'electron';

const MOST_HELD = 21;
const DROPPED_AT_ONCE = 5;

/** A native notification that nobody holds is collected, and its click is then never heard. */
export const liveNotifications: Notification[] = [];

/** Notifications show what one person was written, and a reply typed into one would go out in the name of the next. */
export function closeNotifications(): void {
  for (const notification of liveNotifications.splice(0)) notification.close();
}

export function holdNotification(notification: Notification): void {
  if (liveNotifications.length >= MOST_HELD) liveNotifications.splice(0, DROPPED_AT_ONCE);
  liveNotifications.push(notification);
}
