/*
 * Asks the user to approve or decline an action that an answer proposes. A click goes through
 * `send`, which locks both buttons until the parent's promise resolves. The outcome isn't stored
 * here: it appears once the parent passes a confirmation that has `resolved` set.
 */
import { Button } from '@mantine/core';
import { ShieldCheck, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { translator } from '../../foundation/text/translator';
import type { AskAiConfirmation } from '../records/askAiRecords';
import styles from './AskAiMessage.module.css';

/**
 * Keys of the translated texts. A value of `resolved` that isn't listed here is shown as expired.
 */
const outcomes = {
  approved: 'ask_ai_confirm_approved',
  declined: 'ask_ai_confirm_declined',
  expired: 'ask_ai_confirm_expired',
} as const;

interface ConfirmationBlockProps {
  confirmation: AskAiConfirmation;
  /** The text of the answer. If the confirmation has the same text, it is not shown twice. */
  answerText: string;
  onConfirm?: (confirmationId: string, isApproved: boolean) => Promise<void>;
}

export function ConfirmationBlock({ confirmation, answerText, onConfirm }: ConfirmationBlockProps) {
  const { confirmationId, destructive, entryTitle, resolved, confirmLabel, cancelLabel } = confirmation;
  // The rationale is used only if the message is null or undefined.
  const message = confirmation.message ?? confirmation.rationale;
  // The choice that is being sent, or null while the buttons wait for a click.
  const [sending, setSending] = useState<'yes' | 'no' | null>(null);
  const send = async (choice: 'yes' | 'no') => {
    setSending(choice);
    // Without a handler, this continues right away and the buttons become available again.
    await onConfirm?.(confirmationId, choice === 'yes');
    setSending(null);
  };
  // After a click on "yes", that button shows that it is loading and "no" is disabled, so the
  // opposite choice can't be sent as well.
  const propsOf = (choice: 'yes' | 'no') => ({
    loading: sending === choice,
    disabled: sending !== null && sending !== choice,
    onClick: onSingleClick(() => void send(choice)),
  });
  return (
    <section className={styles.confirmation} data-destructive={destructive} data-askai-copy-exclude>
      <header>
        <Icon icon={destructive ? TriangleAlert : ShieldCheck} />
        {entryTitle ?? translator.__('ask_ai_confirm_title')}
      </header>
      {message && message.trim() !== answerText.trim() && <p dir="auto">{message}</p>}
      {resolved ? (
        <p className={styles.muted}>{translator.__(outcomes[resolved] ?? outcomes.expired)}</p>
      ) : (
        <div className={styles.confirmationButtons}>
          <Button color={destructive ? 'red' : undefined} {...propsOf('yes')}>
            {confirmLabel ?? translator.__('ask_ai_confirm_yes')}
          </Button>
          <Button variant="default" {...propsOf('no')}>
            {cancelLabel ?? translator.__('ask_ai_confirm_no')}
          </Button>
        </div>
      )}
    </section>
  );
}
