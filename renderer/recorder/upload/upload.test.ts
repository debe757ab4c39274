// @vitest-environment jsdom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { ANNOTATIONS_FORMAT } from '../../../common/annotationsFile';
import { authSliceActions } from '../../auth/authSlice';
import * as movedRows from '../../foundation/inputGuard/movedRows';
import { platform } from '../../foundation/platform/platform';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import * as toast from '../../foundation/utils/showToast';
import * as timing from '../../foundation/utils/timing';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { recordingFinalStatus, stopUploadRun } from '../captureUploadRuns';
import { openCaptureSendToChat } from '../chatCard/openCaptureSendToChat';
import { handleUploadRequest } from '../hostRequests';
import { configLoaded, featureEnabledSet } from '../recorderSlice';
import { RecorderApiError } from '../service/RecorderApiError';
import type { Recording } from '../service/recorderRecords';
import { recorderService as service } from '../service/recorderService';
import { sentAnnotations } from './sendAnnotations';
import { uploadCaptureAsync } from './uploadCaptureAsync';
import { uploadFromPanel } from './uploadFromPanel';
import { uploadSavedPathToRecorder } from './uploadSavedPathToRecorder';

const { dispatch, getState } = store;
const { recorderBridge: bridge, screencapture } = platform;

/**
 * What the host reports about the capture. Its id is the same as that of `capture`, so uploads
 * that start from a path alone also end up under `uploads.c1`.
 */
const file = { id: 'c1', savedAt: '2026-01-01T10:00:00Z', sizeBytes: 100, contentType: 'video/webm', checksum: 'x' };
const capture = { id: 'c1', savedPath: '/films/a.webm', savedAt: file.savedAt, kind: 'video' as const };
const recording = {
  id: 9,
  kind: 'video',
  title: 'A',
  status: 'created',
  visibility: 'private',
  web_url: 'https://w/9',
};
/**
 * The cast is needed because the fixture has only the fields that these tests use.
 */
const asRecording = (change = {}) => ({ ...recording, ...change }) as Recording;
/**
 * Reads the store again on each call, so a test can compare the entry before and after a step.
 */
const entry = () => getState().recorder.uploads.c1;
/**
 * The notices sent to the host, in the order in which they were sent. Several tests compare the
 * whole list, so an additional notice makes them fail.
 */
const notices = () => vi.mocked(bridge.notifyQuickSaveOutcome).mock.calls.map(([notice]) => notice);

// The order matters: old spies are removed before new ones are installed, and the previous session
// ends before user 7 signs in with the token 't'. The store is shared by all tests, so each one
// needs this fresh start.
beforeEach(() => {
  vi.restoreAllMocks();
  endSession();
  localStorage.clear();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(featureEnabledSet(true));
  const capabilities = {
    upload: true,
    share: true,
    publicLinks: true,
    sendToChat: true,
    sendToChatGrantsAccess: false,
  };
  // The limit is 10 × 1,048,576 = 10,485,760 bytes. The test for files that are too large uses one
  // byte more.
  const settings = { maxUploadSizeMb: 10 } as never;
  dispatch(configLoaded({ settings, preferences: null, capabilities: { ...capabilities, handoffs: [] } }));

  vi.spyOn(bridge, 'describeCapture').mockResolvedValue(file);
  // This transfer succeeds without reporting any progress. The value `loaded: 100` that the first
  // test expects therefore can't come from a progress event; it equals `sizeBytes`.
  vi.spyOn(bridge, 'uploadStart').mockResolvedValue({});
  vi.spyOn(bridge, 'uploadCancel').mockReturnValue();
  vi.spyOn(bridge, 'cloudIndexSet').mockResolvedValue();
  vi.spyOn(bridge, 'notifyQuickSaveOutcome').mockReturnValue();
  vi.spyOn(platform.clipboard, 'writeText').mockReturnValue(undefined as never);
  vi.spyOn(screencapture, 'openVideoEditor').mockResolvedValue();
  vi.spyOn(service, 'createRecording').mockResolvedValue({ recording: asRecording(), existing: false });
  vi.spyOn(service, 'uploadInit').mockResolvedValue({
    signedBlobId: 'b',
    url: 'https://s/1',
    headers: {},
    expiresAt: null,
  });
  // The final status has to be set inside this stub. `sendMedia` deletes the recording's status
  // just before it calls `uploadComplete`, so a status set during the preparation would be lost.
  // The visibility differs from the 'private' of the created recording, which lets tests see which
  // response a value came from.
  vi.spyOn(service, 'uploadComplete').mockImplementation(async () => {
    recordingFinalStatus.set(9, 'ready');
    return asRecording({ visibility: 'company' });
  });
  vi.spyOn(service, 'getRecording').mockResolvedValue(asRecording({ status: 'ready' }));
  vi.spyOn(service, 'deleteRecording').mockResolvedValue();
});

