import { notifications, notificationsStore } from '@mantine/notifications';
import type { MouseEvent, ReactNode } from 'react';
import controls from '../controls/controls.module.css';
import { onSingleClick } from '../controls/onSingleClick';
import { hasPointerMovedSince } from '../inputGuard/pointerActivity';
import { atSessionEnd } from '../session/sessionLife';
import { translator } from '../text/translator';
import styles from './showToast.module.css';

export type ToastKind = 'success' | 'error' | 'warning' | 'info';

export interface ToastOptions {
  /** Milliseconds until the toast closes. With false, it stays open. */
  autoClose?: number | false;
  className?: string;
  position?: 'top-center' | 'bottom-center';
  /** The translation key of the close button's label, for screen readers. */
  closeLabel?: string;
  /** `label` is the key of a translated text. */
  action?: { label: string; onClick: () => void };
}

/** Milliseconds until a toast with a whole sentence closes. */
export const TOAST_MS = 6000;

const colours: Record<ToastKind, string> = { success: 'green', error: 'red', warning: 'yellow', info: 'blue' };

/** Hides earlier toasts with the same text, because the new one replaces them. */
function hideSame(words: string): void {
  const { notifications: shown, queue } = notificationsStore.getState();
  for (const { id, message } of [...shown, ...queue]) if (id && message === words) notifications.hide(id);
}

/**
 * Keeps toasts with a button open while the user is in another window. Otherwise, they would find that they can no
 * longer undo a deletion, for example.
 */
function holdButtons(): void {
  notifications.updateState(notificationsStore, (toasts) =>
    toasts.map((toast) => {
      const closesAfter = toast['data-closes-after'];
      return closesAfter ? { ...toast, autoClose: document.hasFocus() && closesAfter } : toast;
    }),
  );
}

/**
 * Leaves the keyboard focus where it is when the user clicks a button in a toast, for example in the message field. The
 * focus would otherwise be lost, because the toast closes.
 */
const keepFocus = (event: MouseEvent) => event.preventDefault();

/**
 * Closes a toast without a button if it has appeared below the resting mouse pointer. It would otherwise stay open until the user moves
 * the mouse, and would cover what they are typing.
 */
function closeBelowRestingPointer(id: string, afterMs: number): void {
  const shownAt = performance.now();
  setTimeout(() => {
    const isInUse = hasPointerMovedSince(shownAt) || document.querySelector('.kv-toaster:focus-within');
    if (!isInUse) notifications.hide(id);
  }, afterMs);
}

/** Shows a toast and returns its ID. `content` can be a translation key or the text itself. */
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
          onMouseDown={keepFocus}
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
    closeButtonProps: { 'aria-label': translator.__(options.closeLabel ?? 'close_word'), onMouseDown: keepFocus },
    ...(kind && colours[kind] ? { color: colours[kind], 'data-kind': kind } : {}),
    ...(action && autoClose ? { 'data-closes-after': autoClose } : {}),
    // Called when the toast appears, which can be later if too many others are open.
    onOpen: () => autoClose && !action && closeBelowRestingPointer(id, autoClose),
  });
  if (action) {
    holdButtons();
    for (const change of ['focus', 'blur']) addEventListener(change, holdButtons);
  }
  return id;
}

export function hideToast(id: string): void {
  notifications.hide(id);
}

export function dismissToasts(): void {
  notifications.clean();
}

/** Toasts may contain texts that only this user may read, so they are closed at the sign-out. */
atSessionEnd(dismissToasts);
