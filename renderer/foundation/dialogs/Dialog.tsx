import { Modal, type ModalProps } from '@mantine/core';
import { useIsTopDialog } from './useIsTopDialog';

/** The toolkit's dialog; Escape closes the topmost alone. */
export function Dialog({ closeOnEscape = true, ...props }: ModalProps) {
  const isTop = useIsTopDialog(props.opened);
  return <Modal {...props} closeOnEscape={closeOnEscape && isTop} />;
}
