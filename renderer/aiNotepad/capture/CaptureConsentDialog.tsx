import { Button } from '@mantine/core';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../foundation/text/translator';

interface CaptureConsentDialogProps {
  isOpen: boolean;
  /** The company's own notice about recording. Null shows a default text. */
  noticeText: string | null;
  onAccept: () => void;
  onDismiss: () => void;
}

/** Shows the company's notice about recording, which the user must accept first. */
export function CaptureConsentDialog({ isOpen, noticeText, onAccept, onDismiss }: CaptureConsentDialogProps) {
  return (
    <Dialog opened={isOpen} onClose={onDismiss} title={translator.__('ai_notepad_consent_title')}>
      {/* Focuses the text, not a button. A shortcut can open this dialog while the user is typing, and the next space would press the button. */}
      <section data-autofocus tabIndex={-1} className={dialog.body}>
        {noticeText?.trim() || translator.__('ai_notepad_consent_body')}
      </section>
      <div className={dialog.buttons}>
        <Button variant="default" onClick={onDismiss}>
          {translator.__('ai_notepad_consent_not_now')}
        </Button>
        <Button onClick={onSingleClick(onAccept)}>{translator.__('ai_notepad_consent_accept')}</Button>
      </div>
    </Dialog>
  );
}
