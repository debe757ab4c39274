import type { AppThunk } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { meetingIdReconciled, meetingPushed, sectionEditOpened, sectionSaveFailed } from '../aiNotepadSlice';
import { selectMeetingById, selectNoteEditor } from '../notepadSelectors';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { noteHtmlFromText } from '../noteText/convertNoteText';
import { flattenOutlineBlocks } from '../outline/outlineTools';
import type { OutlineBlock } from '../records/artifactRecords';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { SectionName } from '../records/sectionRecords';
import { applySectionSaveResult } from '../revisions/applySectionSaveResult';
import { unsentText } from '../saving/mergeAndSendNote';
import {
  clearTextBeingSent,
  mergeIntoDraft,
  moveDraftToServerId,
  textBeingSent,
} from '../saving/startSavingNoteDrafts';
import { memoryOf } from '../state/outlineEdit';
import { sectionEditKey } from '../state/sectionKeys';
import { moveTextToNewNote, SAVED_TOAST_MS } from './moveTextToNewNote';
import { type OutboxEntry, outbox } from './outbox';
import { syncOutbox } from './outboxMirror';
import type { Replayed } from './replayEntry';
import { rememberServerId } from './serverIds';

/**
 * `ask` asks whether to delete a note that others have changed since the user deleted it offline. `deleteMeetingAsync.ts`
 * sets this function, because it can't be imported here without an import cycle.
 */
export const overtakenDeletion = {
  ask:
    (_note: NotepadMeeting): AppThunk =>
    () => {},
};

/** Removes a change that the server has accepted, and shows the result. Returns the server ID of a new note. */
export const settle =
  (entry: OutboxEntry, { meeting, section, spared }: Replayed): AppThunk<Promise<Id | undefined>> =>
  async (dispatch, getState) => {
    const { seq, userId, meetingId } = entry;
    /** False when the user who made the change has signed out meanwhile. */
    const isHere = () => currentNotesUserId(getState()) === userId;
    if (entry.kind === 'create_note' && meeting) {
      rememberServerId(meetingId, meeting.id);
      await outbox.rekey(userId, meetingId, meeting.id, seq);
      moveDraftToServerId(meetingId, meeting.id);
      if (isHere()) dispatch(meetingIdReconciled({ localId: String(meetingId), serverId: meeting.id, meeting }));
      return meeting.id;
    }
    // Somebody else has changed the note, so the app must ask whether to delete it anyway. The user has signed out, so
    // the question waits until the next sign-in.
    if (spared && !isHere()) return undefined;
    await outbox.remove([seq]);
    if (!isHere()) return undefined;
    if (spared) {
      await dispatch(syncOutbox());
      dispatch(overtakenDeletion.ask(spared));
    }
    if (entry.kind === 'section_save' && section) {
      const name = entry.payload.section as SectionName;
      const draft = getState().aiNotepad.sectionEditByKey[sectionEditKey(meetingId, name)]?.draft;
      applySectionSaveResult(dispatch, meetingId, name, section);
      // Saving closes the section's editor. If the user has continued to type, the editor opens again with the newer
      // text.
      const isNewer = draft != null && JSON.stringify(draft) !== JSON.stringify(entry.payload.content);
      if (isNewer) dispatch(sectionEditOpened({ meetingId, section: name, draft }));
    }
    return undefined;
  };

const textsOf = (blocks: readonly OutlineBlock[]) => flattenOutlineBlocks(blocks).map(({ text }) => text.trim());

/**
 * Saves text that the server has rejected, usually as a separate note. Returns false if the text must stay on this
 * device. The note's later changes then have to wait too.
 */
export const saveRejectedText =
  (changes: readonly OutboxEntry[], { isKept = false } = {}): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const last = changes.at(-1);
    if (!last) return true;
    const { meetingId, userId } = last;
    const seqs = changes.map(({ seq }) => seq);
    const title =
      selectMeetingById(getState(), meetingId)?.title || last.title || translator.__('ai_notepad_untitled_note');
    // Sent text stays on this device until a check has found it on the server.
    const unsent = changes.filter((change) => change.kind !== 'note_save' || !change.payload.sent);
    const toNoteOfItsOwn = (html: string) =>
      dispatch(
        moveTextToNewNote({ userId, html, seqs: unsent.map(({ seq }) => seq), title, told: 'ai_notepad_text_refused' }),
      );
    if (last.kind === 'note_save' && !isKept && !last.payload.isApart) {
      const editor = selectNoteEditor(getState(), meetingId);
      const html = unsentText(changes.flatMap((change) => (change.kind === 'note_save' ? change.payload : [])));
      if (!html) return outbox.remove(seqs);
      if (!(await toNoteOfItsOwn(html))) return false;
      // Makes the note read-only, because the server would probably reject further text too.
      dispatch(meetingPushed({ meeting: { id: meetingId, can_edit: false }, created: false }));
      const handedOver = textBeingSent(meetingId);
      // Shows the last saved text in the editor again, but not while newer text is being sent.
      if (handedOver !== undefined && handedOver !== last.payload.html) return true;
      dispatch(mergeIntoDraft(meetingId, editor?.lastSaved ?? ''));
      clearTextBeingSent(meetingId, last.payload.html);
      return true;
    }
    if (last.kind === 'outline_save' && !isKept) {
      const known = textsOf(memoryOf(last.payload).confirmed);
      const words = textsOf(last.payload.blocks).filter((text) => text && !known.includes(text));
      return words.length ? toNoteOfItsOwn(noteHtmlFromText(words.join('\n'))) : outbox.remove(seqs);
    }
    if (last.kind === 'section_save') {
      const section = last.payload.section as SectionName;
      // Puts the text back into the section's editor, where the user can save or discard it.
      dispatch(sectionEditOpened({ meetingId, section, draft: last.payload.content }));
      dispatch(sectionSaveFailed({ meetingId, section, error: 'save_failed' }));
      return outbox.remove(seqs);
    }
    if (last.kind === 'create_note' || last.kind === 'note_save' || last.kind === 'outline_save') {
      showToast(translateFormat('ai_notepad_text_kept_here', { title }), 'warning', { autoClose: SAVED_TOAST_MS });
      return false;
    }
    return outbox.remove(seqs);
  };