it('uploads a capture only once if two calls request it at the same time', async () => {
  // Both calls start before either has finished. The visibility 'company' below shows that the
  // entry was updated from the response of `uploadComplete`.
  await Promise.all([dispatch(uploadCaptureAsync(capture)), dispatch(uploadCaptureAsync(capture))]);
  expect(entry()).toMatchObject({
    phase: 'done',
    recordingId: 9,
    url: 'https://w/9',
    visibility: 'company',
    loaded: 100,
  });
  expect(service.createRecording).toHaveBeenCalledTimes(1);
  expect(bridge.cloudIndexSet).toHaveBeenCalledWith({
    savedPath: '/films/a.webm',
    recordingId: 9,
    url: 'https://w/9',
    refresh: true,
  });
});

it('protects clicks in "Not uploaded" when a finished upload disappears and the next captures move up', async () => {
  const phases: unknown[] = [];
  // Records the phase immediately before and after the change that `moveRows` is given. If the
  // upload ended outside `moveRows`, the list would stay empty, or both values would be the same.
  vi.spyOn(movedRows, 'moveRows').mockImplementationOnce((change) => {
    phases.push(entry()?.phase);
    change();
    phases.push(entry()?.phase);
  });
  await dispatch(uploadCaptureAsync(capture));
  expect(phases).toEqual(['processing', 'done']);
});

const refusal = (status: number, code = 'no') => new RecorderApiError(code, 'No.', { status, isFromServer: true });

// Each row changes one stub of the successful upload. The change is a function because the table
// is built before `beforeEach` runs, which would replace the stub again. The last column lists
// only the fields to compare, so the entry may contain others.
it.each<[string, () => unknown, object]>([
  ['the file no longer exists', () => vi.mocked(bridge.describeCapture).mockResolvedValue(null), { reason: 'network' }],
  [
    'the recorder does not accept the file type',
    () => vi.mocked(bridge.describeCapture).mockResolvedValue({ ...file, contentType: null }),
    { reason: 'format' },
  ],
  [
    'the file is one byte larger than the company allows',
    () => vi.mocked(bridge.describeCapture).mockResolvedValue({ ...file, sizeBytes: 10 * 1_048_576 + 1 }),
    { reason: 'size' },
  ],
  [
    'the user has no permission',
    () => vi.mocked(service.createRecording).mockRejectedValue(refusal(403, 'forbidden')),
    { reason: 'auth', message: 'No.' },
  ],
  [
    'the file is too large for the server',
    () => vi.mocked(service.uploadInit).mockRejectedValue(refusal(413)),
    { reason: 'too_large' },
  ],
  [
    'the transfer was interrupted',
    () => vi.mocked(bridge.uploadStart).mockRejectedValue(new Error('reset')),
    { reason: 'network' },
  ],
  [
    'the server could not process the video',
    () =>
      vi.mocked(service.uploadComplete).mockImplementation(async () => {
        // The request itself succeeds here. Only the final status says that the recording is
        // unusable, and this must be enough to make the upload fail.
        recordingFinalStatus.set(9, 'failed');
        return asRecording();
      }),
    { reason: 'server' },
  ],
])('reports why an upload has failed: %s', async (_name, prepare, expected) => {
  prepare();
  await dispatch(uploadCaptureAsync(capture));
  expect(entry()).toMatchObject({ phase: 'failed', ...expected });
});

