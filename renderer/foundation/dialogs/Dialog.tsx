import { Modal, type ModalProps } from '@mantine/core';
import { useLayoutEffect, useRef } from 'react';
import { translator } from '../text/translator';
import { useIsTopDialog } from './useIsTopDialog';

/**
 * The toolkit gives a dialog the focus a moment after it is drawn: what is typed until then would go to what lies below. By
 * then it no longer knows who had the focus before, so that gets it back from here.
 */
function FocusAtOnce({ returnFocus = true }: Pick<ModalProps, 'returnFocus'>) {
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

/** The toolkit's dialog; Escape closes the topmost alone. */
export function Dialog({ closeOnEscape = true, closeButtonProps, children, ...props }: ModalProps) {
  const isTop = useIsTopDialog(props.opened);
  return (
    <Modal
      {...props}
      closeOnEscape={closeOnEscape && isTop}
      closeButtonProps={{ 'aria-label': translator.__('close_word'), ...closeButtonProps }}
    >
      {children}
      <FocusAtOnce returnFocus={props.returnFocus} />
    </Modal>
  );
}
