import type { ComponentProps } from 'react';
import { DiscardChangesDialog } from '../controls/DiscardChangesDialog';
import { useDiscardGuard } from '../controls/useDiscardGuard';
import { Dialog } from './Dialog';

interface FormDialogProps extends ComponentProps<typeof Dialog> {
  /** So much is filled in that nobody wants to do it twice. */
  hasMuch: boolean;
}

/** A dialog with a form: Escape and the cross ask before they take away what is written. */
export function FormDialog({ hasMuch, onClose, ...props }: FormDialogProps) {
  const { requestDiscard, discardDialogProps } = useDiscardGuard(hasMuch, { resetKey: String(props.opened) });
  return (
    <>
      <Dialog closeOnClickOutside={false} {...props} onClose={() => requestDiscard(onClose)} />
      <DiscardChangesDialog {...discardDialogProps} />
    </>
  );
}
