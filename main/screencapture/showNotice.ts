import { Notification } from 'electron';

const LONGEST_HOLD_MS = 60_000;

/** A notification that nobody holds is collected, and its click is then never heard. */
const shown = new Set<Notification>();

/** A silent notification of the system. */
export function showNotice({ title, body, onClick }: { title: string; body: string; onClick: () => void }): void {
  const notification = new Notification({ title, body, silent: true });
  const forget = () => {
    clearTimeout(timer);
    shown.delete(notification);
  };
  const timer = setTimeout(forget, LONGEST_HOLD_MS).unref();
  shown.add(notification);
  notification.on('close', forget);
  notification.on('failed', forget);
  notification.on('click', () => {
    forget();
    onClick();
  });
  notification.show();
}

export function canShowNotice(): boolean {
  try {
    return Notification.isSupported();
  } catch {
    return false;
  }
}