// The number is the expected count of created recordings over both attempts: 1 when the retry uses
// the first recording again, 2 when it needs another one. The id can't show the difference,
// because the stub of `createRecording` returns 9 each time.
it.each<[string, () => unknown, number]>([
  ['the same recording', () => {}, 1],
  [
    'a new recording if the old one was deleted',
    () => vi.mocked(service.getRecording).mockResolvedValueOnce(asRecording({ deleted: true })),
    2,
  ],
  [
    'a new recording if the old one no longer exists',
    () => vi.mocked(service.getRecording).mockRejectedValueOnce(refusal(404)),
    2,
  ],
])('after a failed upload, uploads the edited capture to %s', async (_, arrange, created) => {
  // Only the first attempt fails. The second one gets the default stub again and can finish.
  vi.mocked(service.uploadComplete).mockRejectedValueOnce(refusal(502));
  await dispatch(uploadCaptureAsync(capture));
  // Runs between the attempts, so that the first one can't use up the response that is meant for
  // the retry.
  arrange();
  // The new id stands for the edited capture. The path stays the same, and so the retry has a way
  // to find the earlier recording.
  await dispatch(uploadCaptureAsync({ ...capture, id: 'c2' }));
  expect(service.createRecording).toHaveBeenCalledTimes(created);
  expect(getState().recorder.uploads.c2).toMatchObject({ phase: 'done', recordingId: 9, url: 'https://w/9' });
});

// The columns after the name are the change to the opened recording, the id that the upload must
// end with, and the number of created recordings. Recording 4 is the opened one; 9 is what
// `createRecording` returns.
it.each([
  ['the recording that it was opened from', {}, 4, 0],
  ['a new recording if somebody has deleted the old one in the meantime', { deleted: true }, 9, 1],
])('when the user edits a capture from the library, uploads it to %s', async (_, change, id, created) => {
  const opened = asRecording({ id: 4, status: 'ready', ...change });
  // Applies to the first request only. Later requests get the default recording 9, which is ready.
  vi.mocked(service.getRecording).mockResolvedValueOnce(opened);
  // Uses the id that it is called with. The default stub would mark recording 9 as ready even when
  // the upload goes to recording 4.
  vi.mocked(service.uploadComplete).mockImplementation(async (_token, recordingId) => {
    recordingFinalStatus.set(Number(recordingId), 'ready');
    return asRecording({ id: recordingId });
  });
  await dispatch(uploadCaptureAsync({ ...capture, replaceRecordingId: 4 }));
  expect(entry()).toMatchObject({ phase: 'done', recordingId: id });
  expect(service.createRecording).toHaveBeenCalledTimes(created);
});

