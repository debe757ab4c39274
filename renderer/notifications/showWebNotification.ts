import { isDesktopBuild } from '../foundation/identity/appIdentity';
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
  notification.onclick = callback;
  setTimeout(() => notification.close(), closeAfterMs);
}
