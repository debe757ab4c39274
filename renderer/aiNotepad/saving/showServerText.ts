import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { meetingPushed, noteSaveSucceeded } from '../aiNotepadSlice';
import { selectMeetingById } from '../notepadSelectors';
import { noteExcerptFromHtml, titleAfter } from '../noteText/noteTitles';
import { clearTextBeingSent, mergeIntoDraft, textBeingSent } from './startSavingNoteDrafts';

interface ServerText {
  text: string;
  /** The user's text, before changes by others were merged into it. */
  submitted: string;
  markdown?: string | null;
  savedAt?: string;
  /** True when the text also contains changes by others, or from the user's other windows. */
  isJoined: boolean;
}

/** Updates the list of notes and the note's editor when the server has received the user's text. */
export const showServerText =
  (meetingId: Id, { text, submitted, markdown, savedAt, isJoined }: ServerText): AppThunk =>
  (dispatch, getState) => {
    const editor = getState().aiNotepad.noteEditorByMeeting[String(meetingId)];
    if (!editor || editor.draft === null) {
      clearTextBeingSent(meetingId, submitted);
      const title = titleAfter(selectMeetingById(getState(), meetingId) ?? undefined, text);
      const excerpt = noteExcerptFromHtml(text, title);
      const meeting = { id: meetingId, notes_html: text, excerpt, ...(title && { title }) };
      dispatch(meetingPushed({ meeting, created: false }));
      return;
    }
    // Replacing the editor's text would lose the position of the cursor and the undo history, so this is done only if
    // necessary.
    const handedOver = textBeingSent(meetingId);
    const isOwn = handedOver === submitted;
    // If newer text is already being sent, the editor stays unchanged until the response to that arrives. It will
    // contain this text too.
    if (handedOver !== undefined && !isOwn) return;
    if ((isJoined || !isOwn) && text !== editor.lastSaved) dispatch(mergeIntoDraft(meetingId, text));
    clearTextBeingSent(meetingId, submitted);
    const { draft } = getState().aiNotepad.noteEditorByMeeting[String(meetingId)] ?? editor;
    dispatch(
      noteSaveSucceeded({
        meetingId,
        notes: text,
        ...(markdown != null && { notesMarkdown: markdown }),
        submitted: draft === text ? text : submitted,
        savedAt: savedAt ?? editor.savedAt,
      }),
    );
  };
