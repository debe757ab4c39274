import { log } from '../../foundation/log/log';
import type { AppThunk, RootState } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { meetingDeselected } from '../aiNotepadSlice';
import { isEmptyNoteKept } from '../keptEmptyNotes';
import { deleteMeetingAsync } from '../list/deleteMeetingAsync';
import { loadMeetingAsync } from '../list/loadMeetingAsync';
import { selectMeetingById, selectNoteEditor } from '../notepadSelectors';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { resolveServerMeetingId } from '../outbox/serverIds';
import { sameId } from '../records/sameId';
import { saveNote } from '../saving/saveNote';

const SHOWS_SOMETHING = /<(?:img|table|iframe|video|audio|svg|canvas|hr|object|embed)\b/i;
const INVISIBLE = /&nbsp;|&#160;|&#xa0;|\u200d|[\s\u200b\u200c\u2060\ufeff]/gi;

/** True when the HTML contains neither visible text nor other visible content, such as an image. */
export const isBlankNoteHtml = (html: string | null | undefined): boolean =>
  !html || (!SHOWS_SOMETHING.test(html) && html.replace(/<[^<>]*>/g, '').replace(INVISIBLE, '') === '');

interface DiscardOptions {
  /** True when the notepad closes while the note is open. */
  closing?: boolean;
}

function isDiscardable(state: RootState, meetingId: Id, { closing = false }: DiscardOptions): boolean {
  const note = selectMeetingById(state, meetingId);
  const isSelected = String(state.aiNotepad.selectedMeetingId) === String(meetingId);
  // The user may have closed the notepad and opened it again while this was waiting for the server.
  const isOpen = isSelected && (!closing || state.navigation.showNotepadPanel);
  if (!note || isOpen || isEmptyNoteKept(meetingId)) return false;
  const isPlain = note.has_ai_lifecycle === false && note.can_delete !== false && !note.deleted_at;
  if (!isPlain || note.title?.trim() || note.document || note.recording || note.has_recording === true) return false;
  // Keeps a note whose text hasn't been loaded, because it may not be empty.
  const text = selectNoteEditor(state, meetingId)?.draft ?? note.notes_html;
  return typeof text === 'string' && isBlankNoteHtml(text);
}

/** Deletes a note that the user has created and left empty. Returns true if it was deleted. */
export const discardIfEmpty =
  (given: Id, options: DiscardOptions = {}): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    try {
      if (!isDiscardable(getState(), resolveServerMeetingId(given), options)) return false;
      await dispatch(saveNote(given));
      const meetingId = resolveServerMeetingId(given);
      const { auth, navigation } = getState();
      // Somebody may have just written in the note on another device.
      if (navigation.isOnline !== false && !isLocalNoteId(meetingId))
        await dispatch(loadMeetingAsync(auth.sessionId, meetingId));
      const isEmpty = isBlankNoteHtml(selectMeetingById(getState(), meetingId)?.notes_html);
      if (!isEmpty || !isDiscardable(getState(), meetingId, options)) return false;
      // If the user returns to the notepad during the request, the note must not be open. What they typed in it would be
      // deleted too.
      if (sameId(getState().aiNotepad.selectedMeetingId, meetingId)) dispatch(meetingDeselected());
      await dispatch(deleteMeetingAsync(meetingId, { quiet: true }));
      log.info('[aiNotepad/discardIfEmpty]', `discarded an empty note (${meetingId})`);
      return true;
    } catch (failure) {
      log.warn('[aiNotepad/discardIfEmpty]', failure);
      return false;
    }
  };
