/*
 * Brings the user from a citation in an AI answer to the quoted text. It finds the note, selects
 * it if another one is shown, and then requests the transcript tab and the text to focus on.
 */
import type { AppThunk } from '../../foundation/store/store';
import { detailTabChanged, meetingSelected, transcriptFocusRequested } from '../aiNotepadSlice';
import { loadMeetingAsync } from '../list/loadMeetingAsync';
import { selectAiChatMeetingId } from '../selectors/contentSelectors';
import { selectMeetingById } from '../selectors/meetingSelectors';
import type { AiChatCitation } from '../state/detailState';

/** Opens the transcript at the text that the AI has quoted, even if the text is from another note. */
export const openCitationInTranscript =
  ({ meetingId, segmentId, text }: AiChatCitation): AppThunk =>
  (dispatch, getState) => {
    const { shownMeetingId } = getState().aiNotepad;
    // A citation without its own note belongs to the note that the chat searches, or else to the
    // shown note.
    const target = meetingId ?? selectAiChatMeetingId(getState()) ?? shownMeetingId;
    if (target === null) return;
    // Compared as strings, so 5 and "5" are the same note and it isn't selected again.
    if (String(target) !== String(shownMeetingId)) {
      dispatch(meetingSelected({ meetingId: target, outsideList: true }));
      const { sessionId } = getState().auth;
      // Not awaited, so the tab and focus requests below go out before the note has loaded.
      if (sessionId && !selectMeetingById(getState(), target)) void dispatch(loadMeetingAsync(sessionId, target));
    }
    dispatch(detailTabChanged({ tab: 'transcript' }));
    dispatch(transcriptFocusRequested({ meetingId: target, text, ...(segmentId && { segmentId }) }));
  };
