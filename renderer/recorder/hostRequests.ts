/*
 * Checks requests of unknown shape about captures that an editor window has saved, then dispatches
 * the upload or the sending to a chat. A request that isn't a payload is dropped without an error.
 */
import type { CaptureKind } from '../../common/captureRecords';
import { isValidSendTarget } from '../../common/captureValues';
import type { AppThunk } from '../foundation/store/store';
import { isPayload } from '../server/chatAdapters/valueRules';
import { preparedUploads } from './captureUploadRuns';
import { type CaptureSendRequest, openCaptureSendToChat } from './chatCard/openCaptureSendToChat';
import { uploadSavedPathToRecorder } from './upload/uploadSavedPathToRecorder';

/**
 * A number given as text, such as '5', becomes undefined and isn't converted.
 */
const numberOf = (value: unknown) => (typeof value === 'number' ? value : undefined);

/** Uploads a capture that an editor window has saved. */
export const handleUploadRequest =
  (request: unknown): AppThunk<Promise<void>> =>
  async (dispatch) => {
    if (!isPayload(request) || typeof request.savedPath !== 'string' || !request.savedPath) return;
    // Any kind except 'image' is handled as a video, even a missing one.
    const kind: CaptureKind = request.kind === 'image' ? 'image' : 'video';
    const { savedPath, durationMs, replaceRecordingId, sendTo } = request;
    const target = isValidSendTarget(sendTo) ? sendTo : undefined;
    // The path must be in the set before the upload is dispatched. It is removed when the upload
    // settles, even after a failure, which still reaches the caller.
    preparedUploads.add(savedPath);
    const uploading = dispatch(
      uploadSavedPathToRecorder(savedPath, kind, numberOf(durationMs), numberOf(replaceRecordingId), target),
    );
    await uploading.finally(() => preparedUploads.delete(savedPath));
  };

/** Sends a capture to a chat after an editor window has saved it. */
export const handleSendRequest =
  (request: unknown): AppThunk<Promise<void>> =>
  async (dispatch) => {
    if (isPayload(request)) await dispatch(openCaptureSendToChat(request as unknown as CaptureSendRequest));
  };
