import { notifications } from '@mantine/notifications';
import type { ReactNode } from 'react';
import controls from '../controls/controls.module.css';
import { onSingleClick } from '../controls/onSingleClick';
import { translator } from '../text/translator';
import styles from './showToast.module.css';

export type ToastKind = 'success' | 'error' | 'warning' | 'info';

export interface ToastOptions {
  /** Milliseconds until it closes; false keeps it. */
  autoClose?: number | false;
  className?: string;
  /** `label` is a text key. */
  action?: { label: string; onClick: () => void };
}

const colours: Record<ToastKind, string> = { success: 'green', error: 'red', warning: 'yellow', info: 'blue' };

/** Shows one toast; a text is a translation key, or the words themselves. Answers the toast's id. */
export function showToast(content: ReactNode = '', kind?: ToastKind | null, options: ToastOptions = {}): string {
  const { action, autoClose = 3000, className = 'kv-toaster' } = options;
  const message = typeof content === 'string' ? translator.__(content) : content;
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
    position: 'top-center',
    autoClose,
    className,
    withCloseButton: true,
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
