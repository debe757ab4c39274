/*
 * Reads the AI-written artifacts of a meeting and turns each answer into slice actions. Both
 * exported thunks run `readArtifacts` through `loads`, keyed by meeting id, so they take account
 * of each other's running requests for a meeting. The answer goes to `applyArtifactsAnswer`, which
 * decides whether it is only a status, a partial set or the full content. An answer or failure
 * that comes after the user has signed out is not dispatched.
 */
import { log } from '../../foundation/log/log';
import { nextRequestNumber, type RequestNumber } from '../../foundation/session/ChangeLog';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppDispatch, AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { artifactStatus, artifactsLoadStarted, artifactsPartial, artifactsReady } from '../aiNotepadSlice';
import type { NotepadArtifacts } from '../records/artifactRecords';
import { parseOutline } from '../records/parseOutline';
import { aiNotepadService } from '../service/aiNotepadService';
import type { Token } from '../service/notepadRequest';
import { sharedLoads } from '../sharedLoads';
import { summaryArtifactOf } from '../state/summaryArtifactOf';

export { summaryArtifactOf as summaryArtifact };

const loads = sharedLoads<void>();

export function applyArtifactsAnswer(
  dispatch: AppDispatch,
  meetingId: Id,
  response: NotepadArtifacts | null | undefined,
  asked: RequestNumber,
): void {
  const stuck = response?.stuck === undefined ? {} : { stuck: response.stuck };
  // A pending answer counts as partial as soon as it has `parts_ready`. An empty list is truthy
  // too, so `parts_ready: []` still takes the partial path.
  const isPartial = response?.status === 'pending' && Boolean(response.parts_ready);
  // An answer without content must not touch the content in the store, so only the status is sent.
  // An empty response is reported as 'pending'.
  if (!response || (response.status !== 'ready' && !isPartial)) {
    dispatch(artifactStatus({ meetingId, status: response?.status ?? 'pending', ...stuck }));
    return;
  }
  // Optional fields are left out rather than set to undefined, so the reducers can tell "not sent"
  // from a value. A null `meeting_type` is passed on, while null `sections` are dropped.
  const content = {
    meetingId,
    asked,
    summary: summaryArtifactOf(meetingId, response.summary),
    decisions: response.decisions,
    risks: response.risks,
    themes: response.themes,
    ...(response.sections && { sections: response.sections }),
    ...(response.meeting_type !== undefined && { meetingType: response.meeting_type }),
    ...(response.outline !== undefined && { outline: parseOutline(response.outline) }),
    ...stuck,
  };
  if (isPartial) dispatch(artifactsPartial({ ...content, partsReady: response.parts_ready ?? [] }));
  else dispatch(artifactsReady(content));
}

const readArtifacts =
  (token: Token, meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    dispatch(artifactsLoadStarted({ meetingId }));
    // Taken before the request is sent, so the number reflects when the data was asked for,
    // however late the answer arrives.
    const asked = nextRequestNumber();
    try {
      const response = await aiNotepadService.getArtifacts(token, meetingId);
      if (stillSignedIn()) applyArtifactsAnswer(dispatch, meetingId, response, asked);
    } catch (failure) {
      log.error('[aiNotepad/loadArtifacts]', failure);
      // `readFailed` marks a request that failed here, as opposed to a 'failed' status that the
      // server itself reported.
      if (stillSignedIn()) dispatch(artifactStatus({ meetingId, status: 'failed', readFailed: true }));
    }
  };

/** Loads the AI-written parts of a note. Never rejects. */
export const loadArtifactsAsync =
  (token: Token, meetingId: Id): AppThunk<Promise<void>> =>
  (dispatch) =>
    loads.join(String(meetingId), () => dispatch(readArtifacts(token, meetingId)));

/**
 * Like `loadArtifactsAsync`, but waits for a running request and then starts a new one, because the running one may
 * return outdated data.
 */
export const reloadArtifacts =
  (token: Token, meetingId: Id): AppThunk<Promise<void>> =>
  (dispatch) =>
    loads.anew(String(meetingId), () => dispatch(readArtifacts(token, meetingId)));
