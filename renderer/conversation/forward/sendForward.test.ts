// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import * as media from '../../composer/uploads/uploadChatMediaAsync';
import * as driveService from '../../drive/service/driveService';
import { platform } from '../../foundation/platform/platform';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import * as toast from '../../foundation/utils/showToast';
import {
  configLoaded,
  featureEnabledSet,
  uploadFailed,
  uploadPhaseChanged,
  uploadStarted,
} from '../../recorder/recorderSlice';
import { openSendToChatPicker } from '../../recorder/sendToChat';
import { RecorderApiError } from '../../recorder/service/RecorderApiError';
import type { Recording } from '../../recorder/service/recorderRecords';
import { recorderService } from '../../recorder/service/recorderService';
import { chatService } from '../../server/chatService/chatService';
import { messageActionsActions as actions } from '../changes/messageActionsSlice';
import type { CaptureSource, ForwardTarget, RecordingSource } from './forwardState';
import { sendForward } from './sendForward';

/**
 * All tests share the app's one store, so anything a test leaves in it reaches the next test
 * unless `beforeEach` resets it.
 */
const { dispatch, getState } = store;
/**
 * Reads the state afresh on each call. It gives null once the dialog is closed.
 */
const forward = () => getState().messageActions.forward;
/**
 * Lists the toasts in the order they were shown, such as 'info: words'. The third argument, which
 * holds the action button, is left out.
 */
const toasts = () => vi.mocked(toast.showToast).mock.calls.map(([words, kind]) => `${kind}: ${words}`);
const recording: RecordingSource = {
  kind: 'recording',
  recordingId: 9,
  title: 'Demo',
  media: 'video',
  canEdit: true,
  visibility: 'private',
};
/**
 * `sendForward` finds the upload by `savedPath`, so the upload tests must pass this same path to
 * `uploadStarted`.
 */
const video: CaptureSource = { kind: 'capture', savedPath: '/c/a.webm', title: 'a.webm', media: 'video' };
/**
 * A definite refusal with the server's own text. 'Not here.' is what the user should read in the
 * toast for a recording.
 */
const refusal = new RecorderApiError('forbidden', 'Not here.', { status: 403, isFromServer: true });

/**
 * Selects rooms 1 and 2. The spaces in the note are deliberate: the posted note must be 'Look',
 * while the dialog's state keeps ' Look '. Toggling a room a second time deselects it, so this
 * relies on `forwardOpened` starting with no chats selected.
 */
function open(source: RecordingSource | CaptureSource): void {
  dispatch(actions.forwardOpened(source));
  for (const roomId of [1, 2]) dispatch(actions.forwardTargetToggled({ roomId, name: 'Ops' } as ForwardTarget));
  dispatch(actions.forwardNoteChanged(' Look '));
}

// The order matters. Mocks are restored first, so that the reset runs against the real functions.
// `endSession` also empties the module-level maps of waiting videos and unconfirmed message IDs,
// which resetting the store wouldn't touch. The credentials come after both resets, because
// sending a recording needs a session token.
beforeEach(() => {
  vi.restoreAllMocks();
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(featureEnabledSet(true));
  vi.spyOn(toast, 'showToast').mockReturnValue('');
  // By default every chat accepts the recording. Both rooms get the same response, which does no
  // harm because `sendToRooms` counts only whether a call succeeded.
  vi.spyOn(recorderService, 'sendToChat').mockResolvedValue({ status: 'queued', room_id: 1 });
  vi.spyOn(recorderService, 'updateRecording').mockResolvedValue({ id: 9, visibility: 'company' } as Recording);
});

it('makes a private recording visible to the whole company when the user sends it, so that the recipients can open it', async () => {
  open(recording);
  expect(await dispatch(sendForward())).toBe(true);
  expect(recorderService.updateRecording).toHaveBeenCalledWith('t', 9, { visibility: 'company' });
  // Leaves out `clientUuid`, which is newly generated on each run and can't be compared with a
  // fixed value.
  const sent = vi.mocked(recorderService.sendToChat).mock.calls.map(([, id, to]) => [id, to.roomId, to.note, to.link]);
  expect(sent).toEqual([
    [9, 1, 'Look', 'company'],
    [9, 2, 'Look', 'company'],
  ]);
  expect([forward(), toasts().at(-1)]).toEqual([null, 'success: Sent to 2 conversations.']);
});

