/*
 * Connects the push channel of one meeting to the Redux store. Subscribing registers one handler
 * per kind of event. Most handlers dispatch a thunk that updates the store from the event and then
 * requests whatever the event doesn't carry. Artifact payloads are validated first, and an invalid
 * one is dropped before it can change anything. Two paths can end in a notification that the notes
 * are ready: an artifacts event with the status "ready", and a status change from "processing" to
 * "completed".
 */
import { z } from 'zod';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { trackAnalyticsEvent } from '../../foundation/trackAnalyticsEvent';
import { subscribeMeeting, unsubscribeMeeting } from '../../realtime/pusher/notepadChannels';
import { safeParseResponse } from '../../server/apiSchemas/schemaParts';
import type { Id } from '../../server/endpoints/pathParts';
import {
  meetingArtifactsReady,
  meetingChannelUnsubscribed,
  meetingStatusUpdated,
  processingProgressUpdated,
} from '../aiNotepadSlice';
import { analyticsMeetingId } from '../analyticsMeetingId';
import { reloadArtifacts } from '../artifacts/loadArtifacts';
import { readPartialArtifacts } from '../artifacts/readPartialArtifacts';
import { loadAudioOverviewAsync } from '../media/audioOverview';
import { markMeetingChannel } from '../meetingChannels';
import { selectMeetingById } from '../notepadSelectors';
import { ArtifactsPartialEvent, ArtifactsReadyEvent } from '../records/channelEvents';
import { checkUnfinished } from '../revisions/checkRevision';
import { sectionRevised } from '../revisions/sectionRevised';
import { notesReady } from './notesReady';
import { removeUnavailableNote } from './removeUnavailableNote';

const TAG = '[thunks.realtime/subscribeMeetingChannel]';

/** Parses the payload of a push event. Logs an error and returns undefined when the payload is invalid. */
function readEvent<Schema extends z.ZodType>(event: string, schema: Schema, payload: unknown) {
  const read = safeParseResponse(schema, payload);
  if (read.success) return read.data;
  log.error(`${TAG} ${event} parse error`, z.prettifyError(read.error));
  return undefined;
}

const countReadiness =
  (meetingId: Id): AppThunk =>
  (_dispatch, getState) => {
    const meeting = selectMeetingById(getState(), meetingId);
    // Without a meeting or a valid time, the difference is NaN, which is reported as 0 below. A
    // negative difference, possible when the server's clock is ahead of this one, also becomes 0.
    const latency = Date.now() - Date.parse(meeting?.updated_at ?? '');
    trackAnalyticsEvent(
      {
        event: 'artifacts_ready_latency',
        latency_ms: Math.max(0, latency || 0),
        meeting_duration_s: meeting?.duration_sec ?? 0,
      },
      { meeting_id: analyticsMeetingId(meetingId), meeting_status: meeting?.status },
    );
  };

const receiveArtifactsReady =
  (meetingId: Id, payload: unknown): AppThunk =>
  (dispatch, getState) => {
    const event = readEvent('artifacts:ready', ArtifactsReadyEvent, payload);
    if (!event) return;
    // Artifacts in the event are stored at once, so the store has them before the full reload
    // below has finished. The reload happens even if the event brings none.
    if (event.artifacts) dispatch(meetingArtifactsReady({ meetingId, artifacts: event.artifacts }));
    dispatch(countReadiness(meetingId));
    void dispatch(reloadArtifacts(getState().auth.sessionId, meetingId));
    // An event can arrive while some artifacts are still pending. It then only refreshes what is
    // shown, without a notification.
    if (event.artifacts_status === 'ready') void dispatch(notesReady(meetingId));
  };

const receivePartialArtifacts =
  (meetingId: Id, payload: unknown): AppThunk =>
  (dispatch) => {
    const event = readEvent('artifacts:partial', ArtifactsPartialEvent, payload);
    if (!event) return;
    const { processing_stage: processingStage, parts_ready: parts = [] } = event;
    // A partial event that names a stage also sets the status to "processing". Without a stage,
    // the status stays as it is and only the finished parts are read.
    if (processingStage) dispatch(meetingStatusUpdated({ meetingId, status: 'processing', processingStage }));
    void dispatch(readPartialArtifacts(meetingId, parts));
  };

interface StatusChange {
  status: string;
  failureReason?: string;
  processingStage?: string | null;
}

const receiveStatus =
  (meetingId: Id, change: StatusChange): AppThunk =>
  (dispatch, getState) => {
    // The old status must be read before the dispatch below overwrites it. Only the step from
    // "processing" to "completed" leads to a notification, so a repeated "completed" event finds
    // "completed" here and causes none.
    const before = selectMeetingById(getState(), meetingId)?.status;
    dispatch(meetingStatusUpdated({ meetingId, ...change }));
    if (before === 'processing' && change.status === 'completed') void dispatch(notesReady(meetingId));
  };

const receiveAudioOverview =
  (meetingId: Id): AppThunk =>
  (dispatch) => {
    void dispatch(loadAudioOverviewAsync(meetingId));
    trackAnalyticsEvent(
      { event: 'audio_overview_generated', duration_s: 0 },
      { meeting_id: analyticsMeetingId(meetingId) },
    );
  };

/** Subscribes to push events about an open meeting, for example that the AI has written its notes. */
export const subscribeMeetingChannelAsync =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    // Takes a function, not a finished thunk, so that nothing is created or dispatched for an
    // event that arrives after the session has ended.
    const hear = (receive: () => AppThunk) => {
      if (stillSignedIn()) dispatch(receive());
    };
    const channel = subscribeMeeting(meetingId, {
      onProgress: ({ percent }) => dispatch(processingProgressUpdated({ meetingId, percent })),
      onArtifactsReady: (payload) => hear(() => receiveArtifactsReady(meetingId, payload)),
      onArtifactsPartial: (payload) => hear(() => receivePartialArtifacts(meetingId, payload)),
      onStatusChange: (change) => hear(() => receiveStatus(meetingId, change)),
      onSectionRevised: (payload) => hear(() => sectionRevised(meetingId, payload) as AppThunk),
      onAudioOverviewReady: () => hear(() => receiveAudioOverview(meetingId)),
      onMeetingDeleted: (id) => dispatch(removeUnavailableNote(id)),
    });
    // The subscription can yield null. The meeting is then marked as having no live channel, but
    // the check below still runs.
    markMeetingChannel(meetingId, channel !== null);
    dispatch(checkUnfinished(meetingId));
    log.info(`${TAG} subscribed`);
  };

export const unsubscribeMeetingChannelAsync =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch) => {
    unsubscribeMeeting(meetingId);
    // The mark is removed together with the subscription, or the app would go on treating the
    // meeting as one that receives events. The dispatch below also resets the stored progress to
    // null.
    markMeetingChannel(meetingId, false);
    dispatch(meetingChannelUnsubscribed({ meetingId }));
    log.info('[thunks.realtime/unsubscribeMeetingChannel] unsubscribed');
  };