describe('uploading a new version of a screenshot', () => {
  const image = { ...file, contentType: 'image/png' };
  const screenshot = { ...capture, savedPath: '/c/a.png', kind: 'image' as const };
  // The smallest annotations file that these tests need. `marksOf` adds the time of saving, which
  // is how the code tells one set of annotations from another.
  const sidecar = { format: ANNOTATIONS_FORMAT, version: 1, image: { width: 4, height: 3 }, ops: [] };
  const marksOf = (createdAt: string) =>
    JSON.stringify({ ...sidecar, createdAt, original: { dataUrl: 'data:image/png;base64,AA' } });
  // Describes a recording that already has annotations and a preview, so the upload has to replace
  // both instead of just adding them.
  const earlier = {
    status: 'ready',
    has_annotations: true,
    annotations_url: 'https://s/a',
    thumbnail_url: 'https://s/t',
  };

  beforeEach(() => {
    // The image functions are replaced because jsdom can't decode or draw pictures by itself.
    // Without a context, `drawPoster` skips the drawing, but `toBlob` still supplies a blob, so
    // there is a preview to upload.
    vi.stubGlobal('createImageBitmap', async () => ({ width: 4, height: 3 }));
    vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null);
    vi.spyOn(HTMLCanvasElement.prototype, 'toBlob').mockImplementation((give) => give(new Blob(['small'])));
    // The time 'then' also appears in the annotations that `fetchAnnotationsBundle` returns. As
    // long as the two agree, nobody has changed the library's annotations since the last upload,
    // and the user isn't asked.
    const cloud = { recordingId: 9, uploadedAt: file.savedAt, marksAt: 'then' };
    vi.mocked(bridge.describeCapture).mockResolvedValue({ ...image, cloud });
    // By default, the new version has no annotations of its own. `sendAnnotations` then builds a
    // file from the finished picture to replace the old one.
    vi.spyOn(bridge, 'readAnnotationsBundle').mockResolvedValue(null);
    const bytes = new Uint8Array([1, 2, 3]);
    vi.spyOn(bridge, 'readCaptureImage').mockResolvedValue({ bytes, contentType: 'image/png' });
    vi.spyOn(bridge, 'fetchAnnotationsBundle').mockResolvedValue(marksOf('then'));
    // The default answer is no, which cancels the upload. A question that a test doesn't expect
    // therefore can't go unnoticed in a test that expects the phase 'done'.
    vi.spyOn(bridge, 'askToReplace').mockResolvedValue(false);
    vi.mocked(service.getRecording).mockResolvedValue(asRecording({ kind: 'screenshot', ...earlier }));
    vi.spyOn(service, 'uploadThumbnail').mockResolvedValue(asRecording());
    vi.spyOn(service, 'uploadAnnotations').mockResolvedValue(asRecording());
  });

  it('replaces the preview and the annotations of the screenshot’s earlier version', async () => {
    await dispatch(uploadCaptureAsync(screenshot));
    // The upload must neither create a recording nor ask the user.
    expect([service.createRecording, bridge.askToReplace].map((call) => vi.mocked(call).mock.calls)).toEqual([[], []]);
    expect(service.uploadThumbnail).toHaveBeenCalledExactlyOnceWith('t', 9, expect.any(Blob));
    const sent = JSON.parse(vi.mocked(service.uploadAnnotations).mock.lastCall?.[2] ?? '');
    // The empty `ops` and the three bytes from `readCaptureImage` show that the file was built
    // from the finished picture. The old annotations file contains other image data.
    expect(sent).toMatchObject({ ops: [], original: { dataUrl: `data:image/png;base64,${btoa('\x01\x02\x03')}` } });
    // The index must store the same time as the uploaded file. Otherwise the next upload would
    // take the user's own annotations for somebody else's.
    expect(bridge.cloudIndexSet).toHaveBeenCalledWith(expect.objectContaining({ marksAt: sent.createdAt }));
  });

  it('reports a failed upload when the screenshot’s old annotations could not be replaced', async () => {
    vi.mocked(bridge.readAnnotationsBundle).mockResolvedValue(marksOf('now'));
    // An undefined response counts as a failed attempt, so `insist` sends the annotations three
    // times before it gives up.
    vi.mocked(service.uploadAnnotations).mockResolvedValue(undefined);
    // Skips the pauses between the attempts, which would otherwise add up to 0 + 1000 + 4000 ms.
    vi.spyOn(timing, 'sleep').mockResolvedValue();
    await dispatch(uploadCaptureAsync(screenshot));
    expect(entry()).toMatchObject({ phase: 'failed', reason: 'network' });
    // The old image must stay, because others can still see in the old annotations what the new image hides.
    const shown = [service.uploadComplete, service.uploadThumbnail].map((call) => vi.mocked(call).mock.calls);
    expect(shown).toEqual([[], []]);
  });

  it('replaces the old preview even if the screenshot is too large to be read', async () => {
    // The screenshot needs annotations of its own here. Without them, `withoutMarks` would have to
    // read the picture too, and the upload would fail before it reached the preview.
    vi.mocked(bridge.readAnnotationsBundle).mockResolvedValue(marksOf('now'));
    // `readImage` throws on null, and `drawPoster` then continues with an empty canvas. An empty
    // preview is still sent, because keeping the old one could reveal what the new version hides.
    vi.mocked(bridge.readCaptureImage).mockResolvedValue(null);
    await dispatch(uploadCaptureAsync(screenshot));
    expect([entry()?.phase, vi.mocked(service.uploadThumbnail).mock.calls.length]).toEqual(['done', 1]);
  });

  // In the first two rows, the library's annotations have another time than the 'then' of the last
  // upload. In the third row they can't be fetched, so nothing proves that they are unchanged, and
  // the user is asked as well.
  it.each([
    [marksOf('later'), true, 'done'],
    [marksOf('later'), false, 'cancelled'],
    [null, false, 'cancelled'],
  ])(
    'asks the user before it replaces annotations that a colleague may have changed (annotations in the library: %s, user agrees: %s)',
    async (marks, answer, phase) => {
      vi.mocked(bridge.fetchAnnotationsBundle).mockResolvedValue(marks);
      vi.mocked(bridge.askToReplace).mockResolvedValue(answer);
      await dispatch(uploadCaptureAsync(screenshot));
      expect(bridge.askToReplace).toHaveBeenCalledOnce();
      // After a refusal, `uploadInit` must not have been called, which means that no file was
      // sent.
      expect([entry()?.phase, vi.mocked(service.uploadInit).mock.calls.length]).toEqual([phase, answer ? 1 : 0]);
    },
  );

  it('stops an upload when another user signs in', async () => {
    vi.spyOn(timing, 'sleep').mockResolvedValue();
    // Changes the user during the first attempt and reports that attempt as failed, so that
    // `insist` would normally try again. `sendAnnotations` calls `ownToken` for each attempt, not
    // once for all of them.
    vi.mocked(service.uploadAnnotations).mockImplementation(async () => {
      endSession();
      dispatch(authSliceActions.setCredentials({ sessionId: 'other', currentUserId: 8, isLoggedIn: true }));
      return undefined;
    });
    await dispatch(uploadCaptureAsync(screenshot));
    const sent = [service.uploadAnnotations, service.uploadComplete, service.uploadThumbnail];
    // Collects the tokens from the calls of all three requests. The single 't' shows that neither
    // a repeated nor a later request was sent, not even with the token of the new user.
    expect(sent.flatMap((call) => vi.mocked(call).mock.calls.map(([token]) => token))).toEqual(['t']);
  });

  it('two uploads of the same screenshot do not wait for each other forever', async () => {
    // The ids differ, so these are two separate uploads, but both use the same file and the same
    // recording. If they blocked each other, `Promise.all` would never settle and the test would
    // time out.
    const states = ['c1', 'c2'].map((id) => dispatch(uploadCaptureAsync({ ...screenshot, id })));
    await Promise.all(states);
    expect(vi.mocked(service.uploadComplete).mock.calls).toHaveLength(2);
  });

  it('asks the user before it replaces annotations that were uploaded from another copy of the screenshot', async () => {
    await dispatch(uploadCaptureAsync(screenshot));
    // What the first upload sent is now in the library. Its time is the `savedAt` of the first
    // screenshot, because that had no annotations of its own.
    const covered = vi.mocked(service.uploadAnnotations).mock.lastCall?.[2] ?? '';
    vi.mocked(bridge.fetchAnnotationsBundle).mockResolvedValue(covered);
    // Both the path and the time differ from the first screenshot. `areOwnAnnotations` therefore
    // finds no match: the times are different, `sentAnnotations` names '/c/a.png' instead of
    // '/c/b.png', and the copy has no annotations file to compare.
    const copy = { ...screenshot, id: 'c2', savedPath: '/c/b.png', savedAt: '2026-01-02T10:00:00Z' };
    await dispatch(uploadCaptureAsync({ ...copy, replaceRecordingId: 9 }));
    expect(bridge.askToReplace).toHaveBeenCalledOnce();
  });

  it.each([
    ['annotations', marksOf('now')],
    ['an image without annotations', null],
  ])(
    'after an interrupted upload, the retry replaces %s from the first attempt without asking the user',
    async (_, own) => {
      vi.mocked(bridge.readAnnotationsBundle).mockResolvedValue(own);
      // The first attempt breaks off after the annotations were sent, because old annotations are
      // replaced before `uploadComplete` is called.
      vi.mocked(service.uploadComplete).mockRejectedValueOnce(new Error('quit'));
      await dispatch(uploadCaptureAsync(screenshot));
      // From now on, the library contains what the first attempt sent, while the host still
      // reports the time 'then'. Without a check for own annotations, this would look like a
      // colleague's change.
      vi.mocked(bridge.fetchAnnotationsBundle).mockResolvedValue(
        vi.mocked(service.uploadAnnotations).mock.lastCall?.[2] ?? '',
      );
      // Imitates a restart of the app, after which the map is empty. The annotations must then be
      // recognised by their time alone: 'now' is also in the local annotations file, and a file
      // without annotations carries the capture's `savedAt`.
      sentAnnotations.clear();
      await dispatch(uploadCaptureAsync(screenshot));
      expect([entry()?.phase, vi.mocked(bridge.askToReplace).mock.calls]).toEqual(['done', []]);
    },
  );
});

