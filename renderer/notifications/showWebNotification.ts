import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { handleOpenFromOutside } from '../foundation/inputGuard/openedFromOutside';
import { desanitize } from '../foundation/messageText/htmlEntities';
import { atSessionEnd } from '../foundation/session/sessionLife';

const shown = new Set<Notification>();

/** Called at sign-out and after each sign-in. Closes all notifications, because the next user must not see them. */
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
  // `handleOpenFromOutside` lets the opened chat take the keyboard focus, even if the user was typing elsewhere in the
  // window.
  notification.onclick = () => {
    handleOpenFromOutside();
    callback();
  };
  setTimeout(() => notification.close(), closeAfterMs);
}
