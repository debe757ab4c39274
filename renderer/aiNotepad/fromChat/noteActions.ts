import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { ToastOptions } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { selectMeetingById, selectNoteEditor } from '../notepadSelectors';
import { openNoteInPanel } from '../opening/openNoteInPanel';

export { escapeHtmlText as escapeNoteHtml } from '../../foundation/messageText/editorHtml';

/**
 * Returns a note's text, to which the caller adds something. Null when the text hasn't been loaded, because saving the
 * addition alone would delete the text.
 */
export function noteHtmlForAppend(state: RootState, meetingId: Id): string | null {
  const draft = selectNoteEditor(state, meetingId)?.draft;
  return draft ?? selectMeetingById(state, meetingId)?.notes_html ?? null;
}

export const openNoteToastAction = (dispatch: AppDispatch, meetingId: Id): ToastOptions['action'] => ({
  label: 'notepad_open_note',
  onClick: () => void dispatch(openNoteInPanel(meetingId)),
});
