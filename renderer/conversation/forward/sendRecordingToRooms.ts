import { createUuid } from '../../composer/createUuid';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { sleep } from '../../foundation/utils/timing';
import { preparedUploads } from '../../recorder/captureUploadRuns';
import { deletePendingJob, savePendingJob } from '../../recorder/pendingJobs';
import { sessionTokenOf, uploadedRecordingIdOf } from '../../recorder/recorderChecks';
import { recorderErrorMessage } from '../../recorder/recorderLabels';
import { selectRecorderUploadBySavedPath } from '../../recorder/recorderSelectors';
import { ensureCompanyVisibleAsync, ensureSharedWithAsync } from '../../recorder/recordingActions';
import { recorderService } from '../../recorder/service/recorderService';
import { uploadVideo } from '../../recorder/upload/uploadVideo';
import { nothingSent, postOnce, type SendResult, sendToRooms } from './sendToRooms';

const LOOK_EVERY_MS = 500;
const LONGEST_WAIT_MS = 900_000;

export interface RecordingSendOptions {
  note?: string;
  link?: 'company' | 'anyone';
  parentMessageId?: number;
  inThread?: boolean;
  /** ID under which `savePendingJob` has saved this task, so that the app can finish it after a restart. */
  pendingJobId?: string;
}

/**
 * Returns the ID of the message in one room. Every attempt uses the same ID, so that the server recognises a repeated
 * message.
 */
const idFor = (pendingJobId: string, roomId: number) => pendingJobId.slice(0, -12) + String(roomId).padStart(12, '0');

export const sendRecordingToRooms =
  (
    recordingId: number,
    roomIds: readonly number[],
    { note, link, parentMessageId, inThread, pendingJobId }: RecordingSendOptions = {},
  ): AppThunk<Promise<SendResult>> =>
  async (_dispatch, getState) => {
    const token = sessionTokenOf(getState);
    if (!token) return nothingSent();
    const send = (roomId: number) =>
      postOnce(
        ['recording', recordingId, roomId, parentMessageId, note].join('\n'),
        (clientUuid) =>
          recorderService.sendToChat(token, recordingId, { roomId, note, link, parentMessageId, inThread, clientUuid }),
        pendingJobId && idFor(pendingJobId, roomId),
      );
    const reasonOf = (failure: unknown) => recorderErrorMessage(failure) ?? translator.__('recorder_send_failed');
    return sendToRooms('[recorder/sendToChat]', roomIds, send, reasonOf);
  };

/**
 * Waits until a video has been uploaded, and starts the upload if necessary. Returns the ID of the recording. Null when
 * the upload fails or takes too long.
 */
const waitForRecording =
  (savedPath: string): AppThunk<Promise<number | null>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const findUpload = () => selectRecorderUploadBySavedPath(getState(), savedPath);
    const isPrepared = () => preparedUploads.has(savedPath);
    if (!isPrepared() && (!findUpload() || uploadedRecordingIdOf(findUpload()) === null)) {
      void dispatch(uploadVideo(savedPath));
    }
    for (let waited = 0; waited <= LONGEST_WAIT_MS && stillSignedIn(); waited += LOOK_EVERY_MS) {
      const upload = findUpload();
      const recordingId = uploadedRecordingIdOf(upload);
      if (!isPrepared() && (recordingId !== undefined || !upload)) return recordingId ?? null;
      await sleep(LOOK_EVERY_MS);
    }
    return null;
  };

interface WaitingSendOptions extends RecordingSendOptions {
  /** Makes a private video visible to the company. */
  openToChats?: boolean;
  /** ID of the only colleague who gets access to a private video. */
  shareWith?: number;
}

const sendOnceUploaded =
  (
    savedPath: string,
    roomIds: readonly number[],
    { openToChats, shareWith, ...options }: WaitingSendOptions,
  ): AppThunk<Promise<SendResult>> =>
  async (dispatch, getState) => {
    const recordingId = await dispatch(waitForRecording(savedPath));
    if (recordingId === null) return nothingSent(translator.__('recorder_send_to_chat_not_uploaded'));
    const { visibility = 'private' } = selectRecorderUploadBySavedPath(getState(), savedPath) ?? {};
    let canOpen = true;
    if (shareWith) canOpen = await dispatch(ensureSharedWithAsync(recordingId, visibility, shareWith));
    else if (openToChats) canOpen = await dispatch(ensureCompanyVisibleAsync(recordingId, visibility));
    if (!canOpen) return nothingSent(translator.__('recorder_send_to_chat_not_opened'));
    return dispatch(sendRecordingToRooms(recordingId, roomIds, options));
  };

/** Videos that will be sent when their upload is complete, keyed by file, chats and options. */
const waiting = new Map<string, Promise<SendResult>>();
atSessionEnd(() => waiting.clear());

/**
 * Sends a video as soon as it has been uploaded, even if the app is restarted before that. Repeated calls during the
 * upload don't send the video twice.
 */
export const sendRecordingToChatsAsync =
  (
    savedPath: string,
    roomIds: readonly number[],
    { pendingJobId = createUuid(), ...options }: WaitingSendOptions = {},
  ): AppThunk<Promise<SendResult>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const key = JSON.stringify([savedPath, roomIds, options]);
    let sending = waiting.get(key);
    if (!sending) {
      savePendingJob(getState(), { id: pendingJobId, savedPath, roomIds, options: { ...options } });
      sending = dispatch(sendOnceUploaded(savedPath, roomIds, { ...options, pendingJobId }));
      waiting.set(key, sending);
    }
    const result = await sending.finally(() => {
      if (waiting.get(key) === sending) waiting.delete(key);
    });
    if (stillSignedIn()) deletePendingJob(pendingJobId);
    return result;
  };
