import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { aiChatCleared, aiChatScopeSet, askAiPanelToggled } from '../aiNotepadSlice';
import { cancelNotepadChatStream } from '../notepadChatStream';
import { selectMeetingById } from '../notepadSelectors';
import type { AiChatScope } from '../state/detailState';
import { aiChatScopeFor, aiChatScopeRelation, canAskAiAboutMeeting } from './aiChatScope';

/**
 * Changes whether the chat searches a note, a notebook or all notes. For a notebook or all notes, a new conversation
 * starts.
 */
export const setAiChatScope =
  (scope: AiChatScope): AppThunk =>
  (dispatch, getState) => {
    if (getState().aiNotepad.aiChat.status === 'streaming') dispatch(cancelNotepadChatStream());
    dispatch(aiChatScopeSet(scope));
    if (scope.mode !== 'meeting') dispatch(aiChatCleared());
  };

/** DOM ID of the text field for the question. */
export const QUESTION_ID = 'noteQuestion';

/** Opens the AI chat about a note. Continues the conversation if it already covers the note. */
export const askAiAboutMeeting =
  (meetingId: Id): AppThunk<boolean> =>
  (dispatch, getState) => {
    const note = selectMeetingById(getState(), meetingId);
    if (!canAskAiAboutMeeting(note)) return false;
    const { aiChat, aiChatScope } = getState().aiNotepad;
    const relation = aiChatScopeRelation(aiChatScope, note);
    const isTalking = aiChat.messages.length > 0 || aiChat.status === 'streaming';
    if (isTalking ? relation === null : relation !== 'note') dispatch(setAiChatScope(aiChatScopeFor('note', note)));
    dispatch(askAiPanelToggled(true));
    // If the chat is already open, its text field doesn't take the keyboard focus by itself.
    document.getElementById(QUESTION_ID)?.focus();
    return true;
  };
