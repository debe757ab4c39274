import type { ComponentProps } from 'react';
import { DiscardChangesDialog } from '../controls/DiscardChangesDialog';
import { useDiscardGuard } from '../controls/useDiscardGuard';
import { Dialog } from './Dialog';

interface FormDialogProps extends ComponentProps<typeof Dialog> {
  /** True when the user has entered so much that the dialog must ask before it discards the input. */
  hasMuch: boolean;
}

/** A dialog with a form. If `hasMuch` is true, the dialog asks before it discards the input. */
export function FormDialog({ hasMuch, onClose, ...props }: FormDialogProps) {
  const { requestDiscard, discardDialogProps } = useDiscardGuard(hasMuch, { resetKey: String(props.opened) });
  return (
    <>
      <Dialog closeOnClickOutside={false} {...props} onClose={() => requestDiscard(onClose)} />
      <DiscardChangesDialog {...discardDialogProps} />
    </>
  );
}
