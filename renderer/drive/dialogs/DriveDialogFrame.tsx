import { type FormEvent, type ReactNode, useCallback, useRef } from 'react';
import { useRestoreFocus } from '../../composer/focus/useRestoreFocus';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialogStyles from '../../foundation/dialogs/Dialog.module.css';
import { DriveIcon } from '../text/DriveIcon';
import styles from './DriveDialogFrame.module.css';

interface DriveDialogFrameProps {
  /** For `DriveIcon`. */
  icon: string;
  title: string;
  size?: 'md' | 'lg';
  /** What runs needs the dialog until it ends. */
  isBusy?: boolean;
  /** Something is read or runs that takes its controls away meanwhile. */
  isBlocked?: boolean;
  /** A click beside the dialog would lose what is typed. */
  hasText?: boolean;
  /** A field in it takes the focus, in place of its title. */
  hasFocusField?: boolean;
  /** By Enter in a field, or by the footer's button of the type "submit". */
  onSubmit?: () => void;
  onClose: () => void;
  footer: ReactNode;
  children: ReactNode;
}

/** A dialog of the drive: its buttons stay in sight below a long content. */
export function DriveDialogFrame(props: DriveDialogFrameProps) {
  const { icon, title, size = 'md', isBusy = false, hasText, hasFocusField, onSubmit, onClose } = props;
  const heading = useRef<HTMLSpanElement>(null);
  // When the control with the focus is of no use any more, the focus goes to the heading.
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
  const submit = (event: FormEvent) => {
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
