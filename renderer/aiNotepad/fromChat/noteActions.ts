import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { ToastOptions } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { selectMeetingById, selectNoteEditor } from '../notepadSelectors';
import { openNoteInPanel } from '../opening/openNoteInPanel';

export { escapeHtmlText as escapeNoteHtml } from '../../foundation/messageText/editorHtml';

/**
 * The text that something can be added to. Null: the note's text isn't here, and must be read first, since what is saved
 * replaces the whole of it.
 */
export function noteHtmlForAppend(state: RootState, meetingId: Id): string | null {
  const draft = selectNoteEditor(state, meetingId)?.draft;
  return draft ?? selectMeetingById(state, meetingId)?.notes_html ?? null;
}

/** Lets a toast open the note that it tells of. */
export const openNoteToastAction = (dispatch: AppDispatch, meetingId: Id): ToastOptions['action'] => ({
  label: 'notepad_open_note',
  onClick: () => void dispatch(openNoteInPanel(meetingId)),
});