it('shows where a capture was saved if the recorder was disabled while the user was editing the capture', async () => {
  dispatch(featureEnabledSet(false));
  const say = vi.spyOn(toast, 'showToast').mockReturnValue('');
  await dispatch(handleUploadRequest({ savedPath: '/films/a.webm', kind: 'video' }));
  // The notice is identified by the path, not by 'c1' as in the successful uploads.
  expect(notices().at(-1)).toEqual({ phase: 'failed', id: '/films/a.webm', kind: 'video', reason: 'off' });
  // Sending to a chat depends on the recorder too. It returns false and explains the reason in a
  // toast.
  expect(await dispatch(openCaptureSendToChat({ savedPath: '/films/a.webm', kind: 'video' }))).toBe(false);
  expect(say).toHaveBeenCalledExactlyOnceWith('recorder_send_to_chat_not_uploaded', 'error', expect.anything());
});

it('deletes the new recording if the user has cancelled the upload before the server responded', async () => {
  // The empty function is only a start value. The executor of the promise below runs at once and
  // replaces it, so the test can decide when the server responds.
  let respond = (_created: { recording: Recording; existing: boolean }) => {};
  vi.mocked(service.createRecording).mockReturnValue(
    new Promise((resolve) => {
      respond = resolve;
    }),
  );
  const running = dispatch(uploadCaptureAsync(capture));
  // The upload must not be stopped before the request was sent. Otherwise there would be no
  // recording to delete.
  await vi.waitFor(() => expect(service.createRecording).toHaveBeenCalled());
  stopUploadRun('c1');
  const before = entry();
  respond({ recording: asRecording(), existing: false });
  await running;
  expect(service.deleteRecording).toHaveBeenCalledWith('t', 9);
  expect(service.uploadInit).not.toHaveBeenCalled();
  // `toBe` compares the identity of the object, so the late response must not have changed the
  // entry at all.
  expect(entry()).toBe(before);
});

