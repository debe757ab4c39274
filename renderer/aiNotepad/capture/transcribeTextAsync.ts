/*
 * Checks a pasted text, creates a note from it on the server, and then opens that note. The paste
 * actions record each step in the store: a rejected text never reaches the server, while a started
 * one ends as completed or failed. If the user signs out during the request, the result is
 * dropped.
 */
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { trackAnalyticsEvent } from '../../foundation/trackAnalyticsEvent';
import type { Id } from '../../server/endpoints/pathParts';
import { meetingUpserted, pasteCompleted, pasteFailed, pasteRejected, pasteStarted } from '../aiNotepadSlice';
import { loadNotebooksAsync } from '../notebooks/notebookThunks';
import { aiNotepadService } from '../service/aiNotepadService';
import { sendOnce } from '../service/sendOnce';
import { createNoteOpener } from './createNoteOpener';
import { maxNoteTextChars } from './noteFileTypes';
import { createFailureReason } from './typedNotes';

/**
 * Upper limits are exclusive: 1999 characters give '500-2k', and 2000 give '2k-10k'. Exactly
 * 10,000 already counts as '>10k'.
 */
function lengthBucket(length: number): string {
  if (length < 500) return '<500';
  if (length < 2000) return '500-2k';
  return length < 10_000 ? '2k-10k' : '>10k';
}

/** Creates a note from a pasted transcript. */
export const transcribeTextAsync =
  (
    text: string,
    title?: string,
    note?: string,
    { occurredAt, notebookId }: { occurredAt?: string; notebookId?: Id | null } = {},
  ): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (!text.trim() || text.length > maxNoteTextChars) {
      // A text of spaces only is reported as 'empty', even if it is also too long.
      dispatch(pasteRejected({ reason: text.trim() ? 'too_long' : 'empty' }));
      return;
    }
    // Must be taken before the first await, so that it refers to the session in which the user
    // pasted the text.
    const stillSignedIn = whileSignedIn(getState);
    const show = dispatch(createNoteOpener());
    dispatch(pasteStarted());
    log.info('[thunks.capture/transcribeText] submit started', text.length);
    trackAnalyticsEvent({ event: 'text_pasted', char_count_bucket: lengthBucket(text.length) });
    try {
      const pasted = {
        source: 'paste',
        text,
        ...(title && { title }),
        ...(note && { note }),
        ...(occurredAt && { occurredAt }),
        ...(notebookId != null && { notebookId }),
      };
      const meeting = await sendOnce(['paste', pasted], (idempotencyKey) =>
        aiNotepadService.createMeeting(getState().auth.sessionId, { ...pasted, idempotencyKey }),
      );
      // An answer without an ID counts as a failure, because the note could be neither stored nor
      // opened.
      if (meeting?.id == null) throw new Error('create returned no meeting');
      if (!stillSignedIn()) return;
      dispatch(meetingUpserted(meeting));
      show(meeting);
      dispatch(pasteCompleted());
      if (notebookId != null) await dispatch(loadNotebooksAsync());
    } catch (failure) {
      log.error('[thunks.capture/transcribeText]', failure);
      if (stillSignedIn()) dispatch(pasteFailed({ reason: createFailureReason(failure) }));
    }
  };
