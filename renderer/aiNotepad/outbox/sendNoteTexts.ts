import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { reloadArtifacts } from '../artifacts/loadArtifacts';
import { broadcastNoteEvent } from '../noteEvents';
import { selectMeetingArtifacts, selectMeetingById } from '../notepadSelectors';
import { notesCache } from '../notesCache/notesCache';
import type { KeptText } from '../saving/KeptText';
import { textHandedOver } from '../saving/keepDrafts';
import { settleNoteTexts, unsentText } from '../saving/settleNoteTexts';
import { showServerText } from '../saving/showServerText';
import type { Token } from '../service/notepadRequest';
import { noteExchange } from './lookAgain';
import { moveTextsApart } from './moveTextsApart';
import { outbox } from './outbox';

export interface TextToSend {
  userId: string;
  payload: KeptText;
  /** Missing when the device could not keep it. */
  seq?: number;
}

/** Brings what was typed in one note to the server. It rejects when the server can't be reached or refuses. */
export const sendNoteTexts =
  (token: Token, meetingId: Id, entries: readonly TextToSend[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const last = entries.at(-1);
    if (!last) return;
    const stillSignedIn = whileSignedIn(getState);
    const seqs = entries.flatMap(({ seq }) => seq ?? []);
    const texts = entries.map(({ payload }) => payload);
    const sent = new Map(entries.map(({ seq, payload }) => [seq, payload.html]));
    /** The last words may only just have been written down: those are not meant. */
    const updateTexts = (change: (text: KeptText) => object | null) =>
      outbox.update(seqs, ({ seq, payload }) => {
        const text = payload as KeptText;
        return sent.get(Number(seq)) === text.html ? change(text) : {};
      });
    const begunAt = performance.now();
    const settled = await settleNoteTexts(token, meetingId, texts, (missing) => {
      // What the note had, and has lost, is nowhere when the server refuses it now.
      for (const text of missing) text.sent = false;
      return updateTexts((text) => ({ payload: { ...text, isTried: true } }));
    });
    noteExchange(performance.now() - begunAt);
    // Words of a window that has ended may have gone along: the editor here knows its own text.
    const own = texts.findLast(({ html }) => html === textHandedOver(meetingId));
    const submitted = own?.html ?? last.payload.html;
    if (settled.kind === 'apart') {
      if (!stillSignedIn()) return;
      const { title, notes_html: text } = settled.server;
      const words = {
        userId: last.userId,
        html: unsentText(texts) ?? '',
        // Entries that were sent stay until they are seen to stand in the note.
        seqs: entries.filter(({ payload }) => !payload.sent).flatMap(({ seq }) => seq ?? []),
        title,
        told: 'ai_notepad_text_kept_apart',
      } as const;
      if (await dispatch(moveTextsApart(words)))
        dispatch(showServerText(meetingId, { text: text ?? '', submitted, isJoined: true }));
      return;
    }
    // A text that was only just found there may yet be written over, by somebody who had read the note before.
    await updateTexts((text) =>
      settled.kind === 'there' && text.sent ? null : { payload: { ...text, sent: true }, lastAttemptAt: Date.now() },
    );
    if (!stillSignedIn()) return;
    const isJoined = settled.isJoined || submitted !== last.payload.html;
    dispatch(showServerText(meetingId, { ...settled, submitted, isJoined }));
    // The next offline edit must begin from this text, and not from the one that was last read.
    const meeting = selectMeetingById(getState(), meetingId);
    if (meeting) void notesCache.cacheNotes(last.userId, [{ ...meeting, notes_html: settled.text }]);
    if (settled.kind === 'sent') broadcastNoteEvent('note-changed', meetingId);
    // Of a meeting that has been written up people see the outline, which has taken the words in.
    if (selectMeetingArtifacts(getState(), meetingId)?.outline) void dispatch(reloadArtifacts(token, meetingId));
  };
