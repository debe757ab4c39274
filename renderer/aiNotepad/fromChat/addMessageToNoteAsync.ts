/*
 * Appends a chat message to a note, loading the note's text first if the device doesn't have it.
 * The text is read, extended and handed to the save together with the version it was based on. The
 * user may sign out during either wait, so the session is checked after both, and no toast appears
 * once it has ended.
 */
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { showToast, TOAST_MS } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { loadMeetingAsync } from '../list/loadMeetingAsync';
import { selectCanEditMeeting, selectMeetingById } from '../notepadSelectors';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { resolveServerMeetingId } from '../outbox/serverIds';
import { appendToNoteAsync } from '../saving/appendToNoteAsync';
import { type MessageNoteSource, messageToNoteContent } from './messageToNoteContent';
import { noteHtmlForAppend, openNoteToastAction } from './noteActions';

/**
 * Serves both to recognise a note without text and to separate the message from what is above it.
 */
const EMPTY_LINE = '<p><br></p>';

/** Adds a chat message to the end of a note. Returns true on success. */
export const addMessageToNoteAsync =
  (given: Id, source: MessageNoteSource): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const meetingId = resolveServerMeetingId(given);
    const { sessionId } = getState().auth;
    // Only an explicit `false` counts as offline. A local ID is unknown to the server, so there is
    // nothing to load.
    const isReadable = getState().navigation.isOnline !== false && !isLocalNoteId(meetingId);
    if (noteHtmlForAppend(getState(), meetingId) === null && isReadable)
      await dispatch(loadMeetingAsync(sessionId, meetingId));
    if (!stillSignedIn()) return false;
    // Read again, since the load may have filled it in. Null still means that the text is unknown,
    // and appending to it could overwrite the note. An empty string is a known, empty note.
    const base = noteHtmlForAppend(getState(), meetingId);
    if (base === null) {
      showToast('notepad_add_needs_connection', 'error');
      return false;
    }
    const { html } = messageToNoteContent(source);
    const note = base.trim();
    const isEmpty = note === '' || note === EMPTY_LINE;
    // `<p>A</p>` and `<p>Hi</p>` become `<p>A</p><p><br></p><p>Hi</p>`. An empty note gets the
    // message alone, without a blank line on top.
    const text = isEmpty ? html : `${note}${EMPTY_LINE}${html}`;
    if (!(await dispatch(appendToNoteAsync(meetingId, base, text)))) {
      log.error('[aiNotepad/addMessage]', 'the note was not saved');
      if (stillSignedIn()) showToast('notepad_save_failed', 'error');
      return false;
    }
    // If the server has rejected the change, the message was saved as a separate note, and a toast has already said so.
    if (!stillSignedIn() || !selectCanEditMeeting(getState(), meetingId)) return true;
    // The ID is resolved once more because a local note may have received its server ID during the
    // save.
    const title = selectMeetingById(getState(), resolveServerMeetingId(meetingId))?.title?.trim();
    showToast(
      title ? translateFormat('notepad_added_to_note', { title }) : 'notepad_added_to_untitled_note',
      'success',
      {
        autoClose: TOAST_MS,
        action: openNoteToastAction(dispatch, meetingId),
      },
    );
    return true;
  };