it('sends nothing if the people in the chats can’t be given access to the recording, and keeps the dialog open', async () => {
  // The change of visibility fails, so `sendRecording` returns before it reaches the step that
  // posts to the rooms.
  vi.mocked(recorderService.updateRecording).mockRejectedValue(refusal);
  open(recording);
  expect(await dispatch(sendForward())).toBe(false);
  expect(recorderService.sendToChat).not.toHaveBeenCalled();
  expect(forward()?.error).toBe("Nothing was sent. Couldn't let people in these chats open it.");
});

it('shows why some chats did not get the recording', async () => {
  // Only the first call is refused, which is the one for room 1. The refusal must not be repeated:
  // a second attempt would succeed and the toast would count 2 conversations.
  vi.mocked(recorderService.sendToChat).mockRejectedValueOnce(refusal);
  open({ ...recording, visibility: 'company' });
  // One chat that received the recording is enough for true, so the dialog closes and the failure
  // is told in a toast.
  expect(await dispatch(sendForward())).toBe(true);
  expect(toasts()).toEqual(['warning: Sent to 1 conversation. Not here.']);
});

it('if a video is still uploading, closes the dialog at once and sends the video later', async () => {
  vi.useFakeTimers();
  // The upload is running and has no recording ID yet, so `waitForRecording` polls for the ID and
  // doesn't start another upload.
  dispatch(uploadStarted({ captureId: 'c', savedPath: '/c/a.webm', total: 1 }));
  open(video);
  // Not awaited, because the thunk closes the dialog and shows the toast before its first `await`.
  // The next line checks exactly that.
  const sending = dispatch(sendForward());
  expect([forward(), toasts()]).toEqual([null, ['info: recorder_send_to_chat_after_upload']]);
  // Covers several polls, which happen every 500 ms, and none of them finds a recording ID.
  await vi.advanceTimersByTimeAsync(2000);
  expect(recorderService.sendToChat).not.toHaveBeenCalled();
  // The recording ID is enough for sending. The phase is still 'processing', and the next poll 500
  // ms later picks the ID up.
  dispatch(uploadPhaseChanged({ captureId: 'c', phase: 'processing', recordingId: 9, visibility: 'company' }));
  await vi.advanceTimersByTimeAsync(500);
  expect(await sending).toBe(true);
  // Restoring the mocks doesn't bring back the real timers, so tests with fake timers switch back
  // themselves.
  vi.useRealTimers();
});

it('when the user sends a video whose upload has failed, uploads it again, and says so if this fails too', async () => {
  vi.useFakeTimers();
  const { recorderBridge: bridge } = platform;
  const file = { id: 'c', savedAt: '2026-01-01T10:00:00Z', sizeBytes: 9, contentType: 'video/webm', checksum: 'x' };
  // The first new upload finds no file and fails. Later calls find it, so the second send can
  // succeed.
  vi.spyOn(bridge, 'describeCapture').mockResolvedValueOnce(null).mockResolvedValue(file);
  vi.spyOn(bridge, 'cloudIndexSet').mockResolvedValue();
  const uploaded = { id: 9, status: 'ready', visibility: 'company', web_url: 'https://w/9' } as Recording;
  vi.spyOn(recorderService, 'createRecording').mockResolvedValue({ recording: uploaded, existing: true });
  vi.spyOn(recorderService, 'getRecording').mockResolvedValue(uploaded);
  dispatch(configLoaded({ settings: null, preferences: null, capabilities: { upload: true } as never }));
  dispatch(uploadStarted({ captureId: 'c', savedPath: '/c/a.webm', total: 1 }));
  // A failed upload makes `waitForRecording` start a new one, whereas a running upload is only
  // watched.
  dispatch(uploadFailed({ captureId: 'c', reason: 'network' }));
  // Opens the dialog and sends. One second of fake time lets the wait for the upload poll more
  // than once.
  const send = async () => {
    open(video);
    const sending = dispatch(sendForward());
    await vi.advanceTimersByTimeAsync(1000);
    return sending;
  };
  expect(await send()).toBe(false);
  expect(toasts().at(-1)).toContain("The recording didn't upload, so it wasn't sent.");
  // The toast opens the dialog again, so that the user doesn't have to write the comment again.
  vi.mocked(toast.showToast).mock.lastCall?.[2]?.action?.onClick();
  // The toast restores the dialog from the state saved when sending began, so the note still has
  // its spaces.
  expect(forward()).toMatchObject({ source: video, selected: [{ roomId: 1 }, { roomId: 2 }], note: ' Look ' });
  expect(await send()).toBe(true);
  expect(recorderService.sendToChat).toHaveBeenCalledWith('t', 9, expect.objectContaining({ roomId: 1 }));
  vi.useRealTimers();
});

