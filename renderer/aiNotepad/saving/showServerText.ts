import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { meetingPushed, noteSaveSucceeded } from '../aiNotepadSlice';
import { selectMeetingById } from '../notepadSelectors';
import { noteExcerptFromHtml } from '../noteText/noteTitles';
import { forgetHandedOver, layIntoDraft, textHandedOver } from './keepDrafts';

interface ServerText {
  /** What the server has of the note now. */
  text: string;
  /** What the person had written of it. */
  submitted: string;
  markdown?: string | null;
  savedAt?: string;
  /** The text holds somebody else's words too. */
  isJoined: boolean;
}

/** Shows in the list and in the note's editor what has become of the person's words. */
export const showServerText =
  (meetingId: Id, { text, submitted, markdown, savedAt, isJoined }: ServerText): AppThunk =>
  (dispatch, getState) => {
    const editor = getState().aiNotepad.noteEditorByMeeting[String(meetingId)];
    if (!editor || editor.draft === null) {
      forgetHandedOver(meetingId, submitted);
      const excerpt = noteExcerptFromHtml(text, selectMeetingById(getState(), meetingId)?.title);
      dispatch(meetingPushed({ meeting: { id: meetingId, notes_html: text, excerpt }, created: false }));
      return;
    }
    // An editor that is left alone keeps its cursor and what can be undone.
    const handedOver = textHandedOver(meetingId);
    const isOwn = handedOver === submitted;
    // Later words are on their way too, and the answer to them will hold all.
    if (handedOver !== undefined && !isOwn) return;
    if ((isJoined || !isOwn) && text !== editor.lastSaved) dispatch(layIntoDraft(meetingId, text));
    forgetHandedOver(meetingId, submitted);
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
