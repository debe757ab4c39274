import { Modal, type ModalProps } from '@mantine/core';
import { useLayoutEffect, useRef } from 'react';
import { translator } from '../text/translator';
import { useIsTopDialog } from './useIsTopDialog';

/** The toolkit gives a dialog the focus a moment after it is drawn: what is typed until then would go to what lies below. */
function FocusAtOnce() {
  const mark = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    const dialog = mark.current?.closest('[role="dialog"]');
    dialog?.querySelector<HTMLElement>('[data-autofocus]')?.focus({ preventScroll: true });
  }, []);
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
      <FocusAtOnce />
    </Modal>
  );
}