it('posts a screenshot as an image, and deletes the uploaded file if the server rejects the message', async () => {
  vi.spyOn(platform.recorderBridge, 'readCaptureImage').mockResolvedValue({
    bytes: new Uint8Array([1]),
    contentType: 'image/png',
  });
  // Both functions create thunks, so the mocks return functions for the store to run.
  vi.spyOn(media, 'uploadChatMediaAsync').mockReturnValue(async () => ({ mediaIds: [3], items: [] }));
  const takeBack = vi.spyOn(media, 'cancelChatMediaUploadAsync').mockReturnValue(async () => {});
  const post = vi.spyOn(chatService, 'sendMessage').mockResolvedValue({} as never);
  // Only the first post, to room 1, is refused. The post to room 2 gets the default response.
  post.mockRejectedValueOnce({ error: { code: 'x', message: 'Full.' }, status: 403 });
  open({ ...video, savedPath: '/c/a.png', media: 'image' });
  expect(await dispatch(sendForward())).toBe(true);
  expect(post.mock.calls.map(([, room, { body, mediaIds }]) => [room, body, mediaIds])).toEqual([
    [1, 'Look', [3]],
    [2, 'Look', [3]],
  ]);
  // One refusal leads to one deletion. The file of the accepted message must stay.
  expect(takeBack).toHaveBeenCalledTimes(1);
  expect(toasts()).toEqual(['warning: Sent to 1 conversation. Full.']);
});

// Each case pairs a server response with the toast it must cause. 'Ops' in the second one is the
// name of the selected chat.
it.each([
  [{ forwarded: [{ room_id: 1 }] }, 'success: Forwarded to 1 conversation.'],
  [{ refused: [{ room_id: 1, reason: 'Full.' }] }, 'error: Nothing was forwarded. Ops: Full.'],
])(
  'leaves the dialog of a new screenshot open when a message sent before gets the response %j',
  async (response, told) => {
    // Opening the new dialog inside the mocked request makes it replace the old one while the
    // response is still due.
    vi.spyOn(chatService, 'forwardMessage').mockImplementation(async () => {
      open({ ...video, media: 'image' });
      return response as never;
    });
    // The source of a forwarded message has no `kind`, so `sendForward` hands over to
    // `forwardMessageAsync`.
    dispatch(actions.forwardOpened({ roomId: 9, serverId: 90, preview: 'Hello', authorName: 'Zoe' }));
    dispatch(actions.forwardTargetToggled({ roomId: 1, name: 'Ops' } as ForwardTarget));
    await dispatch(sendForward());
    // The dialog now belongs to the screenshot, so the result of the earlier message may appear
    // only in the toast. It must neither close this dialog nor put an error into it.
    expect([forward()?.source.kind, forward()?.error, toasts()]).toEqual(['capture', null, [told]]);
  },
);

it('offers to send a screenshot when the dialog for the next one has replaced its dialog', async () => {
  vi.spyOn(chatService, 'listRooms').mockResolvedValue({ rooms: [] } as never);
  const [first, second] = ['a.png', 'b.png'].map(
    (title): CaptureSource => ({ kind: 'capture', title, savedPath: `/c/${title}`, media: 'image' }),
  ) as [CaptureSource, CaptureSource];
  open(first);
  dispatch(openSendToChatPicker(second));
  expect([forward()?.source, toasts()]).toEqual([second, ["info: “a.png” hasn't been sent to its chat."]]);
  // Clicks the toast's button, which must bring back the first screenshot with its chats and note
  // in place of the second.
  vi.mocked(toast.showToast).mock.lastCall?.[2]?.action?.onClick();
  expect(forward()).toMatchObject({ source: first, selected: [{ roomId: 1 }, { roomId: 2 }], note: ' Look ' });
});

it('shows that a Drive file could not be sent, even if a new screenshot has opened the dialog meanwhile', async () => {
  // The new dialog opens before the failure arrives, so the error can't be shown in the Drive
  // file's own dialog.
  vi.spyOn(driveService, 'sendDriveItemToChat').mockImplementation(async () => {
    open({ ...video, media: 'image' });
    throw refusal;
  });
  dispatch(actions.forwardOpened({ kind: 'drive', driveId: '1', itemId: '2', title: 'Plan.pdf', requestId: 'r' }));
  dispatch(actions.forwardTargetToggled({ roomId: 1, name: 'Ops' } as ForwardTarget));
  expect(await dispatch(sendForward())).toBe(false);
  expect([forward()?.source.kind, forward()?.error, toasts()]).toEqual([
    'capture',
    null,
    ['error: Could not reach Drive. Please try again.'],
  ]);
});

