// @vitest-environment jsdom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { ANNOTATIONS_FORMAT } from '../../common/annotationsFile';
import { authSliceActions } from '../auth/authSlice';
import { addChats } from '../chats/lifecycle/chatUpdates';
import { wasOpenedFromOutside } from '../foundation/inputGuard/openedFromOutside';
import * as writing from '../foundation/inputGuard/writing';
import { platform } from '../foundation/platform/platform';
import { store } from '../foundation/store/store';
import * as toasts from '../foundation/utils/showToast';
import { aChat } from '../server/chatAdapters/testRecords';
import { chatService } from '../server/chatService/chatService';
import { activeRecorderUploads, earlyLinkCopies } from './captureUploadRuns';
import { openCaptureSendToChat } from './chatCard/openCaptureSendToChat';
import { fetchCloudAnnotationsAsync, fetchNewerAnnotationsAsync } from './cloud/fetchCloudAnnotationsAsync';
import { cloudLoaded, uploadPhaseChanged, uploadStarted } from './recorderSlice';
import type { Recording } from './service/recorderRecords';
import { recorderService as service } from './service/recorderService';
import { cancelCaptureUploadAsync } from './upload/cancelCaptureUploadAsync';

const { dispatch, getState } = store;
const { recorderBridge: bridge } = platform;
/**
 * Set again before each test. Tests read the shown toasts from it, or make it return an ID.
 */
let toast: ReturnType<typeof vi.spyOn>;

// Restoring the mocks doesn't touch the store, which is one instance for all tests here. Signing
// in again repairs the state after the test that signs out. The session ID 't' is the first
// argument in the expected service calls.
beforeEach(() => {
  vi.restoreAllMocks();
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
});

// The columns are the end of the test name, the fields of the running upload, the expected calls
// of `deleteRecording` and the number of recordings left in the list.
it.each([
  [
    'and deletes the recording that was created for it',
    { recordingId: 9, ownsRecording: true },
    [
      ['t', 9],
      ['t', 9],
    ],
    0,
  ],
  ['but keeps a recording that existed before', { recordingId: 9, ownsRecording: false }, [], 1],
  ['that has no recording yet', { recordingId: null, ownsRecording: false }, [], 1],
])('clicking Cancel stops an upload %s', async (_what, run, deleted, listed) => {
  const tell = vi.spyOn(bridge, 'notifyQuickSaveOutcome').mockReturnValue();
  // Lets delays during the cancellation pass at once. The fake timers must be in place before the
  // dispatch, because timers started earlier would be real and `runAllTimersAsync` wouldn't
  // advance them.
  vi.useFakeTimers();
  // The first deletion is rejected and later ones succeed. A failed attempt must therefore not be
  // the end: the first row expects two calls and an empty list.
  const remove = vi.spyOn(service, 'deleteRecording').mockRejectedValueOnce(new Error('down')).mockResolvedValue();
  dispatch(cloudLoaded({ items: [{ id: 9 } as Recording], cursor: null }));
  dispatch(uploadStarted({ captureId: 'c', savedPath: '/c', total: 1 }));
  // `ended` is already resolved, so code that waits for the run to end isn't held up.
  activeRecorderUploads.set('c', { cancelled: false, ended: Promise.resolve(), ...run });
  earlyLinkCopies.add('c');
  // Cancels twice without waiting in between, like a double click. The outcome must still be
  // reported exactly once.
  const stopped = [dispatch(cancelCaptureUploadAsync('c')), dispatch(cancelCaptureUploadAsync('c'))];
  await vi.runAllTimersAsync();
  vi.useRealTimers();
  await Promise.all(stopped);
  expect(tell.mock.calls).toEqual([[{ phase: 'cancelled', id: 'c', early: true }]]);
  expect([getState().recorder.uploads.c?.phase, remove.mock.calls]).toEqual(['cancelled', deleted]);
  expect(getState().recorder.cloud.items).toHaveLength(listed);
});

