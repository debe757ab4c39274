/*
 * Shows the save status of a note as an icon with a short text, both looked up by status in one
 * table.
 */
import { Check, TriangleAlert } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import type { NoteEditorState } from '../state/editingState';
import styles from './NoteEditor.module.css';

/**
 * A status without an entry, such as `idle`, shows nothing.
 */
const faces = {
  saving: { mark: <Spinner size={14} />, key: 'ai_notepad_note_saving' },
  saved: { mark: <Icon icon={Check} size={14} />, key: 'ai_notepad_note_saved' },
  failed: { mark: <Icon icon={TriangleAlert} size={14} />, key: 'ai_notepad_note_save_failed' },
};

/** Shows whether the note is saved. Screen readers announce only failures. */
export function NoteSaveIndicator({ status }: Pick<NoteEditorState, 'status'>) {
  const face = status in faces ? faces[status as keyof typeof faces] : null;
  // The element stays on the page even when it is empty. With `failed`, `aria-live` becomes
  // `polite`, so the message waits until the screen reader has finished speaking.
  return (
    <span
      className={styles.mark}
      data-status={status}
      title={face ? translator.__(face.key) : undefined}
      role="status"
      aria-live={status === 'failed' ? 'polite' : 'off'}
    >
      {face?.mark}
      {face && <span>{translator.__(face.key)}</span>}
    </span>
  );
}