/**
 * What `fetch` throws in Chromium when no response arrives. Unlike `refusal`, it leaves open
 * whether the server has done the work.
 */
const lost = new TypeError('Failed to fetch');

it('when the response to a posted screenshot is lost, keeps the uploaded file and does not post the message twice', async () => {
  vi.useFakeTimers();
  const image = { bytes: new Uint8Array([1]), contentType: 'image/png' };
  vi.spyOn(platform.recorderBridge, 'readCaptureImage').mockResolvedValue(image);
  vi.spyOn(media, 'uploadChatMediaAsync').mockReturnValue(async () => ({ mediaIds: [3], items: [] }));
  const takeBack = vi.spyOn(media, 'cancelChatMediaUploadAsync').mockReturnValue(async () => {});
  const post = vi.spyOn(chatService, 'sendMessage').mockRejectedValue(lost);
  const send = async () => {
    const sending = dispatch(sendForward());
    await vi.advanceTimersByTimeAsync(12_000);
    return sending;
  };
  open({ ...video, savedPath: '/c/a.png', media: 'image' });
  // Deselects room 2, so that every counted post belongs to the same message.
  dispatch(actions.forwardTargetToggled({ roomId: 2, name: 'Ops' } as ForwardTarget));
  expect(await send()).toBe(false);
  // Five attempts, then the send gives up. The file is not deleted, because one of those posts may
  // have arrived and be using it.
  expect([post.mock.calls.length, takeBack.mock.calls.length]).toEqual([5, 0]);
  // The server returns the message from the first attempt, with the file from that attempt. So the new upload must be
  // deleted.
  const stored = { message: { id: 9, body: '', created_at: 'x', attachments: [{ id: 2 }] } };
  // The stored message holds file 2, while the new upload has ID 3. That difference shows that
  // file 3 isn't used.
  post.mockResolvedValue(stored as never);
  expect(await send()).toBe(true);
  // The dialog stayed open, so the second send needs no new `open`. Its post must carry the ID of
  // the first five.
  expect(new Set(post.mock.calls.map(([, , { clientUuid }]) => clientUuid)).size).toBe(1);
  expect(takeBack).toHaveBeenCalledTimes(1);
  vi.useRealTimers();
});

it('after a lost response, sends a recording again with the same ID', async () => {
  vi.useFakeTimers();
  vi.mocked(recorderService.sendToChat).mockRejectedValueOnce(new RecorderApiError('network', 'No answer'));
  open({ ...recording, visibility: 'company' });
  const sending = dispatch(sendForward());
  await vi.advanceTimersByTimeAsync(6000);
  expect(await sending).toBe(true);
  const ids = vi.mocked(recorderService.sendToChat).mock.calls.map(([, , to]) => `${to.roomId} ${to.clientUuid}`);
  // Room 1 is tried twice and room 2 once, which makes three calls. There are only two different
  // pairs of room and ID, so the repeat used the same ID. A new ID would give three.
  expect([ids.length, new Set(ids).size]).toEqual([3, 2]);
  vi.useRealTimers();
});

it('when the response to a forwarded message is lost, checks whether the message has arrived', async () => {
  vi.useFakeTimers();
  const post = vi.spyOn(chatService, 'forwardMessage').mockRejectedValue(lost);
  const own = { id: 90, user_id: 7, created_at: new Date().toISOString() };
  // The copy differs from the user's ordinary message in `forwarded_from`, which names the
  // original message 8 and the trimmed note.
  const copy = { ...own, forwarded_from: { message_id: 8, note: 'Look' } };
  const list = vi.spyOn(chatService, 'listMessages').mockResolvedValue({ messages: [own, copy] } as never);
  dispatch(actions.forwardOpened({ roomId: 5, serverId: 8, preview: 'Hello', authorName: 'Zoe' }));
  dispatch(actions.forwardTargetToggled({ roomId: 1, name: 'Ops' } as ForwardTarget));
  dispatch(actions.forwardNoteChanged(' Look '));
  const sending = dispatch(sendForward());
  await vi.advanceTimersByTimeAsync(6000);
  expect(await sending).toBe(true);
  // The message is posted once and the list is read once. Finding the copy there counts as sent,
  // so nothing is posted again and the dialog closes.
  expect([post.mock.calls.length, list.mock.calls.length, forward()]).toEqual([1, 1, null]);
  vi.useRealTimers();
});
