import { Button } from '@mantine/core';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../foundation/text/translator';

interface CaptureConsentDialogProps {
  isOpen: boolean;
  /** The company's own words. */
  noticeText: string | null;
  onAccept: () => void;
  onDismiss: () => void;
}

/** The company's notice, which the person reads before anything is recorded. */
export function CaptureConsentDialog({ isOpen, noticeText, onAccept, onDismiss }: CaptureConsentDialogProps) {
  return (
    <Dialog opened={isOpen} onClose={onDismiss} title={translator.__('ai_notepad_consent_title')}>
      {/* A shortcut brings this up while people type: a space among their words must not agree for them. */}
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