it('does not open the chat picker when nobody is signed in', async () => {
  // The cast lets the test pass null credentials, whatever types the action declares.
  dispatch(authSliceActions.setCredentials({ sessionId: null, currentUserId: null, isLoggedIn: false } as never));
  expect(await dispatch(openCaptureSendToChat({ savedPath: '/a.png', kind: 'image' }))).toBe(false);
  expect([toast.mock.lastCall?.[0], getState().messageActions.forward]).toEqual(['recorder_send_signed_out', null]);
});

it('the dialog for sending a capture takes the focus, but not from a message that the user is writing', async () => {
  // An empty list of rooms is enough here, because the test looks only at the dialog and its focus
  // flag.
  vi.spyOn(chatService, 'listRooms').mockResolvedValue({ rooms: [] } as never);
  // The dialog opens in both cases. Only `wasOpenedFromOutside` differs: false while the user is
  // writing, true otherwise.
  const isWriting = vi.spyOn(writing, 'isWriting').mockReturnValue(true);
  await dispatch(openCaptureSendToChat({ savedPath: '/a.webm', kind: 'video' }));
  expect([getState().messageActions.forward?.source.kind, wasOpenedFromOutside()]).toEqual(['capture', false]);
  isWriting.mockReturnValue(false);
  await dispatch(openCaptureSendToChat({ savedPath: '/a.png', kind: 'image' }));
  expect(wasOpenedFromOutside()).toBe(true);
});

it('when a capture could not be sent to its chat, the error stays until the user tries again or closes it', async () => {
  // Without image data, the sending fails. The number of reads also shows later whether the retry
  // has started.
  const read = vi.spyOn(bridge, 'readCaptureImage').mockResolvedValue(null);
  const hide = vi.spyOn(toasts, 'hideToast');
  // Only the first toast gets this ID, and later ones get the empty default from `beforeEach`. The
  // last check can thus tell that the retry closes the first error.
  toast.mockReturnValueOnce('first error');
  const request = { savedPath: '/a.png', kind: 'image', sendTo: { roomId: 5 } } as const;
  expect(await dispatch(openCaptureSendToChat(request))).toBe(false);
  const [, kind, options] = toast.mock.lastCall as Parameters<typeof toasts.showToast>;
  expect([kind, options?.autoClose]).toEqual(['error', false]);
  // Presses the button in the toast. The click handler's work isn't awaited, so the test polls
  // until the image is read a second time.
  options?.action?.onClick();
  await vi.waitFor(() => expect(read).toHaveBeenCalledTimes(2));
  expect(hide).toHaveBeenLastCalledWith('first error');
});

// The columns after the name are the chat, the people that `addShare` must receive and the changes
// that `updateRecording` must receive. In the direct chat, person 12 gets a share and the
// visibility stays as it is. In the group, nobody gets a share and the visibility becomes
// 'company'.
it.each([
  ['a direct chat can be opened only by the other person', { isGroupChat: false, userId: 12 }, [12], []],
  ['a group is visible to the company', { isGroupChat: true, userId: null }, [], [{ visibility: 'company' }]],
])('a private video that the user sends to %s', async (_who, chat, sharedWith, changes) => {
  dispatch(addChats({ G5: aChat({ teamId: 5, ...chat }) }));
  dispatch(uploadStarted({ captureId: 'c', savedPath: '/c.webm', total: 1 }));
  // Marks the upload as finished, so that the private recording 9 is there to be shared.
  dispatch(uploadPhaseChanged({ captureId: 'c', phase: 'done', recordingId: 9, visibility: 'private' }));
  const share = vi.spyOn(service, 'addShare').mockResolvedValue([]);
  const update = vi.spyOn(service, 'updateRecording').mockResolvedValue({ id: 9 } as Recording);
  vi.spyOn(service, 'sendToChat').mockResolvedValue({ status: 'queued', room_id: 5 });
  expect(await dispatch(openCaptureSendToChat({ savedPath: '/c.webm', kind: 'video', sendTo: { roomId: 5 } }))).toBe(
    true,
  );
  expect(share.mock.calls.map(([, , person]) => person)).toEqual(sharedWith);
  // `toMatchObject` also compares the lengths of arrays, so the empty list in the first row means
  // that no update was sent.
  expect(update.mock.calls.map(([, , change]) => change)).toMatchObject(changes);
});

