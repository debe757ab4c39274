import { Modal, type ModalProps } from '@mantine/core';
import { translator } from '../text/translator';
import { useIsTopDialog } from './useIsTopDialog';

/** The toolkit's dialog; Escape closes the topmost alone. */
export function Dialog({ closeOnEscape = true, closeButtonProps, ...props }: ModalProps) {
  const isTop = useIsTopDialog(props.opened);
  return (
    <Modal
      {...props}
      closeOnEscape={closeOnEscape && isTop}
      closeButtonProps={{ 'aria-label': translator.__('close_word'), ...closeButtonProps }}
    />
  );
}
