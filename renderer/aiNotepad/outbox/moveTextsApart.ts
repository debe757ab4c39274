import type { AppThunk } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import { meetingUpserted } from '../aiNotepadSlice';
import { localNote } from '../capture/localNote';
import { newLocalNoteId } from '../notesCache/noteKeys';
import { newIdempotencyKey } from '../service/newIdempotencyKey';
import { type NewOutboxEntry, outbox } from './outbox';

/** For what a person should know of their own words. */
export const TOLD_MS = 12_000;

interface Words {
  userId: string;
  html: string;
  /** The entries that held them, which the new note replaces. */
  seqs: readonly number[];
  /** The title of the note in which they were written. */
  title?: string | null;
  /** Says where the words are now. */
  told: 'ai_notepad_text_kept_apart' | 'ai_notepad_text_refused';
}

/**
 * Makes a note of its own of words that can't stand in theirs, and says so. The new note takes the place of the old entries
 * in one step, so nothing that ends the page can lose or double it. False when this device can't keep it.
 */
export const moveTextsApart =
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
    showToast(translateFormat(told, { title: from, copy }), 'warning', { autoClose: TOLD_MS });
    return true;
  };
