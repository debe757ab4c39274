import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { callIn } from '../foundation/meantInput/calledIn';
import { desanitize } from '../foundation/messageText/htmlEntities';

async function isAllowed(): Promise<boolean> {
  if (isDesktopBuild || Notification.permission === 'granted') return true;
  if (Notification.permission === 'denied') return false;
  return (await Notification.requestPermission()) !== 'denied';
}

/** A notification of the page itself. */
export async function showWebNotification(
  title: string,
  body = '',
  photo = '',
  callback: () => void = () => {},
  closeAfterMs = 5000,
  silent = false,
): Promise<void> {
  if (!(await isAllowed())) return;
  const notification = new Notification(desanitize(title), {
    body: desanitize(body),
    ...(photo ? { icon: photo } : {}),
    silent,
  });
  // The notification lies outside the window: whoever clicks it has stopped writing all the same.
  notification.onclick = () => {
    callIn();
    callback();
  };
  setTimeout(() => notification.close(), closeAfterMs);
}
