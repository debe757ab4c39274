import { Notification } from 'electron';
import { guarded } from '../guarded';
import { holdNotification } from '../notifications/liveNotifications';
import { handleNotificationPipeMessage } from './handleNotificationPipeMessage';

/** Where the companion isn't there to show a toast, the system does. A click counts as one on the companion's. */
export const showSystemToast: (text: string) => void = guarded('[showSystemToast]', (text) => {
  const { TITLE: title, GROUPNAME, NOTIFICATIONTEXT, SOUNDTYPE, ID, ISGROUP } = JSON.parse(text);
  const body = [GROUPNAME, NOTIFICATIONTEXT].filter(Boolean).join('\n');
  if ((!title && !body) || !Notification.isSupported()) return;
  const notification = new Notification({ title, body, silent: SOUNDTYPE === 'NONE' });
  holdNotification(notification);
  notification.on('click', () => handleNotificationPipeMessage(JSON.stringify({ TYPE: 'OPENCHAT', ID, ISGROUP })));
  notification.show();
});
