/*
 * Creates a note on the server from dictated text, and opens dictation from a hotkey.
 * `submitVoiceNote` prepares a sign-in check and a note opener before the request and uses both
 * after it, so the result lands only in the session that asked for it. A failed request comes back
 * as a result with a reason, and doesn't reject the promise.
 */
import { log } from '../../foundation/log/log';
import { AppNav } from '../../foundation/session/AppNav';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { trackAnalyticsEvent } from '../../foundation/trackAnalyticsEvent';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import type { Id } from '../../server/endpoints/pathParts';
import { dictationOpened, meetingUpserted } from '../aiNotepadSlice';
import { analyticsMeetingId } from '../analyticsMeetingId';
import { loadNotebooksAsync } from '../notebooks/notebookThunks';
import { selectCaptureEnabled, selectFeatureEnabled, selectNotepadConfig } from '../notepadSelectors';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';
import { createNoteOpener } from './createNoteOpener';

type VoiceNoteResult = { ok: true; meetingId: Id } | { ok: false; reason: 'empty' | 'policy_disabled' | 'network' };

export const submitVoiceNote =
  (
    text: string,
    { title, durationSec, idempotencyKey }: { title?: string; durationSec?: number; idempotencyKey?: string } = {},
  ): AppThunk<Promise<VoiceNoteResult>> =>
  async (dispatch, getState) => {
    // Blank text ends here, before any request. Other text is sent as it is, untrimmed.
    if (!text.trim()) return { ok: false, reason: 'empty' };
    const stillSignedIn = whileSignedIn(getState);
    const show = dispatch(createNoteOpener());
    // Read once before the request, so the note's notebook and the reload below agree even if the
    // user picks another one meanwhile.
    const { notebookId } = getState().aiNotepad.dictation;
    // Older servers don't support voice notes, so the text becomes a normal note.
    const source = selectNotepadConfig(getState())?.capture_enabled === undefined ? 'quick_note' : 'voice_note';
    log.info('[thunks.capture/submitVoiceNote] submit started', text.length, durationSec ?? 0, source);
    try {
      // Missing details are left out of the request. A duration of 0 is still sent, because it is
      // compared with undefined, while an empty title or key is dropped.
      const meeting = await aiNotepadService.createMeeting(getState().auth.sessionId, {
        source,
        text,
        ...(title && { title }),
        ...(durationSec !== undefined && { durationSec }),
        ...(notebookId != null && { notebookId }),
        ...(idempotencyKey && { idempotencyKey }),
      });
      // Thrown inside the `try`, so a reply without an ID is logged and reported as 'network'.
      if (meeting?.id == null) throw new Error('create returned no meeting');
      if (stillSignedIn()) {
        dispatch(meetingUpserted(meeting));
        show(meeting);
        // Not awaited, so the caller gets its result without waiting for the notebooks.
        if (notebookId != null) void dispatch(loadNotebooksAsync());
      }
      trackAnalyticsEvent(
        { event: 'voice_note_recorded', duration_s: Math.round(durationSec ?? 0) },
        { meeting_id: analyticsMeetingId(meeting.id) },
      );
      return { ok: true, meetingId: meeting.id };
    } catch (failure) {
      log.error('[thunks.capture/submitVoiceNote]', failure);
      // Other API errors also count as 'network'.
      const isForbidden = failure instanceof AiNotepadApiError && failure.code === 'capture_disabled_by_policy';
      return { ok: false, reason: isForbidden ? 'policy_disabled' : 'network' };
    }
  };

export const dictationHotkey = (): AppThunk => (dispatch, getState) => {
  const flagOn = AppNav.Get().useAiNotepad;
  const featureEnabled = selectFeatureEnabled(getState());
  const captureAllowed = selectCaptureEnabled(getState());
  // All three must hold. The log entry shows which one didn't.
  if (!flagOn || !featureEnabled || !captureAllowed) {
    log.info('[thunks.capture/dictationHotkey] ignored', { flagOn, featureEnabled, captureAllowed });
    return;
  }
  dispatch(navigationSliceActions.toggleNotepadPanel(true));
  dispatch(dictationOpened({ autoStart: true }));
};
