/*
 * Renders the open question of the composer, or nothing if there is none. The question's `kind`
 * selects the texts, into which its count and name are filled. Both buttons and closing the dialog
 * report through `onAnswer`, and closing counts as a refusal. The component keeps no state, so it
 * stays visible until its parent passes null.
 */
import { Button } from '@mantine/core';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialogStyles from '../../foundation/dialogs/Dialog.module.css';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { ConfirmKind, ConfirmQuestion } from '../composerSlice';

/** Translation keys of a dialog's texts. */
interface Wording {
  title: string;
  body: string;
  yes: string;
  no: string;
  /**
   * Makes the confirming button red and moves the initial focus to the refusing button, so that
   * pressing Enter at once doesn't carry out the action.
   */
  isDanger?: true;
}

/**
 * The `Record` type makes the compiler demand an entry for each new `ConfirmKind`.
 */
const wordings: Record<ConfirmKind, Wording> = {
  broadcast: {
    title: 'chat_broadcast_confirm_title',
    body: 'chat_broadcast_confirm',
    yes: 'send_word',
    no: 'chat_keep_editing',
  },
  cancel_scheduled: {
    title: 'chat_cancel_scheduled_title',
    body: 'chat_cancel_scheduled_confirm',
    yes: 'chat_cancel_message',
    no: 'chat_keep_scheduled',
    isDanger: true,
  },
  remove_backup: {
    title: 'chat_remove_backup_title',
    body: 'chat_remove_backup_confirm',
    yes: 'chat_take_off',
    no: 'chat_keep_backup',
    isDanger: true,
  },
};

interface Props {
  confirm: ConfirmQuestion | null;
  /**
   * Receives true only from the confirming button.
   */
  onAnswer: (isAgreed: boolean) => void;
}

/** Dialog that asks the user to confirm an action, for example to notify many people. */
export function ComposerConfirmModal({ confirm, onAnswer }: Props) {
  if (!confirm) return null;
  const { kind, count = 0, name } = confirm;
  const { title, body, yes, no, isDanger = false } = wordings[kind];
  // `||` also replaces an empty name, so the text for removing a backup then speaks of "your
  // backup".
  const values = { count, name: name || translator.__('chat_your_backup') };
  return (
    <Dialog
      opened
      onClose={() => onAnswer(false)}
      data-testid="composer-confirm"
      data-kind={kind}
      title={
        <span id="composer-confirm-title" className={dialogStyles.title}>
          {fillTemplate(title, values)}
        </span>
      }
    >
      <div className={dialogStyles.body} data-testid="composer-confirm-body">
        {fillTemplate(body, values)}
      </div>
      <div className={dialogStyles.buttons}>
        <Button
          variant="default"
          data-autofocus={isDanger || undefined}
          data-testid="composer-confirm-no"
          onClick={() => onAnswer(false)}
        >
          {translator.__(no)}
        </Button>
        <Button
          color={isDanger ? 'red' : undefined}
          data-autofocus={isDanger ? undefined : true}
          data-testid="composer-confirm-yes"
          onClick={() => onAnswer(true)}
        >
          {translator.__(yes)}
        </Button>
      </div>
    </Dialog>
  );
}