it('shows an upload as cancelled, not as failed, after a sign-out', async () => {
  // The session ends during the transfer, although the transfer itself succeeds.
  vi.mocked(bridge.uploadStart).mockImplementation(async () => endSession());
  await dispatch(uploadCaptureAsync(capture));
  // The phase stays as it was when the session ended. Only the notice to the host reports the end
  // of the upload.
  expect(entry()?.phase).toBe('uploading');
  expect(notices()).toEqual([{ phase: 'cancelled', id: 'c1' }]);
});

it('copies the link of a recording before its upload has ended', async () => {
  await dispatch(uploadSavedPathToRecorder('/films/a.webm', 'video', 1500));
  // The second notice comes while the upload is still running, and `early` in the last one says
  // that the link was copied beforehand. The visibility is still that of the created recording.
  // The clipboard is written only once, although two notices mention the link.
  expect(notices()).toEqual([
    { phase: 'begin', id: 'c1', kind: 'video' },
    { phase: 'link-copied', id: 'c1', kind: 'video', link: 'private' },
    { phase: 'copied', id: 'c1', kind: 'video', link: 'private', early: true },
  ]);
  expect(platform.clipboard.writeText).toHaveBeenCalledExactlyOnceWith('https://w/9');
});

it('says that a private video becomes visible to the company when it is sent to a chat', async () => {
  await dispatch(uploadSavedPathToRecorder('/films/a.webm', 'video', 1500, undefined, { roomId: 4 }));
  // The previous test has the same stubs and gets 'private', so it is the chat room that makes the
  // difference here.
  expect(notices().at(-1)).toEqual({ phase: 'copied', id: 'c1', kind: 'video', link: 'company', early: true });
});

it('if a capture is already being uploaded, waits for that upload and then copies the link', async () => {
  // Switches off the early copying of links. The last notice therefore has no `early`, and its
  // visibility comes from the finished upload.
  localStorage.setItem('capture-copy-link-early', 'false');
  // Isn't awaited yet, so that the next call finds this upload still running.
  const other = dispatch(uploadCaptureAsync(capture));
  await dispatch(uploadSavedPathToRecorder('/films/a.webm', 'video'));
  await other;
  expect(notices().at(-1)).toEqual({ phase: 'copied', id: 'c1', kind: 'video', link: 'company' });
});

