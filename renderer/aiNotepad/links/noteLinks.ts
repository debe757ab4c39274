/*
 * Copies links to notes and opens the notes to which links lead. Opening uses a note that is in
 * the store, or else reads it from the server, stores it and then selects it in the panel. The
 * read takes time, so a snapshot of the user's place and a counter of links decide whether the
 * note may still be shown when it arrives.
 */
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { copyWithToast } from '../../foundation/utils/copyWithToast';
import { showToast } from '../../foundation/utils/showToast';
import { navigationSliceActions, shownPanelOf } from '../../navigation/navigationSlice';
import type { Id } from '../../server/endpoints/pathParts';
import { isMissingOrForbidden } from '../../server/isMissingOrForbidden';
import { meetingPushed, meetingSelected } from '../aiNotepadSlice';
import { keepEmptyNote } from '../keptEmptyNotes';
import { showNotesList } from '../list/showNotesList';
import { selectMeetingById } from '../notepadSelectors';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';

export const copyNoteLink =
  (meetingId: Id): AppThunk<Promise<boolean>> =>
  async () => {
    // Once the link is shared, someone else may fill the note. Without this, an empty note would
    // be deleted when the user leaves it.
    keepEmptyNote(meetingId);
    const link = isLocalNoteId(meetingId) ? undefined : aiNotepadService.notepadMeetingLink(meetingId);
    if (!link) {
      showToast('ai_notepad_link_copy_failed', 'error');
      return false;
    }
    return copyWithToast(link, 'ai_notepad_link_copied');
  };

const showLinkedNote =
  (meetingId: Id): AppThunk =>
  (dispatch) => {
    dispatch(navigationSliceActions.toggleNotepadPanel(true));
    dispatch(showNotesList());
    dispatch(meetingSelected({ meetingId, outsideList: true }));
  };

/**
 * A note that doesn't exist and one that isn't shared with the user lead to the same message.
 */
const isClosedToPerson = (failure: unknown) =>
  isMissingOrForbidden(failure) || (failure instanceof AiNotepadApiError && failure.code === 'meeting_not_found');

/**
 * Identifies the open note, panel and chat. If the user switches to another one while a linked note is loading, the
 * linked note isn't opened.
 */
const placeOf = ({ aiNotepad, navigation }: RootState) =>
  JSON.stringify([aiNotepad.selectedMeetingId, shownPanelOf(navigation), navigation.selectedChatId]);

/**
 * Number of the link opened last. If links 1 and 2 are clicked quickly in the same place, the
 * place alone can't tell them apart, but only link 2 still equals this number when the notes
 * arrive.
 */
let lastLink = 0;

/**
 * Opens the note to which a link leads. False when the note couldn't be loaded, so that the caller can open the link in
 * the browser.
 */
export const openNoteLink =
  (meetingId: Id): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    // Lets through IDs made of digits only, so "5a" or "local-1" returns false before anything is
    // counted or loaded.
    if (!/^\d+$/.test(String(meetingId))) return false;
    const link = ++lastLink;
    if (selectMeetingById(getState(), meetingId)) {
      dispatch(showLinkedNote(meetingId));
      return true;
    }
    const stillSignedIn = whileSignedIn(getState);
    const place = placeOf(getState());
    const isWanted = () => stillSignedIn() && link === lastLink && place === placeOf(getState());
    try {
      const meeting = await aiNotepadService.getMeeting(getState().auth.sessionId, meetingId);
      // The note is stored even if the user has moved on, so that the next click on the link needs
      // no request. After the session has ended, it is dropped.
      if (meeting && stillSignedIn()) dispatch(meetingPushed({ meeting, created: false }));
      if (!isWanted()) return true;
      if (meeting) dispatch(showLinkedNote(meeting.id));
      else showToast('ai_notepad_link_unavailable', 'error');
      return true;
    } catch (failure) {
      if (isClosedToPerson(failure)) {
        if (isWanted()) showToast('ai_notepad_link_unavailable', 'error');
        return true;
      }
      log.warn('[aiNotepad/noteLink] note not read', failure);
      return false;
    }
  };
