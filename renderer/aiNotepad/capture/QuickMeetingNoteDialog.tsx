/*
 * Takes a short text with an optional title and passes both to `onSubmit`. What the user types
 * goes to `unfinishedQuickNote`, while the phase and the reason come from the parent and decide
 * whether the fields are locked and which refusal appears. Every way of closing runs through the
 * dialog's `close`, which forgets the entry. Unlike the transcript form, this one sets no upper
 * length for the text.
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
import { SubmitButtons } from './SubmitButtons';
import { FORM, unfinishedQuickNote } from './unfinishedNotes';
import { useCloseAfterSubmit } from './useCloseAfterSubmit';

interface QuickMeetingNoteDialogProps {
  isOpen: boolean;
  phase: SubmitPhase;
  reason?: string;
  onSubmit: (text: string, title: string) => void;
  onClose: () => void;
}

/**
 * An early rejection has just one text here, whatever the reason. The reason matters only after a
 * failure, where a title that is too long gets its own message.
 */
function refusalText(phase: SubmitPhase, reason: string | undefined): string | null {
  if (phase === 'preflight_rejected') return translator.__('ai_notepad_quick_note_empty_error');
  if (phase !== 'failed') return null;
  if (reason === 'title') return translateFormat('ai_notepad_title_too_long', { max: maxMeetingTitleChars });
  return translator.__('ai_notepad_save_failed');
}

interface NoteFormProps extends Omit<QuickMeetingNoteDialogProps, 'isOpen'> {
  onFilled: (hasMuch: boolean) => void;
}

function NoteForm({ phase, reason, onSubmit, onClose, onFilled }: NoteFormProps) {
  const [begun, write] = useUnfinishedEntry(unfinishedQuickNote, FORM);
  // Each handler writes the whole entry, so it spreads these fields and replaces one. Otherwise,
  // changing the title would lose the text.
  const fields = begun ?? { title: '', text: '' };
  const { title, text } = fields;
  const isBusy = phase === 'submitting';
  const refusal = refusalText(phase, reason);
  // The title is trimmed, so one made only of spaces arrives as an empty string. The text keeps
  // its spaces and line breaks.
  const submit = () => onSubmit(text, title.trim());
  useCloseAfterSubmit(phase, onClose);
  // Serves two purposes: it enables submitting and tells the dialog that there is text to lose.
  // Spaces alone count for neither, and nor does a title.
  const hasMuch = text.trim() !== '';
  useEffect(() => onFilled(hasMuch), [hasMuch, onFilled]);
  return (
    <div className={dialog.form}>
      <NoteTitleInput
        placeholder={translator.__('ai_notepad_optional_placeholder')}
        readOnly={isBusy}
        value={title}
        onChange={({ currentTarget }) => write({ ...fields, title: currentTarget.value })}
      />
      <Textarea
        data-autofocus
        rows={6}
        label={translator.__('ai_notepad_quick_notes_label')}
        placeholder={translator.__('ai_notepad_quick_note_placeholder')}
        description={translator.__('ai_notepad_quick_note_hint')}
        inputWrapperOrder={['label', 'input', 'description']}
        readOnly={isBusy}
        value={text}
        onChange={({ currentTarget }) => write({ ...fields, text: currentTarget.value })}
      />
      <SubmitButtons
        phase={phase}
        reason={reason}
        refusal={refusal}
        onClose={onClose}
        isReady={hasMuch}
        onSubmit={submit}
      />
    </div>
  );
}

/** Dialog for typing a few lines about a meeting, from which the AI writes notes. */
export function QuickMeetingNoteDialog({ isOpen, ...form }: QuickMeetingNoteDialogProps) {
  const [hasMuch, setHasMuch] = useState(false);
  // Passed to both `FormDialog` and the form, so the entry is forgotten whichever of them closes
  // the dialog.
  const close = () => {
    unfinishedQuickNote.forget();
    form.onClose();
  };
  return (
    <FormDialog
      opened={isOpen}
      hasMuch={hasMuch}
      onClose={close}
      size="lg"
      title={translator.__('ai_notepad_quick_note_modal_title')}
    >
      <NoteForm {...form} onClose={close} onFilled={setHasMuch} />
    </FormDialog>
  );
}