it('after a failed upload, opens the editor again and reports that the copied link does not work', async () => {
  vi.mocked(bridge.uploadStart).mockRejectedValue(new Error('reset'));
  const sendTo = { roomId: 4, roomName: '#launch' };
  await dispatch(handleUploadRequest({ savedPath: '/films/a.webm', kind: 'video', sendTo }));
  // `early` tells the host that the user already has a link, which now leads to a recording
  // without a file.
  expect(notices().at(-1)).toEqual({ phase: 'failed', id: 'c1', kind: 'video', reason: 'network', early: true });
  // The chat room must reach the editor unchanged, so that a retry can still send the capture
  // there.
  expect(screencapture.openVideoEditor).toHaveBeenCalledWith(
    expect.objectContaining({
      path: '/films/a.webm',
      name: 'a.webm',
      retryUpload: true,
      recorderEnabled: true,
      sendTo,
    }),
  );
});

it('does not upload a long video if another user signs in while the file is being read', async () => {
  // The user changes while the host describes the file, which is before the first request to the
  // server.
  vi.mocked(bridge.describeCapture).mockImplementation(async () => {
    endSession();
    dispatch(authSliceActions.setCredentials({ sessionId: 'other', currentUserId: 8, isLoggedIn: true }));
    return file;
  });
  await dispatch(uploadSavedPathToRecorder('/films/a.webm', 'video'));
  expect(service.createRecording).not.toHaveBeenCalled();
  expect(notices()).toEqual([{ phase: 'failed', id: '/films/a.webm', kind: 'video', reason: 'auth' }]);
});

it('an upload that begins during a sign-out does not continue in the next user’s account', async () => {
  // The first user's session has already ended when the upload begins, so only the next user's sign-in is simulated
  // here.
  vi.mocked(bridge.describeCapture).mockImplementation(async () => {
    dispatch(authSliceActions.setCredentials({ sessionId: 'other', currentUserId: 8, isLoggedIn: true }));
    return file;
  });
  await dispatch(uploadCaptureAsync(capture));
  expect(service.createRecording).not.toHaveBeenCalled();
});

it('before an upload, loads the recorder’s configuration if it is missing', async () => {
  // Null means that it isn't known yet whether the recorder is enabled, in contrast to false in
  // the test of the disabled recorder.
  dispatch(featureEnabledSet(null));
  const config = { enabled: true, settings: null, preferences: null, capabilities: { upload: true } };
  vi.spyOn(service, 'getConfig').mockResolvedValue(config);
  await dispatch(uploadSavedPathToRecorder('/films/a.webm', 'video'));
  expect(notices()).toContainEqual(expect.objectContaining({ phase: 'copied' }));

  dispatch(featureEnabledSet(null));
  // Now the configuration can't be loaded. This must count as a network failure and not as a
  // disabled recorder, whose reason would be 'off'.
  vi.mocked(service.getConfig).mockResolvedValue(undefined);
  // Removes the notices of the first upload, because the list below is compared as a whole.
  vi.mocked(bridge.notifyQuickSaveOutcome).mockClear();
  await dispatch(uploadSavedPathToRecorder('/films/a.webm', 'video'));
  expect(notices()).toEqual([
    expect.objectContaining({ phase: 'begin' }),
    expect.objectContaining({ phase: 'failed', reason: 'network' }),
  ]);
  // Counts the calls of both uploads: only the failed one may open the editor.
  expect(screencapture.openVideoEditor).toHaveBeenCalledTimes(1);
});

it('shows a toast about a failed upload only when the Clips panel is closed', async () => {
  const say = vi.spyOn(toast, 'showToast').mockReturnValue('');
  vi.mocked(bridge.uploadStart).mockRejectedValue(new Error('cut off'));
  dispatch(navigationSliceActions.toggleClipsPanel(true));
  await dispatch(uploadFromPanel(capture));
  expect(say).not.toHaveBeenCalled();
  dispatch(navigationSliceActions.toggleClipsPanel(false));
  await dispatch(uploadFromPanel(capture));
  // The call count covers both failed uploads, so the toast can only come from the second one. Its
  // text begins with the file name, which tells the user which capture is meant.
  expect(say).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/^a\.webm: The upload was interrupted/), 'error');
});
