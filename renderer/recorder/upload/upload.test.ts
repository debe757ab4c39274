// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { platform } from '../../foundation/platform/platform';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { recordingFinalStatus, stopUploadRun } from '../captureUploadRuns';
import { configLoaded, featureEnabledSet } from '../recorderSlice';
import { RecorderApiError } from '../service/RecorderApiError';
import type { Recording } from '../service/recorderRecords';
import { recorderService as service } from '../service/recorderService';
import { uploadCaptureAsync } from './uploadCaptureAsync';
import { uploadSavedPathToRecorder } from './uploadSavedPathToRecorder';

const { dispatch, getState } = store;
const { recorderBridge: bridge, screencapture } = platform;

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
const asRecording = (change = {}) => ({ ...recording, ...change }) as Recording;
const entry = () => getState().recorder.uploads.c1;
const notices = () => vi.mocked(bridge.notifyQuickSaveOutcome).mock.calls.map(([notice]) => notice);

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
  const settings = { maxUploadSizeMb: 10 } as never;
  dispatch(configLoaded({ settings, preferences: null, capabilities: { ...capabilities, handoffs: [] } }));

  vi.spyOn(bridge, 'describeCapture').mockResolvedValue(file);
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
  vi.spyOn(service, 'uploadComplete').mockImplementation(async () => {
    recordingFinalStatus.set(9, 'ready');
    return asRecording({ visibility: 'company' });
  });
  vi.spyOn(service, 'getRecording').mockResolvedValue(asRecording({ status: 'ready' }));
  vi.spyOn(service, 'deleteRecording').mockResolvedValue();
});

it('brings a capture to the recorder once, also for two who ask for it', async () => {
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

const refusal = (status: number, code = 'no') => new RecorderApiError(code, 'No.', { status, isFromServer: true });

it.each<[string, () => unknown, object]>([
  ['a file that is gone', () => vi.mocked(bridge.describeCapture).mockResolvedValue(null), { reason: 'network' }],
  [
    'a type that the recorder does not take',
    () => vi.mocked(bridge.describeCapture).mockResolvedValue({ ...file, contentType: null }),
    { reason: 'format' },
  ],
  [
    'one byte more than the company takes',
    () => vi.mocked(bridge.describeCapture).mockResolvedValue({ ...file, sizeBytes: 10 * 1_048_576 + 1 }),
    { reason: 'size' },
  ],
  [
    'a right that is missing',
    () => vi.mocked(service.createRecording).mockRejectedValue(refusal(403, 'forbidden')),
    { reason: 'auth', message: 'No.' },
  ],
  [
    'a file too large for the server',
    () => vi.mocked(service.uploadInit).mockRejectedValue(refusal(413)),
    { reason: 'too_large' },
  ],
  [
    'a transfer that breaks off',
    () => vi.mocked(bridge.uploadStart).mockRejectedValue(new Error('reset')),
    { reason: 'network' },
  ],
  [
    'a film that the server cannot read',
    () =>
      vi.mocked(service.uploadComplete).mockImplementation(async () => {
        recordingFinalStatus.set(9, 'failed');
        return asRecording();
      }),
    { reason: 'server' },
  ],
])('tells of %s', async (_name, prepare, expected) => {
  prepare();
  await dispatch(uploadCaptureAsync(capture));
  expect(entry()).toMatchObject({ phase: 'failed', ...expected });
});

it('takes back the recording of an upload that was stopped before the server had answered', async () => {
  let answer = (_created: { recording: Recording; existing: boolean }) => {};
  vi.mocked(service.createRecording).mockReturnValue(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  const running = dispatch(uploadCaptureAsync(capture));
  await vi.waitFor(() => expect(service.createRecording).toHaveBeenCalled());
  stopUploadRun('c1');
  const before = entry();
  answer({ recording: asRecording(), existing: false });
  await running;
  expect(service.deleteRecording).toHaveBeenCalledWith('t', 9);
  expect(service.uploadInit).not.toHaveBeenCalled();
  expect(entry()).toBe(before);
});

it('says nothing more of an upload whose person has signed out', async () => {
  vi.mocked(bridge.uploadStart).mockImplementation(async () => endSession());
  await dispatch(uploadCaptureAsync(capture));
  expect(entry()?.phase).toBe('uploading');
  expect(notices()).toEqual([{ phase: 'cancelled', id: 'c1' }]);
});

it('leaves the link on the clipboard as soon as there is one', async () => {
  await dispatch(uploadSavedPathToRecorder('/films/a.webm', 'video', 1500));
  expect(notices()).toEqual([
    { phase: 'begin', id: 'c1', kind: 'video' },
    { phase: 'link-copied', id: 'c1', kind: 'video', link: 'private' },
    { phase: 'copied', id: 'c1', kind: 'video', link: 'private', early: true },
  ]);
  expect(platform.clipboard.writeText).toHaveBeenCalledExactlyOnceWith('https://w/9');
});

it('copies the link after the upload for those who want it so, and for who joins a running one', async () => {
  localStorage.setItem('capture-copy-link-early', 'false');
  const other = dispatch(uploadCaptureAsync(capture));
  await dispatch(uploadSavedPathToRecorder('/films/a.webm', 'video'));
  await other;
  expect(notices().at(-1)).toEqual({ phase: 'copied', id: 'c1', kind: 'video', link: 'company' });
});

it('opens the editor again when the upload has failed, with the link that is dead now', async () => {
  vi.mocked(bridge.uploadStart).mockRejectedValue(new Error('reset'));
  await dispatch(uploadSavedPathToRecorder('/films/a.webm', 'video'));
  expect(notices().at(-1)).toEqual({ phase: 'failed', id: 'c1', kind: 'video', reason: 'network', early: true });
  expect(screencapture.openVideoEditor).toHaveBeenCalledWith(
    expect.objectContaining({ path: '/films/a.webm', name: 'a.webm', retryUpload: true, recorderEnabled: true }),
  );
});
