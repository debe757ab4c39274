/*
 * Takes a pasted transcript with an optional title and note, and passes them to `onSubmit`. The
 * three texts are kept in `unfinishedTranscript` instead of local state, and closing the dialog
 * forgets them. The parent supplies the phase and the reason, which lock the fields during a
 * submission, select the refusal text and drive `useCloseAfterSubmit`. The form reports upwards
 * whether it holds text, because the surrounding `FormDialog` needs to know.
 */
import { Textarea } from '@mantine/core';
import { useEffect, useState } from 'react';
import { useUnfinishedEntry } from '../../composer/unsent/useUnfinishedEntry';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { FormDialog } from '../../foundation/dialogs/FormDialog';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { maxMeetingTitleChars } from '../noteText/noteTitles';
import type { SubmitPhase } from '../state/captureState';
import { NoteTitleInput } from './NoteTitleInput';
import { maxNoteTextChars } from './noteFileTypes';
import { SubmitButtons } from './SubmitButtons';
import styles from './TextNoteDialog.module.css';
import { FORM, unfinishedTranscript } from './unfinishedNotes';
import { useCloseAfterSubmit } from './useCloseAfterSubmit';

interface PasteTranscriptDialogProps {
  isOpen: boolean;
  phase: SubmitPhase;
  reason?: string;
  onSubmit: (transcript: string, title: string, note: string) => void;
  onClose: () => void;
}

/** Number of characters from which the counter shows a warning. */
const NEARLY_FULL = 90_000;

/**
 * Groups digits for the app's language: in English, 90000 becomes "90,000".
 */
const grouped = (count: number) => count.toLocaleString(translator.language);

/**
 * The check for an empty transcript must come first, because the next one treats every other early
 * rejection as a text that is too long.
 */
function refusalText(phase: SubmitPhase, reason: string | undefined): string | null {
  if (phase === 'preflight_rejected' && reason === 'empty') return translator.__('ai_notepad_paste_empty_error');
  if (phase === 'preflight_rejected')
    return translateFormat('ai_notepad_paste_too_long', { max: grouped(maxNoteTextChars) });
  if (phase !== 'failed') return null;
  if (reason === 'title') return translateFormat('ai_notepad_title_too_long', { max: maxMeetingTitleChars });
  return translator.__('ai_notepad_transcription_failed');
}

interface PasteFormProps extends Omit<PasteTranscriptDialogProps, 'isOpen'> {
  /**
   * Must keep its identity between renders, or the effect that calls it would run each time. The
   * dialog passes a state setter, which does.
   */
  onFilled: (hasMuch: boolean) => void;
}

function PasteForm({ phase, reason, onSubmit, onClose, onFilled }: PasteFormProps) {
  const [begun, write] = useUnfinishedEntry(unfinishedTranscript, FORM);
  // Stands in until something has been written. Handlers spread it, so the first keystroke stores
  // an entry with all three fields.
  const fields = begun ?? { title: '', transcript: '', note: '' };
  const { title, transcript, note } = fields;
  const isBusy = phase === 'submitting';
  // The transcript is required, so a note alone can't be saved. A transcript of exactly the
  // maximum length still can. The buttons receive `canSave || isBusy`, so they don't count as
  // unready during a submission.
  const canSave = transcript.trim() !== '' && transcript.length <= maxNoteTextChars && !isBusy;
  const refusal = refusalText(phase, reason);
  // Only the title and the note are trimmed. The transcript is sent as typed, which matches the
  // length that the counter shows.
  const submit = () => onSubmit(transcript, title.trim(), note.trim());
  useCloseAfterSubmit(phase, onClose);
  // Joining the two texts checks both at once. A title alone doesn't count as much to lose.
  const hasMuch = (transcript + note).trim() !== '';
  useEffect(() => onFilled(hasMuch), [hasMuch, onFilled]);
  return (
    <div className={dialog.form}>
      <NoteTitleInput
        placeholder={translator.__('ai_notepad_optional_placeholder')}
        readOnly={isBusy}
        value={title}
        onChange={({ currentTarget }) => write({ ...fields, title: currentTarget.value })}
      />
      <div>
        <Textarea
          data-autofocus
          rows={10}
          label={translator.__('ai_notepad_transcript_label')}
          placeholder={translator.__('ai_notepad_paste_placeholder')}
          readOnly={isBusy}
          value={transcript}
          onChange={({ currentTarget }) => write({ ...fields, transcript: currentTarget.value })}
        />
        <p className={styles.under} data-warning={transcript.length > NEARLY_FULL || undefined}>
          {translateFormat('ai_notepad_char_counter', {
            count: grouped(transcript.length),
            max: grouped(maxNoteTextChars),
          })}
        </p>
      </div>
      <Textarea
        rows={4}
        label={translator.__('ai_notepad_note_label')}
        placeholder={translator.__('ai_notepad_quick_note_placeholder')}
        description={translator.__('ai_notepad_quick_note_hint')}
        inputWrapperOrder={['label', 'input', 'description']}
        readOnly={isBusy}
        value={note}
        onChange={({ currentTarget }) => write({ ...fields, note: currentTarget.value })}
      />
      <SubmitButtons
        phase={phase}
        reason={reason}
        refusal={refusal}
        onClose={onClose}
        isReady={canSave || isBusy}
        onSubmit={submit}
      />
    </div>
  );
}

export function PasteTranscriptDialog({ isOpen, ...form }: PasteTranscriptDialogProps) {
  const [hasMuch, setHasMuch] = useState(false);
  // Forgets the entry before closing, so the next opening starts with empty fields. The form uses
  // this function as well, so a close after a submission clears the entry in the same way.
  const close = () => {
    unfinishedTranscript.forget();
    form.onClose();
  };
  return (
    <FormDialog
      opened={isOpen}
      hasMuch={hasMuch}
      onClose={close}
      size="lg"
      title={translator.__('ai_notepad_paste_transcript_modal_title')}
    >
      <PasteForm {...form} onClose={close} onFilled={setHasMuch} />
    </FormDialog>
  );
}
