/*
 * Shows a question and its original answer in a dialog and collects a corrected answer from the
 * user. The inner form owns the text and tells the outer dialog only whether something has been
 * written, which the dialog needs for its closing behaviour. Submitting passes the trimmed text to
 * the parent, which controls both the open and the busy state.
 */
import { Button, Textarea } from '@mantine/core';
import { useEffect, useState } from 'react';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { FormDialog } from '../../foundation/dialogs/FormDialog';
import { translator } from '../../foundation/text/translator';
import styles from './CorrectAnswerModal.module.css';

interface CorrectAnswerModalProps {
  isOpen: boolean;
  question: string;
  /** The answer to correct, as plain text instead of Markdown. */
  originalAnswer: string;
  /**
   * While true, the text field and the cancel button are disabled, and the dialog has no close
   * button and ignores Escape.
   */
  busy: boolean;
  onSubmit: (correction: string) => void;
  onClose: () => void;
}

/** A separate component, so that its text field is empty whenever the dialog opens. */
function CorrectionForm({
  question,
  originalAnswer,
  busy,
  onSubmit,
  onClose,
  onWritten,
}: Omit<CorrectAnswerModalProps, 'isOpen'> & { onWritten: (isWritten: boolean) => void }) {
  const [text, setText] = useState('');
  // Text made of spaces alone counts as nothing written, both for submitting and for closing the
  // dialog.
  const isWritten = text.trim() !== '';
  const canSubmit = isWritten && !busy;
  // Runs on mount and whenever the flag flips, not at each keystroke. The report on mount also
  // resets a true value left from an earlier opening. The callback must return nothing, because
  // React would treat a returned function as the effect's cleanup.
  useEffect(() => onWritten(isWritten), [isWritten, onWritten]);
  return (
    <form
      className={dialog.form}
      onSubmit={(event) => {
        // Without this, the browser would submit the form itself and load a page.
        event.preventDefault();
        if (canSubmit) onSubmit(text.trim());
      }}
    >
      <div>
        <p className={styles.label}>{translator.__('ask_ai_correct_question')}</p>
        <p className={styles.question} dir="auto">
          {question}
        </p>
      </div>
      <div>
        <p className={styles.label}>{translator.__('ask_ai_correct_original')}</p>
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: needed to scroll a long answer with the keyboard */}
        <p className={styles.answer} dir="auto" tabIndex={0}>
          {originalAnswer}
        </p>
      </div>
      <Textarea
        data-autofocus
        rows={4}
        dir="auto"
        label={translator.__('ask_ai_correct_label')}
        placeholder={translator.__('ask_ai_correct_placeholder')}
        description={translator.__('ask_ai_correct_help')}
        inputWrapperOrder={['label', 'input', 'description']}
        disabled={busy}
        value={text}
        onChange={({ currentTarget }) => setText(currentTarget.value)}
      />
      <div className={dialog.buttons}>
        <Button variant="default" disabled={busy} onClick={onClose}>
          {translator.__('cancel_word')}
        </Button>
        <Button type="submit" disabled={!canSubmit && !busy} loading={busy}>
          {translator.__('ask_ai_correct_submit')}
        </Button>
      </div>
    </form>
  );
}

export function CorrectAnswerModal({ isOpen, ...form }: CorrectAnswerModalProps) {
  const [isWritten, setWritten] = useState(false);
  return (
    <FormDialog
      hasMuch={isWritten}
      opened={isOpen}
      centered
      size="lg"
      title={translator.__('ask_ai_correct_title')}
      withCloseButton={!form.busy}
      closeOnEscape={!form.busy}
      onClose={form.onClose}
    >
      <CorrectionForm {...form} onWritten={setWritten} />
    </FormDialog>
  );
}
