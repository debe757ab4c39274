/*
 * Turns push events about recordings into changes of the store, toasts and desktop notifications.
 * Each receiver takes an unknown payload, checks it against its schema and ignores it if it
 * doesn't match. Status events also feed `recordingFinalStatus`, which running uploads wait for,
 * and may reload a row of the library. A set of IDs keeps a transcript from being announced twice
 * in a session.
 */
import { z } from 'zod';
import { log } from '../../foundation/log/log';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import { decideSystemNotification } from '../../notifications/decideChatNotification';
import { focusMainWindow } from '../../notifications/focusRoomFromIpc';
import { notifyDesktop } from '../../notifications/notifyDesktop';
import {
  type RecordingStatusEvent,
  recordingEngagementEventSchema,
  recordingFirstViewEventSchema,
  recordingStatusEventSchema,
} from '../../server/apiSchemas/recorder';
import { safeParseResponse } from '../../server/apiSchemas/schemaParts';
import { activeRecorderUploads, recordingFinalStatus } from '../captureUploadRuns';
import { refreshRecordingRow } from '../cloud/refreshRecordingRow';
import { openRecordingInApp, recordingNoticeId } from '../openRecordingInApp';
import { cloudItemUpserted, engagementReceived } from '../recorderSlice';
import type { Recording } from '../service/recorderRecords';

/** Recordings whose transcript was already announced to the user. */
const transcriptReadyNoticed = new Set<number>();
atSessionEnd(() => transcriptReadyNoticed.clear());

/**
 * Builds a partial row from an event. Fields that the event doesn't mention are left out, so that
 * they can't replace known values by undefined. For example, ID 5 with status 'ready' and title
 * null gives just the ID and the status. Any kind other than 'screenshot' counts as a video.
 */
function changeOf(event: RecordingStatusEvent): Pick<Recording, 'id'> & Partial<Recording> {
  const { recording_id: id, status, kind, title, processing_stage, error_message, duration_seconds, web_url } = event;
  const told = { title: title ?? undefined, processing_stage, error_message, duration_seconds, web_url };
  return {
    id,
    status,
    ...(kind && { kind: kind === 'screenshot' ? kind : 'video' }),
    ...Object.fromEntries(Object.entries(told).filter(([, value]) => value !== undefined)),
  };
}

/**
 * True while this client uploads the recording. Events needn't reload it then, because the upload reloads it at the
 * end.
 */
const isUploadedHere = (id: number) =>
  [...activeRecorderUploads.values()].some(({ recordingId }) => recordingId === id);

export const receiveRecordingStatus =
  (payload: unknown): AppThunk =>
  (dispatch, getState) => {
    const checked = safeParseResponse(recordingStatusEventSchema, payload);
    if (!checked.success) {
      log.warn('[recorder/realtime] recording:status parse error', z.prettifyError(checked.error));
      return;
    }
    const { recording_id: id, status, has_transcript: hasTranscript } = checked.data;
    // Stored before the library is looked at, because an upload may wait for a recording that
    // isn't listed.
    if (status === 'ready' || status === 'failed') recordingFinalStatus.set(id, status);
    const { items, phase } = getState().recorder.cloud;
    const isListed = items.some((item) => item.id === id);
    if (isListed) dispatch(cloudItemUpserted(changeOf(checked.data)));
    // A recording that isn't listed may be new, or may have been deleted while the server was still processing it.
    // Loading the recording shows whether it still exists.
    const isUnknown = !isListed && phase !== 'idle';
    // A listed recording that becomes ready is loaded in full, because the fields taken from the
    // event include neither the media URL nor the thumbnail. While the library is idle, an
    // unlisted recording isn't loaded.
    if (isUnknown || (isListed && status === 'ready' && !isUploadedHere(id))) void dispatch(refreshRecordingRow(id));
    // A 'ready' event without a transcript doesn't mark the recording, so a later event that
    // reports the transcript is still announced.
    if (status !== 'ready' || !hasTranscript || transcriptReadyNoticed.has(id)) return;
    // Marked before the toast, so a repeated event stops at the check above.
    transcriptReadyNoticed.add(id);
    showToast('recorder_transcript_ready', 'success');
  };

export const receiveFirstView =
  (payload: unknown): AppThunk =>
  (dispatch, getState) => {
    const checked = safeParseResponse(recordingFirstViewEventSchema, payload);
    if (!checked.success) {
      log.warn('[recorder/realtime] recording:first_view parse error', z.prettifyError(checked.error));
      return;
    }
    const { recording_id: recordingId, watcher, title } = checked.data;
    const { reason, showToaster, playSound } = decideSystemNotification(getState());
    // Logged before the return, so the log also gives the reason when no notification appears.
    log.debug('[recorder/realtime] first view', { recordingId, reason });
    if (!showToaster) return;
    // An empty name is replaced too, not only null. A null watcher and the title 'A' give "Someone
    // watched A".
    const who = watcher || translator.__('recorder_someone');
    dispatch(
      notifyDesktop({
        title: translateFormat('recorder_first_view_watched', { who, title: title || translator.__('recorder_view') }),
        body: translator.__('recorder_first_view_body'),
        peerId: recordingNoticeId(recordingId),
        playSound,
        enableReply: false,
        markAsRead: false,
        // Runs only when the user clicks. It uses the recording ID of this event, even if others
        // have arrived since.
        onClick() {
          focusMainWindow('recorder:first-view');
          dispatch(openRecordingInApp(recordingId));
        },
      }),
    );
  };

export const receiveEngagement =
  (payload: unknown): AppThunk =>
  (dispatch) => {
    const checked = safeParseResponse(recordingEngagementEventSchema, payload);
    if (!checked.success) return;
    // Missing counts become 0. A missing completion rate becomes null instead, so it can be told
    // from a real rate of 0.
    const { recording_id: recordingId, plays = 0, unique_viewers: uniqueViewers = 0 } = checked.data;
    const { completion_rate: completionRate = null, comments_count: commentsCount = 0 } = checked.data;
    dispatch(engagementReceived({ recordingId, engagement: { plays, uniqueViewers, completionRate, commentsCount } }));
  };