describe('loading a screenshot’s annotations from the library', () => {
  // A small valid file with one blur annotation. Tests spread it and change single fields.
  const sidecar = {
    format: ANNOTATIONS_FORMAT,
    version: 1,
    image: { width: 4, height: 3 },
    original: { dataUrl: 'data:image/png;base64,AA' },
    ops: [{ type: 'annotation', annotation: { id: 'a', kind: 'blur', x: 0, y: 0, width: 2, height: 2 } }],
  };
  // Loads recording 9 with the given extra fields. `text` is the content of the annotations file,
  // and null stands for no content. Both spies must exist before the dispatch.
  const read = (recording: object, text: string | null = null) => {
    vi.spyOn(service, 'getRecording').mockResolvedValue({ id: 9, ...recording } as Recording);
    vi.spyOn(bridge, 'fetchAnnotationsBundle').mockResolvedValue(text);
    return dispatch(fetchCloudAnnotationsAsync(9));
  };

  it('loads a screenshot’s annotations together with its original image', async () => {
    const found = await read({ annotations_url: 'https://s/a' }, JSON.stringify(sidecar));
    expect(found?.bundle).toMatchObject({ image: { width: 4, height: 3 }, ops: sidecar.ops });
    expect(toast).not.toHaveBeenCalled();
  });

  // Missing annotations give a warning, unreadable ones an error. In the second row, the unknown
  // kind 'fog' makes the whole file fail, although its blur annotation is valid. Loading only the
  // known part would hide that something is missing.
  it.each([
    ['the screenshot has none', {}, null, 'warning'],
    [
      'a newer version of the app has added an annotation that this version does not know',
      { annotations_url: 'https://s/a' },
      JSON.stringify({
        ...sidecar,
        ops: [...sidecar.ops, { type: 'annotation', annotation: { id: 'b', kind: 'fog' } }],
      }),
      'error',
    ],
    ['the file has another format', { annotations_url: 'https://s/a' }, '{"format":"other"}', 'error'],
  ])('shows a toast when annotations can’t be loaded because %s', async (_why, recording, text, kind) => {
    expect(await read(recording, text)).toBeNull();
    expect(toast).toHaveBeenCalledWith('recorder_annotations_unavailable', kind);
  });

  // The second column is the file's creation time, the third what this device knows. January 1 is
  // before the upload on January 2, so nothing is loaded. January 3 is after it and counts as
  // newer, unless `marksAt` has the same time, as in the last row.
  it.each([
    ['annotations from before the upload', '2026-01-01', { uploadedAt: '2026-01-02' }, false],
    ['annotations that a colleague has saved since', '2026-01-03', { uploadedAt: '2026-01-02' }, true],
    ['annotations from this device', '2026-01-03', { uploadedAt: '2026-01-02', marksAt: '2026-01-03' }, false],
  ])(
    'loads the annotations of a screenshot only if somebody else has changed them since the upload (%s)',
    async (_, createdAt, known, isNewer) => {
      vi.spyOn(service, 'getRecording').mockResolvedValue({
        id: 9,
        has_annotations: true,
        annotations_url: 'https://s/a',
      } as Recording);
      vi.spyOn(bridge, 'fetchAnnotationsBundle').mockResolvedValue(JSON.stringify({ ...sidecar, createdAt }));
      // Compares only whether there is a result, not its content.
      expect((await dispatch(fetchNewerAnnotationsAsync(9, known))) !== null).toBe(isNewer);
    },
  );
});
