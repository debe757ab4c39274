import { isWithin } from '../../../common/isWithin';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { meetingPushed } from '../aiNotepadSlice';
import { reloadArtifacts } from '../artifacts/loadArtifacts';
import { broadcastNoteEvent } from '../noteEvents';
import { selectMeetingArtifacts, selectMeetingById } from '../notepadSelectors';
import { notesCache } from '../notesCache/notesCache';
import { mergeAndSendNote, unsentText } from '../saving/mergeAndSendNote';
import { showServerText } from '../saving/showServerText';
import { textBeingSent } from '../saving/startSavingNoteDrafts';
import type { UnconfirmedText } from '../saving/UnconfirmedText';
import type { Token } from '../service/notepadRequest';
import { moveTextToNewNote } from './moveTextToNewNote';
import { outbox } from './outbox';
import { recheckDelay, recordSaveDuration } from './recheckDelay';
import { thisWindow } from './windows';

export interface TextToSend {
  userId: string;
  payload: UnconfirmedText;
  /** ID of the stored text in the outbox. Undefined when this device couldn't store the text. */
  seq?: number;
  /** ID of the window in which the text was typed. */
  madeIn?: string;
}

/** Sends the text of a note. Rejects when the server can't be reached or refuses the text. */
export const sendNoteTexts =
  (token: Token, meetingId: Id, entries: readonly TextToSend[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const last = entries.at(-1);
    if (!last) return;
    const stillSignedIn = whileSignedIn(getState);
    const seqs = entries.flatMap(({ seq }) => seq ?? []);
    const texts = entries.map(({ payload }) => payload);
    const sentTexts = new Map(entries.map(({ seq, payload }) => [seq, payload]));
    /**
     * Updates the stored texts, except for those that the user has changed since they were sent. `sentText` is the object
     * in `texts` that belongs to the stored `text`.
     */
    const updateTexts = (change: (text: UnconfirmedText, sentAt: number, sentText: UnconfirmedText) => object | null) =>
      outbox.update(seqs, ({ seq, payload, lastAttemptAt }) => {
        const text = payload as UnconfirmedText;
        const sentText = sentTexts.get(Number(seq));
        return sentText?.html === text.html ? change(text, Number(lastAttemptAt), sentText) : {};
      });
    const begunAt = performance.now();
    const overwritten = new Set<UnconfirmedText>();
    const settled = await mergeAndSendNote(token, meetingId, texts, (missing) => {
      for (const text of missing) if (text.sent) overwritten.add(text);
      // Text that the server no longer has counts as unsent again. Otherwise, it would be lost if the server rejects
      // this request.
      for (const text of missing) text.sent = false;
      return updateTexts((text) => ({ payload: { ...text, isTried: true } }));
    });
    recordSaveDuration(performance.now() - begunAt);
    // Finds the latest text of this window's editor. The other texts may come from closed windows. Older texts of this
    // window don't count: after the user has undone a change, one of them is the same as the text that is sent next.
    const own = entries.findLast(({ madeIn }) => madeIn === thisWindow)?.payload.html;
    const submitted = own !== undefined && own === textBeingSent(meetingId) ? own : last.payload.html;
    if (settled.kind === 'apart') {
      if (!stillSignedIn()) return;
      const { title, notes_html: text } = settled.server;
      const words = {
        userId: last.userId,
        html: unsentText(texts) ?? '',
        // Texts that were sent stay on this device until a later check has found them in the note.
        seqs: entries.filter(({ payload }) => !payload.sent).flatMap(({ seq }) => seq ?? []),
        title,
        told: 'ai_notepad_text_kept_apart',
      } as const;
      if (await dispatch(moveTextToNewNote(words)))
        dispatch(showServerText(meetingId, { text: text ?? '', submitted, isJoined: true }));
      return;
    }
    /**
     * True when an earlier text stays on this device. The later texts then stay too. Otherwise, if the user has cut a line
     * and pasted it again, only the cut would be left, and the app would delete the pasted line.
     */
    let isEarlierLeft = false;
    // Keeps the sent text on this device until a later check finds it on the server, because somebody with an older
    // version may still overwrite it.
    await updateTexts((text, sentAt, sentText) => {
      if (settled.kind === 'there' && text.sent) return null;
      // If the user writes on without a break, earlier text is deleted from this device as soon as the server has had it
      // for some seconds. Otherwise, the app would restore lines that a colleague deletes later.
      const isConfirmed = text.sent && !overwritten.has(sentText);
      isEarlierLeft ||= !isConfirmed || isWithin(recheckDelay(), sentAt);
      if (isConfirmed) return isEarlierLeft ? {} : null;
      const restored = (text.restored ?? 0) + Number(overwritten.has(sentText));
      const known = settled.kind === 'sent' && { ...settled.changes.get(sentText), savedAt: settled.savedAt };
      return { payload: { ...text, ...known, sent: true, restored }, lastAttemptAt: Date.now() };
    });
    if (!stillSignedIn()) return;
    const isJoined = settled.isJoined || submitted !== last.payload.html;
    dispatch(showServerText(meetingId, { ...settled, submitted, isJoined }));
    // Stores the new text for offline use. Otherwise, the next offline edit would start from an older text.
    const meeting = selectMeetingById(getState(), meetingId);
    if (meeting) void notesCache.cacheNotes(last.userId, [{ ...meeting, notes_html: settled.text }]);
    if (settled.kind === 'sent') {
      broadcastNoteEvent('note-changed', meetingId);
      // If the last edited notes come first, the server's list now begins with this note. Before, it may have been on a
      // page that the app hasn't loaded.
      const { sort = 'edited' } = getState().aiNotepad.meetings.scope ?? {};
      if (meeting && sort === 'edited') dispatch(meetingPushed({ meeting: { id: meeting.id }, created: true }));
    }
    // Reloads the outline, because users see it instead of the note's text, and the server has added the text to it.
    if (selectMeetingArtifacts(getState(), meetingId)?.outline) void dispatch(reloadArtifacts(token, meetingId));
  };
