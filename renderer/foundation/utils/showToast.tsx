import { notifications, notificationsStore } from '@mantine/notifications';
import type { ReactNode } from 'react';
import controls from '../controls/controls.module.css';
import { onSingleClick } from '../controls/onSingleClick';
import { atSessionEnd } from '../session/sessionLife';
import { translator } from '../text/translator';
import styles from './showToast.module.css';

export type ToastKind = 'success' | 'error' | 'warning' | 'info';

export interface ToastOptions {
  /** Milliseconds until it closes; false keeps it. */
  autoClose?: number | false;
  className?: string;
  position?: 'top-center' | 'bottom-center';
  /** A text key. */
  closeLabel?: string;
  /** `label` is a text key. */
  action?: { label: string; onClick: () => void };
}

/** So long a whole sentence stands. */
export const TOAST_MS = 6000;

const colours: Record<ToastKind, string> = { success: 'green', error: 'red', warning: 'yellow', info: 'blue' };

/** The same words twice tell nothing new: the later toast takes the place of the earlier. */
function hideSame(words: string): void {
  const { notifications: shown, queue } = notificationsStore.getState();
  for (const { id, message } of [...shown, ...queue]) if (id && message === words) notifications.hide(id);
}

/** Shows one toast; a text is a translation key, or the words themselves. Answers the toast's id. */
export function showToast(content: ReactNode = '', kind?: ToastKind | null, options: ToastOptions = {}): string {
  const { action, autoClose = 3000, className = 'kv-toaster', position = 'top-center' } = options;
  const message = typeof content === 'string' ? translator.__(content) : content;
  if (typeof message === 'string') hideSame(message);
  const id = notifications.show({
    message: action ? (
      <div className={`kv-toaster__content ${styles.content}`}>
        <span className="kv-toaster__text">{message}</span>
        <button
          type="button"
          className={`kv-toaster__action ${controls.link}`}
          onClick={onSingleClick(() => {
            notifications.hide(id);
            action.onClick();
          })}
        >
          {translator.__(action.label)}
        </button>
      </div>
    ) : (
      message
    ),
    position,
    autoClose,
    className,
    withCloseButton: true,
    closeButtonProps: { 'aria-label': translator.__(options.closeLabel ?? 'close_word') },
    ...(kind && colours[kind] ? { color: colours[kind], 'data-kind': kind } : {}),
  });
  return id;
}

export function hideToast(id: string): void {
  notifications.hide(id);
}

export function dismissToasts(): void {
  notifications.clean();
}

/** Toasts may name what only this person may read. */
atSessionEnd(dismissToasts);
