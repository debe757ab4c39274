/*
 * Checks the connection, finds the note's ID on the server and uploads the file under it. A note
 * that so far has only a local ID first waits for the outbox to drain. Each wait is followed by a
 * check of the session, and after a sign-out the result is undefined without any message.
 */
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { keepEmptyNote } from '../keptEmptyNotes';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { whenDrained } from '../outbox/drain';
import { resolveServerMeetingId } from '../outbox/serverIds';
import { AiNotepadApiError, apiErrorMessage } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';

/**
 * Uploads an image for a note and returns its address. Undefined when it failed and the user has seen an error message.
 */
export const uploadEditorImage =
  (given: Id, file: File): AppThunk<Promise<string | undefined>> =>
  async (_dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const { auth, navigation } = getState();
    const refuse = (reason: string) => void showToast(reason, 'error');
    if (navigation.isOnline === false) return refuse('ai_notepad_image_needs_connection') as undefined;
    keepEmptyNote(given);
    // A new note is probably just being created on the server.
    if (isLocalNoteId(given)) await whenDrained();
    if (!stillSignedIn()) return undefined;
    // The ID may have changed from a local to a server one during the wait. If it is still local,
    // there is no note on the server to attach the image to.
    const meetingId = resolveServerMeetingId(given);
    if (isLocalNoteId(meetingId)) return refuse('ai_notepad_image_needs_sync') as undefined;
    // Repeated because the first call may have used the local ID.
    keepEmptyNote(meetingId);
    try {
      const address = await aiNotepadService.uploadNoteImage(auth.sessionId, meetingId, file, file.name);
      if (!stillSignedIn()) return undefined;
      if (!address) refuse('ai_notepad_image_add_failed');
      return address;
    } catch (failure) {
      // Other errors, such as a programming error, have neither field, so both are logged as null.
      const { status = null, code = null } = failure instanceof AiNotepadApiError ? failure : {};
      log.error('[NoteEditor/uploadImage]', { status, code, message: (failure as Error)?.message });
      if (stillSignedIn()) refuse(apiErrorMessage(failure) || 'ai_notepad_image_add_failed');
      return undefined;
    }
  };
