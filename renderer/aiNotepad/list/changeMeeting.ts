import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { meetingPushed, meetingRenamed } from '../aiNotepadSlice';
import { broadcastNoteEvent } from '../noteEvents';
import { selectMeetingById } from '../notepadSelectors';
import { cacheDetail } from '../notesCache/cacheThunks';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { maxMeetingTitleChars } from '../noteText/noteTitles';
import { resolveServerMeetingId } from '../outbox/serverIds';
import { saveNoteNow } from '../saving/saveNote';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';

/** Pins or unpins a note. The change is shown at once, and undone if the request fails. Rejects on failure. */
export const setMeetingPinnedAsync =
  (meetingId: Id, pinned: boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const show = (isPinned: boolean) =>
      dispatch(meetingPushed({ meeting: { id: meetingId, pinned: isPinned }, created: false }));
    show(pinned);
    try {
      const response = await aiNotepadService.setMeetingPinned(getState().auth.sessionId, meetingId, pinned);
      if (!stillSignedIn()) return;
      const time = response?.pinned_at === undefined ? {} : { pinned_at: response.pinned_at };
      const meeting = { id: meetingId, pinned: response?.pinned ?? pinned, ...time };
      dispatch(meetingPushed({ meeting, created: false }));
      broadcastNoteEvent('note-changed', meetingId);
      // Saves the pin on this device. After a restart, an old note would otherwise be missing at the top of the list,
      // because the server may list it on a later page.
      const changed = selectMeetingById(getState(), meetingId);
      if (changed) void dispatch(cacheDetail(changed, { touch: false }));
    } catch (failure) {
      log.error('[aiNotepad/setMeetingPinned]', failure);
      if (stillSignedIn()) {
        show(!pinned);
        showToast(pinned ? 'ai_notepad_pin_failed' : 'ai_notepad_unpin_failed', 'error');
      }
      throw failure;
    }
  };

function renameFailureText(failure: unknown): string {
  const { code, status, fieldErrors } = failure instanceof AiNotepadApiError ? failure : new AiNotepadApiError('', '');
  const isAboutTitle = fieldErrors?.[0]?.field === 'title';
  if (code === 'forbidden' || status === 403) return 'ai_notepad_rename_forbidden';
  if (code === 'title_blank' || (code === 'blank' && isAboutTitle)) return 'ai_notepad_rename_blank';
  if (code === 'title_too_long' || (code === 'too_long' && isAboutTitle))
    return translateFormat('ai_notepad_title_too_long', { max: maxMeetingTitleChars });
  return 'ai_notepad_rename_failed';
}

/** Shows the new title at once. Returns true when the server has accepted it. */
export const renameMeetingAsync =
  (meetingId: Id, typed: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const title = typed.trim();
    const meeting = selectMeetingById(getState(), meetingId);
    if (!meeting || !title || isLocalNoteId(meetingId) || title === meeting.title?.trim()) return false;
    const stillSignedIn = whileSignedIn(getState);
    dispatch(meetingRenamed({ meetingId, title }));
    try {
      const renamed = await aiNotepadService.renameMeeting(getState().auth.sessionId, meetingId, title);
      if (!renamed) throw new AiNotepadApiError('unknown_error', 'renameMeeting: no meeting');
      if (!stillSignedIn()) return true;
      dispatch(meetingPushed({ meeting: { ...renamed, id: meeting.id }, created: false }));
      if (renamed.title?.trim()) dispatch(meetingRenamed({ meetingId, title: renamed.title }));
      broadcastNoteEvent('note-changed', meetingId);
      return true;
    } catch (failure) {
      log.error('[aiNotepad/renameMeeting]', failure);
      if (!stillSignedIn()) return false;
      // Restores the old title, unless somebody has changed it meanwhile.
      if (selectMeetingById(getState(), meetingId)?.title === title)
        dispatch(meetingRenamed({ meetingId, title: meeting.title ?? null }));
      showToast(renameFailureText(failure), 'error');
      return false;
    }
  };

/** Lets the AI process a plain note like a meeting. Rejects on failure. */
export const convertToMeetingNoteAsync =
  (meetingId: Id, mode = 'notes', transcriptText?: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      // Saves first, so that the AI also gets the text that was typed last.
      await dispatch(saveNoteNow(meetingId));
      if (!stillSignedIn()) return;
      const id = resolveServerMeetingId(meetingId);
      const meeting = await aiNotepadService.convertToMeetingNote(getState().auth.sessionId, id, {
        mode,
        ...(transcriptText && { transcriptText }),
      });
      if (!stillSignedIn()) return;
      if (meeting) dispatch(meetingPushed({ meeting, created: false }));
      showToast('ai_notepad_converting_to_meeting_note', 'success');
    } catch (failure) {
      log.error('[aiNotepad/convertToMeetingNote]', failure);
      if (stillSignedIn()) showToast('ai_notepad_convert_failed', 'error');
      throw failure;
    }
  };
