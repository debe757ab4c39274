import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { broadcastNoteEvent } from '../noteEvents';
import type { KeptText } from '../saving/KeptText';
import { settleNoteTexts } from '../saving/settleNoteTexts';
import { showServerText } from '../saving/showServerText';
import type { Token } from '../service/notepadRequest';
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
    const submitted = last.payload.html;
    const settled = await settleNoteTexts(token, meetingId, texts);
    if (settled.kind === 'apart') {
      if (!stillSignedIn()) return;
      const { title, notes_html: text } = settled.server;
      const words = { userId: last.userId, html: submitted, seqs, title, told: 'ai_notepad_text_kept_apart' } as const;
      if (await dispatch(moveTextsApart(meetingId, words)))
        dispatch(showServerText(meetingId, { text: text ?? '', submitted, isJoined: true }));
      return;
    }
    const sent = new Map(entries.map(({ seq, payload }) => [seq, payload.html]));
    await outbox.update(seqs, ({ seq, payload }) => {
      const text = payload as KeptText;
      // The last words may only just have been written down.
      if (sent.get(Number(seq)) !== text.html) return {};
      return settled.kind === 'there' ? null : { payload: { ...text, sent: true }, lastAttemptAt: Date.now() };
    });
    if (!stillSignedIn()) return;
    dispatch(showServerText(meetingId, { ...settled, submitted }));
    if (settled.kind === 'sent') broadcastNoteEvent('note-changed', meetingId);
  };
