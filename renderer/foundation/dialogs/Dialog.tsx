import { Modal, type ModalProps } from '@mantine/core';
import { type MouseEvent, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { isTextField, presentField } from '../meantInput/writing';
import { translator } from '../text/translator';
import { isPageCovered, useIsTopDialog } from './useIsTopDialog';

interface FocusAtOnceProps extends Pick<ModalProps, 'returnFocus'> {
  /** Told whether it gives the focus back. */
  givesBack?: RefObject<boolean>;
}

/**
 * The toolkit gives a dialog the focus a moment after it is drawn: what is typed until then would go to what lies below. By
 * then it no longer knows who had the focus before, so that gets it back from here.
 */
export function FocusAtOnce({ returnFocus = true, givesBack }: FocusAtOnceProps) {
  const mark = useRef<HTMLSpanElement>(null);
  // Taken before anything in the dialog takes the focus by itself.
  const [focused] = useState(() => document.activeElement);
  const before = useRef<Element | null>(null);
  useLayoutEffect(() => {
    const first = mark.current?.closest('[role="dialog"]')?.querySelector<HTMLElement>('[data-autofocus]');
    before.current = first ? focused : null;
    if (givesBack) givesBack.current = Boolean(first);
    first?.focus({ preventScroll: true });
  }, [focused, givesBack]);
  // Not with the layout: while the page changes, nobody hears of the focus, as the list whose row gets it has to.
  useEffect(() => {
    const dialog = mark.current?.closest('[role="dialog"]');
    return () => {
      const { activeElement, body } = document;
      // The question whether to close it goes at the same time.
      const isInClosing = !isPageCovered() && activeElement?.closest('[aria-modal="true"]') != null;
      const isFree = activeElement === body || dialog?.contains(activeElement) || isInClosing;
      if (returnFocus && isFree && before.current instanceof HTMLElement && before.current !== body)
        presentField(before.current).focus({ preventScroll: true });
    };
  }, [returnFocus]);
  return <span ref={mark} hidden />;
}

/** The toolkit names a dialog by its title alone. */
function DialogName({ name }: { name: string }) {
  const mark = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    mark.current?.closest('[role="dialog"]')?.setAttribute('aria-label', name);
  }, [name]);
  return <span ref={mark} hidden />;
}

/** Escape may have opened the dialog, as a question whether to leave. That key must not answer it too. */
function useNextKeys(isOpen: boolean, onClose: () => void): () => void {
  const opening = useRef<Event | undefined>(undefined);
  useLayoutEffect(() => {
    if (isOpen) opening.current = window.event;
  }, [isOpen]);
  return () => {
    if (!opening.current || window.event !== opening.current) onClose();
  };
}

/** For a click beside a form, which may do nothing, and for its cross, which may only ask: whoever writes there goes on. */
export const leavesKeys = {
  onMouseDown(event: MouseEvent) {
    if (isTextField(document.activeElement)) event.preventDefault();
  },
};

interface DialogProps extends ModalProps {
  /** It only shows something: it closes when the person is called to something else, as by a notification. */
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
      // The toolkit would take the focus from whatever has it since the answer, into the dialog that closes.
      returnFocus={props.returnFocus !== false && !givesBack.current}
      onClose={onClose}
      closeOnEscape={closeOnEscape && isTop}
      overlayProps={{ backgroundOpacity: 0.45, ...leavesKeys }}
      closeButtonProps={{
        'aria-label': translator.__('close_word'),
        // What only shows something closes at once: a setting in it may be saved as its field is left.
        ...(!isPassing && leavesKeys),
        ...closeButtonProps,
      }}
    >
      {children}
      {name && <DialogName name={name} />}
      {/* While the dialog fades, the keys are back already. */}
      {props.opened && <FocusAtOnce returnFocus={props.returnFocus} givesBack={givesBack} />}
    </Modal>
  );
}

/**
 * The toolkit's dialog; Escape closes the topmost alone. It is made when it first opens: a view with a dozen closed ones
 * would take half as long again to draw.
 */
export function Dialog(props: DialogProps) {
  const [isMade, setIsMade] = useState(props.opened);
  // The dialog is made closed and then opened, so that it comes in as it does later.
  useLayoutEffect(() => {
    if (props.opened) setIsMade(true);
  }, [props.opened]);
  return (props.opened || isMade) && <MadeDialog {...props} opened={props.opened && isMade} />;
}
