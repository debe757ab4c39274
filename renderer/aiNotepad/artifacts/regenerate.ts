/*
 * Asks the server to write a meeting's notes again: all of them, a single artifact, or all of them
 * in the form of another template. Each thunk sends its request, updates the meeting in the store
 * once the server has accepted it, and then starts `loadArtifactsAsync` to fetch the result. The
 * check for sign-out is created before the first await, so a late answer doesn't change the store
 * for the next user. The thunks handle request failures themselves: with a toast, a failure action
 * or a returned result.
 */
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { trackAnalyticsEvent } from '../../foundation/trackAnalyticsEvent';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import {
  artifactRegenerationFailed,
  artifactRegenerationStarted,
  artifactStatusesCleared,
  meetingArtifactsReady,
  meetingPushed,
  meetingStatusUpdated,
} from '../aiNotepadSlice';
import { analyticsMeetingId } from '../analyticsMeetingId';
import type { RegenerateTarget } from '../records/transferRecords';
import { prepareOutlineForAi } from '../saving/saveOutline';
import { AiNotepadApiError, apiErrorMessage } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';
import type { ReshapeTemplate } from '../service/operations/captures';
import { sendOnce } from '../service/sendOnce';
import { sharedLoads } from '../sharedLoads';
import type { ArtifactOutputType } from '../state/contentState';
import { loadArtifactsAsync } from './loadArtifacts';
import { loadNoteTemplates } from './loadNoteTemplates';

/**
 * The server's names for the artifact types. Only `key_insights` differs, which is sent as
 * 'insights'. The Record type makes the compiler demand an entry for each new artifact type.
 */
const targets: Record<ArtifactOutputType, RegenerateTarget> = {
  summary: 'summary',
  key_insights: 'insights',
  action_items: 'action_items',
};

/**
 * Running requests of `regenerateAll`, keyed by meeting id. The other two thunks don't use it.
 */
const regenerations = sharedLoads<void>();

const track = (type: string, meetingId: Id, status?: string) =>
  trackAnalyticsEvent(
    { event: 'artifact_regenerated', artifact_type: type },
    { meeting_id: analyticsMeetingId(meetingId), meeting_status: status },
  );

const regenerate =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const { sessionId } = getState().auth;
    dispatch(artifactStatusesCleared({ meetingId }));
    try {
      // Has to finish before the request, because the AI is about to work with the outline. If it
      // rejects, the request isn't sent and the user sees the error toast.
      await dispatch(prepareOutlineForAi(meetingId));
      const response = await aiNotepadService.regenerate(sessionId, meetingId, 'all');
      if (!stillSignedIn()) return;
      // An answer without a meeting still means that the request was accepted, so the meeting is
      // shown as processing.
      const status = response?.meeting?.status ?? 'processing';
      dispatch(meetingStatusUpdated({ meetingId, status }));
      track('all', meetingId, status);
      // Not awaited, so `regenerateAll` accepts a new call as soon as the server has responded,
      // not when the artifacts have loaded. Ignoring the promise is fine because
      // `loadArtifactsAsync` never rejects.
      void dispatch(loadArtifactsAsync(sessionId, meetingId));
    } catch (failure) {
      log.error('[thunks.artifacts/regenerateAll]', failure);
      // An empty error message falls back to the key of a general text.
      if (stillSignedIn()) showToast(apiErrorMessage(failure) || 'ai_notepad_retry_failed', 'error');
    }
  };

/** Lets the AI write all notes again. Ignores further calls until the server has responded. */
export const regenerateAll =
  (meetingId: Id): AppThunk<Promise<void>> =>
  (dispatch) =>
    regenerations.join(String(meetingId), () => dispatch(regenerate(meetingId)));

/**
 * Regenerates one artifact. It doesn't prepare the outline first and isn't joined with running
 * calls, so each call sends its own request.
 */
export const regenerateArtifactAsync =
  (meetingId: Id, artifactType: ArtifactOutputType): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const { sessionId } = getState().auth;
    dispatch(artifactRegenerationStarted({ meetingId, artifactType }));
    try {
      await aiNotepadService.regenerate(sessionId, meetingId, targets[artifactType]);
      if (!stillSignedIn()) return;
      track(artifactType, meetingId);
      dispatch(meetingArtifactsReady({ meetingId, artifacts: [{ type: artifactType, status: 'ok' }] }));
      void dispatch(loadArtifactsAsync(sessionId, meetingId));
    } catch (failure) {
      log.error('[thunks.artifacts/regenerateArtifact]', failure);
      // Clears the way for a retry of this artifact alone. The reason is 'network' for each kind
      // of failure, and the actual error is only logged.
      if (stillSignedIn()) dispatch(artifactRegenerationFailed({ meetingId, artifactType, reason: 'network' }));
    }
  };

/**
 * The outcome of a reshape is returned instead of thrown, so the caller has to check `ok` and show
 * the message itself.
 */
type ReshapeResult = { ok: true; templateName: string | null } | { ok: false; code: string; message: string };

/** Asks the AI to rewrite a meeting's notes with another template. */
export const reshapeMeetingAsync =
  (meetingId: Id, templateId: ReshapeTemplate): AppThunk<Promise<ReshapeResult>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const { sessionId } = getState().auth;
    try {
      await dispatch(prepareOutlineForAi(meetingId));
      // The list names the operation, the meeting and the template, so choosing another template
      // for the same meeting counts as a different request.
      const response = await sendOnce(['reshape', String(meetingId), templateId], (idempotencyKey) =>
        aiNotepadService.reshapeMeeting(sessionId, meetingId, templateId, { idempotencyKey }),
      );
      const template = response?.note_template ?? null;
      if (stillSignedIn()) {
        const status = response?.meeting?.status ?? 'processing';
        dispatch(meetingStatusUpdated({ meetingId, status }));
        // Carries just the id and the template. If the answer has a meeting but no template,
        // `note_template` is null.
        const meeting = response?.meeting && { id: response.meeting.id, note_template: template };
        if (meeting) dispatch(meetingPushed({ meeting, created: false }));
        track('all', meetingId, status);
        void dispatch(loadArtifactsAsync(sessionId, meetingId));
      }
      // Also returned when the user has signed out meanwhile, because the server did accept the
      // request. Only the store updates are skipped then.
      return { ok: true, templateName: template?.name ?? null };
    } catch (failure) {
      log.error('[thunks.artifacts/reshapeMeeting]', failure);
      const code = failure instanceof AiNotepadApiError ? failure.code : 'network';
      // The template list in the store is evidently outdated if it offered a template the server
      // doesn't know. `force` is needed because the list may be less than five minutes old and
      // would otherwise be kept.
      if (code === 'template_not_found' && stillSignedIn()) void dispatch(loadNoteTemplates({ force: true }));
      return { ok: false, code, message: apiErrorMessage(failure) };
    }
  };
