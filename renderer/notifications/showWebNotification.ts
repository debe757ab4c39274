import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { callIn } from '../foundation/meantInput/calledIn';
import { desanitize } from '../foundation/messageText/htmlEntities';
import { atSessionEnd } from '../foundation/session/sessionLife';

const shown = new Set<Notification>();

/** What they tell is meant for the person who is signed in. */
export function closeWebNotifications(): void {
  for (const notification of shown) notification.close();
  shown.clear();
}
atSessionEnd(closeWebNotifications);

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
  shown.add(notification);
  notification.onclose = () => void shown.delete(notification);
  // The notification lies outside the window: whoever clicks it has stopped writing all the same.
  notification.onclick = () => {
    callIn();
    callback();
  };
  setTimeout(() => notification.close(), closeAfterMs);
}
