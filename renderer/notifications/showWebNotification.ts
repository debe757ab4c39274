import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { callIn } from '../foundation/meantInput/calledIn';
import { desanitize } from '../foundation/messageText/htmlEntities';
import { atSessionEnd } from '../foundation/session/sessionLife';

const shown = new Set<Notification>();

/** Closes all notifications, because they must not be visible to the next user. */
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

/** Shows a notification with the browser's API. */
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
  // The click is outside the window, but it also means that the user has stopped typing.
  notification.onclick = () => {
    callIn();
    callback();
  };
  setTimeout(() => notification.close(), closeAfterMs);
}
