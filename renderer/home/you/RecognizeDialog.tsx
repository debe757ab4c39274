import { Alert, Button, Textarea } from '@mantine/core';
import { type FormEvent, useState } from 'react';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialogStyles from '../../foundation/dialogs/Dialog.module.css';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { DialogAnswer } from '../actions/todayActions';
import { useDialogSending } from './useDialogSending';

interface RecognizeDialogProps {
  name: string;
  onClose: () => void;
  onSend: (text: string, idempotencyKey: string) => Promise<DialogAnswer>;
}

const FEWEST_CHARS = 10;
const MOST_CHARS = 1000;

/** Thanks a colleague. It is there while it is open, so that it begins empty each time. */
export function RecognizeDialog({ name, onClose, onSend }: RecognizeDialogProps) {
  const [text, setText] = useState('');
  const { isSending, isUnsure, error, send } = useDialogSending('home_recognize_failed');
  const isReady = text.trim().length >= FEWEST_CHARS && !isSending;
  const title = translateFormat('home_recognize_title', { name });
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (isReady) void send((key) => onSend(text.trim(), key));
  };
  return (
    <Dialog opened onClose={onClose} size="sm" closeOnClickOutside={false} title={title}>
      <form className={dialogStyles.form} onSubmit={submit}>
        <Textarea
          data-autofocus
          dir="auto"
          aria-label={title}
          placeholder={translator.__('home_recognize_placeholder')}
          rows={4}
          maxLength={MOST_CHARS}
          readOnly={isSending || isUnsure}
          value={text}
          onChange={({ currentTarget }) => setText(currentTarget.value)}
        />
        {error && (
          <Alert color="red" role="alert">
            {error}
          </Alert>
        )}
        <div className={dialogStyles.buttons}>
          <Button variant="default" onClick={onClose}>
            {translator.__('cancel_word')}
          </Button>
          <Button type="submit" disabled={!isReady}>
            {translator.__('home_recognize_send')}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}
