import type { AppThunk } from '../../foundation/store/store';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { drain } from '../outbox/drain';
import { outbox } from '../outbox/outbox';
import type { NotepadMeeting } from '../records/meetingRecords';
import { holdsChange } from './holdsChange';

/**
 * Sends text of this user again if the server's version of the note lacks it, because somebody with an older version has
 * overwritten it. Returns true in this case.
 */
export const restoreOverwrittenText =
  ({ id, notes_html: text, updated_at: savedAt }: NotepadMeeting): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const userId = currentNotesUserId(getState());
    const html = text ?? '';
    const entries = userId ? await outbox.read(userId) : [];
    const sent = entries.flatMap((entry) =>
      entry.kind === 'note_save' && String(entry.meetingId) === String(id) && entry.payload.sent ? entry : [],
    );
    const texts = sent.map(({ payload }) => payload);
    const lost = sent.filter(({ payload }, at) => holdsChange(payload, html, texts.slice(at + 1), savedAt) === false);
    // Checks these texts at once. The outbox would otherwise wait some seconds, while others go on changing the note. A
    // response that is older than the save doesn't show whether somebody has overwritten the text.
    const isOutdated = (sentAt = '') => Date.parse(savedAt ?? '') < Date.parse(sentAt);
    const seqs = lost.flatMap(({ seq, payload }) => (isOutdated(payload.savedAt) ? [] : seq));
    if (seqs.length > 0) {
      await outbox.update(seqs, () => ({ lastAttemptAt: 0 }));
      void dispatch(drain());
    }
    return lost.length > 0;
  };
