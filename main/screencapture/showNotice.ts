/*
 * Shows silent system notifications that run an action when clicked, and tells whether the system
 * supports them, where a failing check counts as no.
 */
import { Notification } from 'electron';
import { holdNotification } from '../notifications/liveNotifications';

export function showNotice({ title, body, onClick }: { title: string; body: string; onClick: () => void }): void {
  const notification = new Notification({ title, body, silent: true });
  holdNotification(notification);
  notification.on('click', onClick);
  notification.show();
}

export function canShowNotice(): boolean {
  try {
    return Notification.isSupported();
  } catch {
    return false;
  }
}
