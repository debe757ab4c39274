import { type ReactNode, type SubmitEvent, useCallback, useRef } from 'react';
import { useRestoreFocus } from '../../composer/focus/useRestoreFocus';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialogStyles from '../../foundation/dialogs/Dialog.module.css';
import { DriveIcon } from '../text/DriveIcon';
import styles from './DriveDialogFrame.module.css';

interface DriveDialogFrameProps {
  /** Icon name for `DriveIcon`. */
  icon: string;
  title: string;
  size?: 'md' | 'lg';
  /** True while an action is running. The dialog can't be closed then. */
  isBusy?: boolean;
  /** True while the fields and buttons are disabled because something is loading. */
  isBlocked?: boolean;
  /** True when the user has typed something. A click outside the dialog then doesn't close it. */
  hasText?: boolean;
  /** True if the keyboard focus starts in a field. Otherwise, it starts on the dialog's title. */
  hasFocusField?: boolean;
  onSubmit?: () => void;
  onClose: () => void;
  footer: ReactNode;
  children: ReactNode;
}

/** The frame of the drive's dialogs. Its buttons stay visible while the content scrolls. */
export function DriveDialogFrame(props: DriveDialogFrameProps) {
  const { icon, title, size = 'md', isBusy = false, hasText, hasFocusField, onSubmit, onClose } = props;
  const heading = useRef<HTMLSpanElement>(null);
  // Disabled controls lose the keyboard focus. Once they are enabled again, the focus returns, or moves to the title if
  // the control has disappeared.
  useRestoreFocus(
    isBusy || props.isBlocked === true,
    useCallback(() => heading.current, []),
  );
  const content = (
    <>
      <div className={styles.content}>{props.children}</div>
      <footer className={styles.footer}>{props.footer}</footer>
    </>
  );
  const submit = (event: SubmitEvent) => {
    event.preventDefault();
    onSubmit?.();
  };
  return (
    <Dialog
      opened
      size={size}
      onClose={onClose}
      withCloseButton={!isBusy}
      closeOnEscape={!isBusy}
      closeOnClickOutside={!isBusy && !hasText}
      classNames={{ body: styles.body }}
      title={
        <span
          className={`${dialogStyles.title} ${styles.title}`}
          ref={heading}
          tabIndex={-1}
          data-autofocus={!hasFocusField || undefined}
        >
          <DriveIcon name={icon} size={20} />
          {title}
        </span>
      }
    >
      {onSubmit ? (
        <form noValidate onSubmit={submit}>
          {content}
        </form>
      ) : (
        content
      )}
    </Dialog>
  );
}
