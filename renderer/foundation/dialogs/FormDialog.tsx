import type { ComponentProps } from 'react';
import { DiscardChangesDialog } from '../controls/DiscardChangesDialog';
import { useDiscardGuard } from '../controls/useDiscardGuard';
import { Dialog } from './Dialog';

interface FormDialogProps extends ComponentProps<typeof Dialog> {
  /** True when the user has filled in so much that they must be asked before it is lost. */
  hasMuch: boolean;
}

/** A dialog with a form. Escape and the X ask before the input is discarded. */
export function FormDialog({ hasMuch, onClose, ...props }: FormDialogProps) {
  const { requestDiscard, discardDialogProps } = useDiscardGuard(hasMuch, { resetKey: String(props.opened) });
  return (
    <>
      <Dialog closeOnClickOutside={false} {...props} onClose={() => requestDiscard(onClose)} />
      <DiscardChangesDialog {...discardDialogProps} />
    </>
  );
}
