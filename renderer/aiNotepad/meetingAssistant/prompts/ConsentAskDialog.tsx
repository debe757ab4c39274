import { Button } from '@mantine/core';
import { onSingleClick } from '../../../foundation/controls/onSingleClick';
import { Dialog } from '../../../foundation/dialogs/Dialog';
import dialog from '../../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../../foundation/text/translator';
import styles from './ConsentAskDialog.module.css';

interface ConsentAskDialogProps {
  isOpen: boolean;
  /** The company's own text. Null for the default text. */
  noticeText: string | null;
  /** The message that the user should send to the other people in the call. */
  message: string;
  onConfirm: () => void;
  onCancel: () => void;
}

/** Asks the user to inform the other people in a call before taking notes. Shown only if the company requires this. */
export function ConsentAskDialog({ isOpen, noticeText, message, onConfirm, onCancel }: ConsentAskDialogProps) {
  return (
    <Dialog opened={isOpen} onClose={onCancel} title={translator.__('ai_notepad_consent_ask_title')}>
      <div className={dialog.body}>
        <p>{noticeText || translator.__('ai_notepad_consent_ask_body')}</p>
        <p className={styles.label}>{translator.__('ai_notepad_consent_ask_message')}</p>
        <blockquote className={styles.message}>{message}</blockquote>
      </div>
      <div className={dialog.buttons}>
        <Button variant="default" onClick={onCancel}>
          {translator.__('ai_notepad_cancel')}
        </Button>
        <Button data-autofocus onClick={onSingleClick(onConfirm)}>
          {translator.__('ai_notepad_consent_ask_confirm')}
        </Button>
      </div>
    </Dialog>
  );
}
