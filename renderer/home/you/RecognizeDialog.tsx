/*
 * Lets the user write a thank-you text to one colleague and send it. `useSavedForm` holds the text
 * and the state of the request, and the dialog passes it the colleague's ID so that each colleague
 * has a separate draft. On submit, `send` supplies the idempotency key and `onSend` delivers the
 * trimmed text with it.
 */
import { Textarea } from '@mantine/core';
import type { SubmitEvent } from 'react';
import { z } from 'zod';
import dialogStyles from '../../foundation/dialogs/Dialog.module.css';
import { FormDialog } from '../../foundation/dialogs/FormDialog';
import { savedEntries } from '../../foundation/session/savedEntries';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { text } from '../../server/apiSchemas/schemaParts';
import type { SubmitResult } from '../actions/todayActions';
import { SavedFormFooter } from './SavedFormFooter';
import { useSavedForm } from './useSavedForm';

interface RecognizeDialogProps {
  userId: number;
  name: string;
  onClose: () => void;
  /**
   * After a lost response, this is called again with the same words and key. After a definite
   * error, the key is a new one.
   */
  onSend: (words: string, idempotencyKey: string) => Promise<SubmitResult>;
}

/**
 * Here the form is just the text, stored together with its key.
 */
const savedThanksForms = savedEntries('today.thanks', z.object({ form: text, key: text }));

/**
 * Applies to the trimmed text, whereas the maximum applies to what is in the field, including
 * outer spaces.
 */
const FEWEST_CHARS = 10;
const MOST_CHARS = 1000;

/** Dialog to thank a colleague. It is open as long as it is mounted. */
export function RecognizeDialog({ userId, name, onClose, onSend }: RecognizeDialogProps) {
  const {
    form: words,
    write,
    close,
    isSending,
    isUnsure,
    error,
    send,
  } = useSavedForm({
    kept: savedThanksForms,
    about: String(userId),
    // Continues the saved text if there is one.
    begin: (last = '') => last,
    failedText: 'home_recognize_failed',
    onClose,
  });
  // `isUnsure` doesn't count here: the text is then locked, but the user must be able to send it
  // again.
  const isReady = words.trim().length >= FEWEST_CHARS && !isSending;
  const title = translateFormat('home_recognize_title', { name });
  const submit = (event: SubmitEvent) => {
    event.preventDefault();
    if (isReady) void send((key) => onSend(words.trim(), key));
  };
  // `hasMuch` makes the dialog ask before it discards the text. It is false for a blank text and
  // while a request is running.
  return (
    <FormDialog opened onClose={close} hasMuch={!isSending && words.trim() !== ''} size="sm" title={title}>
      <form className={dialogStyles.form} onSubmit={submit}>
        <Textarea
          data-autofocus
          dir="auto"
          aria-label={title}
          placeholder={translator.__('home_recognize_placeholder')}
          rows={4}
          maxLength={MOST_CHARS}
          readOnly={isSending || isUnsure}
          value={words}
          onChange={({ currentTarget }) => write(currentTarget.value)}
        />
        <SavedFormFooter
          error={error}
          isReady={isReady}
          sendLabel={translator.__('home_recognize_send')}
          onCancel={close}
        />
      </form>
    </FormDialog>
  );
}
