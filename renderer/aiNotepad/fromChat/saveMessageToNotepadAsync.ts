import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast, TOAST_MS } from '../../foundation/utils/showToast';
import { createTypedNote } from '../capture/typedNotes';
import { noteHtmlFromText } from '../noteText/convertNoteText';
import { appendToNoteAsync } from '../saving/appendToNoteAsync';
import { sharedLoads } from '../sharedLoads';
import { type MessageNoteSource, messageToNoteContent } from './messageToNoteContent';
import { openNoteToastAction } from './noteActions';

const saves = sharedLoads<boolean>();

const save =
  (source: MessageNoteSource): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const { title, text, html } = messageToNoteContent(source);
    const result = await dispatch(createTypedNote(text, { title }));
    if (!stillSignedIn()) return result.ok;
    if (!result.ok) {
      showToast('notepad_save_failed', 'error');
      return false;
    }
    log.info('[aiNotepad/saveMessage] saved to Notepad', { queued: result.queued });
    const { id, notes_html: made } = result.meeting;
    showToast('notepad_saved_to_notepad', 'success', {
      autoClose: TOAST_MS,
      action: openNoteToastAction(dispatch, id),
    });
    // The new note contains only plain text so far. This adds the formatting.
    await dispatch(appendToNoteAsync(id, made || noteHtmlFromText(text), html));
    return true;
  };

/**
 * Creates a note from a chat message. Returns true on success. Saves the message only once if the user chooses "Save to
 * Notepad" again because the server is slow.
 */
export const saveMessageToNotepadAsync =
  (source: MessageNoteSource): AppThunk<Promise<boolean>> =>
  (dispatch) =>
    saves.join(JSON.stringify(source), () => dispatch(save(source)));
