import { Notification } from 'electron';
import { guarded } from '../guarded';
import { holdNotification } from '../notifications/liveNotifications';
import { handleNotificationPipeMessage } from './handleNotificationPipeMessage';

/**
 * Shows a toast as a system notification. Called when the program that shows toasts on Windows isn't running. A click
 * on the notification has the same effect as on the toast.
 */
export const showSystemToast: (text: string) => void = guarded('[showSystemToast]', (text) => {
  const { TITLE: title, GROUPNAME, NOTIFICATIONTEXT, SOUNDTYPE, ID, ISGROUP } = JSON.parse(text);
  const body = [GROUPNAME, NOTIFICATIONTEXT].filter(Boolean).join('\n');
  if ((!title && !body) || !Notification.isSupported()) return;
  const notification = new Notification({ title, body, silent: SOUNDTYPE === 'NONE' });
  holdNotification(notification);
  notification.on('click', () => handleNotificationPipeMessage(JSON.stringify({ TYPE: 'OPENCHAT', ID, ISGROUP })));
  notification.show();
});
