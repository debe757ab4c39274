import type { AppThunk } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import { meetingUpserted } from '../aiNotepadSlice';
import { localNote } from '../capture/localNote';
import { newLocalNoteId } from '../notesCache/noteKeys';
import { newIdempotencyKey } from '../service/newIdempotencyKey';
import { type NewOutboxEntry, outbox } from './outbox';

/** Milliseconds for which a message shows where the app has saved the user's text. */
export const SAVED_TOAST_MS = 12_000;

interface Words {
  userId: string;
  html: string;
  /** `seq` of each outbox entry that contains this text. The new note replaces these entries. */
  seqs: readonly number[];
  /** Title of the original note. */
  title?: string | null;
  /** Translation key of the message that tells the user about the new note. */
  told: 'ai_notepad_text_kept_apart' | 'ai_notepad_text_refused';
}

/**
 * Moves text that can't be saved in its own note to a new note, and tells the user. Returns false when this device
 * can't store the new note.
 */
export const moveTextToNewNote =
  ({ userId, html, seqs, title, told }: Words): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    const from = title || translator.__('ai_notepad_untitled_note');
    const copy = translateFormat('ai_notepad_offline_copy_title', { title: from });
    const id = newLocalNoteId();
    const entry = () => ({
      userId,
      meetingId: id,
      idempotencyKey: newIdempotencyKey(),
      queuedAt: Date.now(),
      attempts: 0,
      lastAttemptAt: null,
    });
    const entries: NewOutboxEntry[] = [
      { ...entry(), kind: 'create_note', payload: { text: '', title: copy } },
      { ...entry(), kind: 'note_save', payload: { base: '', html, offline: false, sent: false, isApart: true } },
    ];
    if (!(await outbox.replace(seqs, entries))) return false;
    dispatch(meetingUpserted(localNote(id, { html, title: copy })));
    showToast(translateFormat(told, { title: from, copy }), 'warning', { autoClose: SAVED_TOAST_MS });
    return true;
  };
