/*
 * Sends what the forward dialog holds to the selected chats and reports the result. `sendForward`
 * passes messages and Drive files on to their own thunks, and handles recordings and captures
 * here. For these it turns the dialog's state into send options, picks the matching sender and
 * gets back a count of chats and the reasons for failures. The dialog normally stays open until
 * the result is known, but closes at once for a video that must be uploaded first.
 */
import { sendResultLabel } from '../../chats/wording/sendResultLabel';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import { uploadedRecordingIdOf } from '../../recorder/recorderChecks';
import { selectRecorderUploadBySavedPath, selectSendToChatGrantsAccess } from '../../recorder/recorderSelectors';
import { ensureCompanyVisibleAsync } from '../../recorder/recordingActions';
import { reopenSendToChatPicker, showSendToChatResult } from '../../recorder/sendToChat';
import { messageActionsActions as actions } from '../changes/messageActionsSlice';
import { endForward, forwardMessageAsync } from './forwardMessage';
import {
  type CaptureSource,
  canOpenSourceToChats,
  FORWARD_TARGET_LIMIT,
  type ForwardState,
  type RecordingSource,
} from './forwardState';
import { sendCaptureImageToChatsAsync } from './sendCaptureImageToChatsAsync';
import { sendDriveItemAsync } from './sendDriveItemAsync';
import { type RecordingSendOptions, sendRecordingToChatsAsync, sendRecordingToRooms } from './sendRecordingToRooms';
import { nothingSent, type SendResult } from './sendToRooms';

interface Sending extends RecordingSendOptions {
  roomIds: number[];
  openToChats: boolean;
}

/**
 * Returns the selected chats and options. Ignores `openToChats` when the dialog doesn't show this option, because it is
 * on by default.
 */
function sendingOf(state: RootState, { source, selected, note, link, openToChats }: ForwardState): Sending {
  // With `link` set to 'anyone' this is false even if `openToChats` is on, so the recording's
  // visibility isn't changed.
  const isOpened = openToChats && link === 'company' && canOpenSourceToChats(source);
  return {
    roomIds: selected.slice(0, FORWARD_TARGET_LIMIT).map(({ roomId }) => roomId),
    note: note.trim() || undefined,
    link,
    openToChats: isOpened && !selectSendToChatGrantsAccess(state),
  };
}

const sendRecording =
  (source: RecordingSource, { roomIds, openToChats, ...options }: Sending): AppThunk<Promise<SendResult>> =>
  async (dispatch) => {
    const { recordingId, visibility } = source;
    // Access comes first, so that no chat gets a recording its members can't open. If it can't be
    // given, no chat gets anything.
    if (openToChats && !(await dispatch(ensureCompanyVisibleAsync(recordingId, visibility)))) {
      return nothingSent(translator.__('recorder_send_to_chat_not_opened'));
    }
    return dispatch(sendRecordingToRooms(recordingId, roomIds, options));
  };

/**
 * An image is posted as a chat file, so only the note applies to it. A video keeps `openToChats`
 * in its options, because its visibility can't be changed before the upload has given it a
 * recording ID.
 */
const sendCapture = ({ savedPath, media }: CaptureSource, { roomIds, ...options }: Sending) =>
  media === 'image'
    ? sendCaptureImageToChatsAsync(savedPath, roomIds, options.note)
    : sendRecordingToChatsAsync(savedPath, roomIds, options);

/** True for a video that isn't uploaded yet, or whose upload has failed. */
const isStillUploading = (state: RootState, source: RecordingSource | CaptureSource) =>
  source.kind === 'capture' &&
  source.media === 'video' &&
  !uploadedRecordingIdOf(selectRecorderUploadBySavedPath(state, source.savedPath));

/**
 * Sends the message, file or recording from the open dialog. If no chat receives it, the dialog stays open and shows
 * the reasons. A video that is still uploading is sent later. If that fails, a toast offers to open the dialog again.
 */
export const sendForward = (): AppThunk<Promise<boolean>> => async (dispatch, getState) => {
  const { forward } = getState().messageActions;
  if (!forward?.source.kind) return dispatch(forwardMessageAsync());
  const { source } = forward;
  if (source.kind === 'drive') return dispatch(sendDriveItemAsync());
  // `sending` stops a second click from posting everything twice.
  if (forward.sending || forward.selected.length === 0) return false;
  const sending = sendingOf(getState(), forward);
  const stillSignedIn = whileSignedIn(getState);
  // Decided once and kept, because the upload may finish during the `await` below. The later steps
  // must match what was done with the dialog here.
  const isWaiting = isStillUploading(getState(), source);
  if (isWaiting) {
    dispatch(actions.forwardClosed());
    showToast('recorder_send_to_chat_after_upload', 'info');
  } else dispatch(actions.forwardSendStarted());

  const result = await dispatch(
    source.kind === 'recording' ? sendRecording(source, sending) : sendCapture(source, sending),
  );
  // After the session has ended, the result must not cause toasts or change the dialog of the next
  // user.
  if (!stillSignedIn()) return result.sent > 0;
  if (result.sent === 0) {
    const failure = sendResultLabel(0, result.reasons);
    // Uses the `forward` read at the start, since the dialog may be closed or belong to another
    // source by now.
    const action = { label: 'recorder_send_to_chat', onClick: () => dispatch(reopenSendToChatPicker(source, forward)) };
    if (isWaiting) showToast(failure, 'error', { autoClose: false, action });
    else dispatch(endForward(source, failure));
    return false;
  }
  // A waiting video's dialog is already closed, and the user may have opened another one since.
  if (!isWaiting) dispatch(endForward(source, null));
  showSendToChatResult(result);
  return result.sent > 0;
};
