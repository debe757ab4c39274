import { Modal, type ModalProps } from '@mantine/core';
import { type MouseEvent, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { currentFieldOf, isTextField } from '../inputGuard/writing';
import { translator } from '../text/translator';
import { isInClosedDialog, useIsTopDialog } from './useIsTopDialog';

interface FocusAtOnceProps extends Pick<ModalProps, 'returnFocus'> {
  /** `FocusAtOnce` sets this to true if it will return the focus when the dialog closes. */
  givesBack?: RefObject<boolean>;
}

/**
 * Focuses the `data-autofocus` element of a dialog as soon as it is rendered, and returns the focus when the dialog
 * closes. Mantine would focus the element a moment later, and the user's first keys would reach the page below.
 */
export function FocusAtOnce({ returnFocus = true, givesBack }: FocusAtOnceProps) {
  const mark = useRef<HTMLSpanElement>(null);
  // The focused element is read in the first render, before an element in the dialog takes the focus.
  const [focused] = useState(() => document.activeElement);
  const before = useRef<Element | null>(null);
  useLayoutEffect(() => {
    const first = mark.current?.closest('[role="dialog"]')?.querySelector<HTMLElement>('[data-autofocus]');
    before.current = first ? focused : null;
    if (givesBack) givesBack.current = Boolean(first);
    first?.focus({ preventScroll: true });
  }, [focused, givesBack]);
  // This isn't a layout effect, because React reports no focus events during the cleanup of those. When the focus
  // returns to a row, its list needs the event.
  useEffect(() => {
    const dialog = mark.current?.closest('[role="dialog"]');
    return () => {
      const { activeElement, body } = document;
      // The focus may be in a question such as "Discard changes?", which closes together with this dialog. The focus
      // must be returned in this case too.
      const isFree = activeElement === body || dialog?.contains(activeElement) || isInClosedDialog();
      if (returnFocus && isFree && before.current instanceof HTMLElement && before.current !== body)
        currentFieldOf(before.current).focus({ preventScroll: true });
    };
  }, [returnFocus]);
  return <span ref={mark} hidden />;
}

/** Sets the name of a dialog for screen readers. Mantine can only use the title. */
function DialogName({ name }: { name: string }) {
  const mark = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    mark.current?.closest('[role="dialog"]')?.setAttribute('aria-label', name);
  }, [name]);
  return <span ref={mark} hidden />;
}

/**
 * Returns a function that closes the dialog, but not during the key press that has opened it. Otherwise, the press of
 * Escape that opens the question "Discard changes?" would also close it.
 */
function useNextKeys(isOpen: boolean, onClose: () => void): () => void {
  const opening = useRef<Event | undefined>(undefined);
  useLayoutEffect(() => {
    if (isOpen) opening.current = window.event;
  }, [isOpen]);
  return () => {
    if (!opening.current || window.event !== opening.current) onClose();
  };
}

/**
 * Keeps the focus in a text field when the user clicks the close button or the area around the dialog. The dialog may
 * stay open, and the user can then continue typing.
 */
export const keepTextFocusOnClick = {
  onMouseDown(event: MouseEvent) {
    if (isTextField(document.activeElement)) event.preventDefault();
  },
};

interface DialogProps extends ModalProps {
  /**
   * True for a dialog that can close without a question, such as an image or the preferences. It closes when the user
   * opens something else, for example by clicking a notification.
   */
  isPassing?: boolean;
}

function MadeDialog({
  closeOnEscape = true,
  closeButtonProps,
  children,
  'aria-label': name,
  isPassing,
  ...props
}: DialogProps) {
  const isTop = useIsTopDialog(props.opened, isPassing ? props.onClose : undefined);
  const onClose = useNextKeys(props.opened, props.onClose);
  const givesBack = useRef(false);
  return (
    <Modal
      {...props}
      // If `FocusAtOnce` returns the focus, Mantine must not, because it would move the focus into the closing dialog.
      returnFocus={props.returnFocus !== false && !givesBack.current}
      onClose={onClose}
      closeOnEscape={closeOnEscape && isTop}
      overlayProps={{ backgroundOpacity: 0.45, ...keepTextFocusOnClick }}
      closeButtonProps={{
        'aria-label': translator.__('close_word'),
        // The dialog may ask a question and stay open, so a click on the close button leaves the focus in the text
        // field. With `isPassing`, the dialog always closes. The text field must then lose the focus, because some
        // settings are saved only by that.
        ...(!isPassing && keepTextFocusOnClick),
        ...closeButtonProps,
      }}
    >
      {children}
      {name && <DialogName name={name} />}
      {/* `FocusAtOnce` is removed as soon as the dialog starts to fade out, so that the focus returns immediately. */}
      {props.opened && <FocusAtOnce returnFocus={props.returnFocus} givesBack={givesBack} />}
    </Modal>
  );
}

/**
 * Mantine's dialog, but Escape closes only the topmost one. Nothing is rendered until the dialog opens for the first
 * time, because a dozen closed dialogs would make a view 50% slower.
 */
export function Dialog(props: DialogProps) {
  const [isMade, setIsMade] = useState(props.opened);
  // The dialog is first rendered closed and then opened. Otherwise, it would appear without its animation the first
  // time.
  useLayoutEffect(() => {
    if (props.opened) setIsMade(true);
  }, [props.opened]);
  return (props.opened || isMade) && <MadeDialog {...props} opened={props.opened && isMade} />;
}
