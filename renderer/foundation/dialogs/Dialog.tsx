import { Modal, type ModalProps } from '@mantine/core';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { translator } from '../text/translator';
import { useIsTopDialog } from './useIsTopDialog';

/**
 * The toolkit gives a dialog the focus a moment after it is drawn: what is typed until then would go to what lies below. By
 * then it no longer knows who had the focus before, so that gets it back from here.
 */
export function FocusAtOnce({ returnFocus = true }: Pick<ModalProps, 'returnFocus'>) {
  const mark = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    const dialog = mark.current?.closest('[role="dialog"]');
    const first = dialog?.querySelector<HTMLElement>('[data-autofocus]');
    const before = document.activeElement;
    if (!first || !(before instanceof HTMLElement)) return undefined;
    first.focus({ preventScroll: true });
    return () => {
      const { activeElement } = document;
      const isFree = activeElement === document.body || dialog?.contains(activeElement);
      if (returnFocus && isFree && before !== document.body) before.focus({ preventScroll: true });
    };
  }, [returnFocus]);
  return <span ref={mark} hidden />;
}

/** Escape may have opened the dialog, as a question whether to leave. That key must not answer it too. */
function useIsPastOpening(isOpen: boolean): boolean {
  const [isPast, setIsPast] = useState(false);
  useEffect(() => {
    if (!isOpen) return;
    const timer = setTimeout(() => setIsPast(true));
    return () => {
      clearTimeout(timer);
      setIsPast(false);
    };
  }, [isOpen]);
  return isPast;
}

/** The toolkit's dialog; Escape closes the topmost alone. */
export function Dialog({ closeOnEscape = true, closeButtonProps, children, ...props }: ModalProps) {
  const isTop = useIsTopDialog(props.opened);
  const isPastOpening = useIsPastOpening(props.opened);
  return (
    <Modal
      {...props}
      closeOnEscape={closeOnEscape && isTop && isPastOpening}
      closeButtonProps={{ 'aria-label': translator.__('close_word'), ...closeButtonProps }}
    >
      {children}
      <FocusAtOnce returnFocus={props.returnFocus} />
    </Modal>
  );
}
