// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeEach, expect, it, vi } from 'vitest';
import { DAY_MS } from '../../common/durations';
import { authSliceActions } from '../auth/authSlice';
import { sendRecordingToChatsAsync } from '../conversation/forward/sendRecordingToRooms';
import { platform } from '../foundation/platform/platform';
import { endSession } from '../foundation/session/sessionLife';
import { store } from '../foundation/store/store';
import { settle } from '../foundation/testing/settle';
import * as toast from '../foundation/utils/showToast';
import { recordingFinalStatus } from './captureUploadRuns';
import { pendingJobsOf, savePendingJob } from './pendingJobs';
import { configLoaded, featureEnabledSet, uploadCompleted, uploadStarted } from './recorderSlice';
import { resumePendingJobs } from './resumePendingJobs';
import type { Recording } from './service/recorderRecords';
import { recorderService as service } from './service/recorderService';
import { uploadSavedPathToRecorder } from './upload/uploadSavedPathToRecorder';

const { dispatch } = store;
/**
 * What the mocked bridge reports for a capture. Its ID 'c' is also the key of the upload in the
 * store.
 */
const file = { id: 'c', savedAt: '2026-01-01T10:00:00Z', sizeBytes: 9, contentType: 'video/webm', checksum: 'x' };
const recording = { id: 9, status: 'ready', visibility: 'company', web_url: 'https://w/9' } as Recording;

/** Simulates a restart of the app in which this user is signed in. */
function start(currentUserId: number): void {
  // Ends the old session and resets the state before signing in. The tests rely on stored jobs
  // outliving this, as `pendingJobsOf` reads them from storage and not from the store.
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId, isLoggedIn: true }));
  dispatch(featureEnabledSet(true));
  const capabilities = { upload: true, sendToChat: true } as never;
  dispatch(configLoaded({ settings: null, preferences: null, capabilities }));
}

beforeEach(() => {
  vi.restoreAllMocks();
  // Stored jobs would otherwise leak into the next test.
  localStorage.clear();
  vi.spyOn(toast, 'showToast').mockReturnValue('');
  vi.spyOn(platform.recorderBridge, 'describeCapture').mockResolvedValue(file);
  vi.spyOn(platform.recorderBridge, 'cloudIndexSet').mockResolvedValue();
  // By default, the server already has a ready recording for the capture. The first test overrides
  // this to force a real upload.
  vi.spyOn(service, 'createRecording').mockResolvedValue({ recording, existing: true });
  vi.spyOn(service, 'getRecording').mockResolvedValue(recording);
  vi.spyOn(service, 'sendToChat').mockResolvedValue(undefined as never);
});

it('after a restart, finishes an interrupted upload whose link was already copied', async () => {
  start(7);
  // Each start of an upload replaces `end` with its own resolver. The call of `end` further down
  // therefore finishes the second upload, while the first stays unfinished, as after a killed app.
  let end = (_response: unknown) => {};
  const running = () =>
    new Promise((resolve) => {
      end = resolve;
    });
  const upload = vi.spyOn(platform.recorderBridge, 'uploadStart').mockImplementation(running);
  const tell = vi.spyOn(platform.recorderBridge, 'notifyQuickSaveOutcome').mockReturnValue();
  vi.spyOn(service, 'uploadComplete').mockImplementation(async () => {
    // Stores the final status before the answer, so that code looking for it afterwards finds
    // 'ready'.
    recordingFinalStatus.set(9, 'ready');
    return recording;
  });
  vi.spyOn(platform.clipboard, 'writeText').mockReturnValue(undefined as never);
  const slot = { signedBlobId: 'b', url: 'https://s/1', headers: {}, expiresAt: null };
  vi.spyOn(service, 'uploadInit').mockResolvedValue(slot);
  vi.mocked(service.createRecording).mockResolvedValue({
    recording: { ...recording, status: 'created' },
    existing: false,
  });
  void dispatch(uploadSavedPathToRecorder('/c/a.webm', 'video'));
  await vi.waitFor(() => expect(upload).toHaveBeenCalledOnce());
  // A copy of the storage in the middle of the upload. It is put back after `start`, so that
  // whatever ending the session changes there doesn't count: a killed app gets no chance to clean
  // up.
  const atQuit = { ...localStorage };

  start(7);
  Object.assign(localStorage, atQuit);
  dispatch(resumePendingJobs());
  await vi.waitFor(() => expect(upload).toHaveBeenCalledTimes(2));
  // The resumed upload must use the same capture ID and path as the interrupted one.
  expect(upload.mock.lastCall?.[0]).toMatchObject({ uploadId: 'c', savedPath: '/c/a.webm' });

  end({});
  await vi.waitFor(() =>
    expect(tell).toHaveBeenLastCalledWith(expect.objectContaining({ phase: 'copied', id: 'c', early: true })),
  );
  // A third start after the success must find nothing to do. `settle` gives a wrongly resumed
  // upload time to show up before the calls are counted.
  start(7);
  dispatch(resumePendingJobs());
  await settle();
  expect(upload).toHaveBeenCalledTimes(2);
});

it('after a restart, finishes sending a video to a chat, but only if the same user is signed in', async () => {
  start(7);
  dispatch(uploadStarted({ captureId: 'c', savedPath: '/c/a.webm', total: 9 }));
  // Not awaited, because the upload of 'c' doesn't finish before the simulated restart.
  void dispatch(sendRecordingToChatsAsync('/c/a.webm', [5], { note: 'See' }));

  // Jobs belong to an account, so `pendingJobsOf` gives user 8 none of user 7's.
  start(8);
  dispatch(resumePendingJobs());
  await vi.waitFor(() => expect(service.sendToChat).not.toHaveBeenCalled());
  start(7);
  // Resuming twice in a row must still send the video once.
  dispatch(resumePendingJobs());
  dispatch(resumePendingJobs());
  await vi.waitFor(() => expect(toast.showToast).toHaveBeenCalledWith(expect.stringContaining('Sent'), 'success'));
  expect(service.sendToChat).toHaveBeenCalledExactlyOnceWith(
    't',
    9,
    expect.objectContaining({ roomId: 5, note: 'See' }),
  );

  start(7);
  dispatch(resumePendingJobs());
  // The single call belongs to user 7's first resume. A second one would mean that the finished
  // job was still stored.
  expect(platform.recorderBridge.describeCapture).toHaveBeenCalledTimes(1);
});

it('sends a video only once if the user sends it to the same chat twice during its upload', async () => {
  start(7);
  dispatch(uploadStarted({ captureId: 'c', savedPath: '/c/a.webm', total: 9 }));
  // Both sends start while the upload is running, and its completion lets them continue. Each
  // reports one sent message, although the server is called once for both.
  const sends = [1, 2].map(() => dispatch(sendRecordingToChatsAsync('/c/a.webm', [5])));
  dispatch(uploadCompleted({ captureId: 'c', recordingId: 9, url: 'https://w/9' }));
  expect(await Promise.all(sends)).toMatchObject([{ sent: 1 }, { sent: 1 }]);
  expect(service.sendToChat).toHaveBeenCalledOnce();
  expect(pendingJobsOf(store.getState())).toEqual([]);
});

it('asks the user before it sends a video whose upload was interrupted days ago', async () => {
  start(7);
  // Fakes only `Date`, so that promises and timers keep working. `savePendingJob` takes
  // `promisedAt` from the clock, so the job must be saved before the real time returns. It is then
  // three days old.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 3 * DAY_MS });
  savePendingJob(store.getState(), { id: 'p', savedPath: '/c/a.webm', roomIds: [5], options: { note: 'See' } });
  vi.useRealTimers();
  dispatch(resumePendingJobs());
  await vi.waitFor(() => expect(toast.showToast).toHaveBeenCalled());
  const [words, , options] = vi.mocked(toast.showToast).mock.lastCall ?? [];
  expect(words).toContain('a.webm');
  // Gives an unwanted upload or message time to happen before the test checks that there was none.
  await settle();
  expect([service.createRecording, service.sendToChat].map((call) => vi.mocked(call).mock.calls)).toEqual([[], []]);
  // The toast's button opens the forward dialog with the stored path and comment, so the user
  // decides whether to send.
  options?.action?.onClick();
  const dialog = { source: { kind: 'capture', savedPath: '/c/a.webm' }, note: 'See' };
  expect(store.getState().messageActions.forward).toMatchObject(dialog);
});

it('keeps the comment if a video can’t be sent after a restart', async () => {
  start(7);
  savePendingJob(store.getState(), { id: 'p', savedPath: '/c/a.webm', roomIds: [5], options: { note: 'See' } });
  // Without a description of the capture, the job can't be finished and ends in an error toast.
  // The button of that toast must bring the comment back.
  vi.mocked(platform.recorderBridge.describeCapture).mockResolvedValue(null);
  dispatch(resumePendingJobs());
  await vi.waitFor(() => expect(vi.mocked(toast.showToast).mock.lastCall?.[1]).toBe('error'));
  vi.mocked(toast.showToast).mock.lastCall?.[2]?.action?.onClick();
  expect(store.getState().messageActions.forward).toMatchObject({ note: 'See' });
});

it('tries again to replace a shared screenshot by its edited version, even if the upload was interrupted days ago', async () => {
  start(7);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 3 * DAY_MS });
  // With no rooms, this job is only an upload, and its ID is the capture's. It is as old as the
  // job in the test about asking the user, but here it must resume without a question.
  savePendingJob(store.getState(), { id: 'c', savedPath: '/c/a.png', roomIds: [], options: { replaceRecordingId: 9 } });
  vi.useRealTimers();
  // Each attempt gets as far as `uploadInit` and fails there. The second start must try again,
  // which shows that a failure like this doesn't delete the job.
  const upload = vi.spyOn(service, 'uploadInit').mockRejectedValue(new Error('enough'));
  vi.spyOn(platform.recorderBridge, 'notifyQuickSaveOutcome').mockReturnValue();
  dispatch(resumePendingJobs());
  await vi.waitFor(() => expect(upload).toHaveBeenCalledWith('t', 9, expect.anything()));
  await vi.waitFor(() => expect(store.getState().recorder.uploads.c?.phase).toBe('failed'));
  // Lets the failed attempt finish its remaining work before the next restart.
  await settle();
  start(7);
  dispatch(resumePendingJobs());
  await vi.waitFor(() => expect(upload).toHaveBeenCalledTimes(2));
  await vi.waitFor(() => expect(store.getState().recorder.uploads.c?.phase).toBe('failed'));
  await settle();
  // The recording to replace was deleted on another device, so the capture must not be uploaded.
  vi.mocked(service.getRecording).mockResolvedValue({ ...recording, deleted: true });
  start(7);
  dispatch(resumePendingJobs());
  // The job is dropped, not retried. The check below covers all three starts: a new recording must
  // never be created in place of the one to replace.
  await vi.waitFor(() => expect(pendingJobsOf(store.getState())).toEqual([]));
  expect(service.createRecording).not.toHaveBeenCalled();
});

it('remembers an unsent video even if the app is killed before localStorage is written to disk', async () => {
  start(7);
  savePendingJob(store.getState(), { id: 'p', savedPath: '/c/a.webm', roomIds: [5], options: {} });
  // Lets asynchronous writes finish before localStorage is emptied. Otherwise there might be
  // nothing to restore from.
  await settle();
  localStorage.clear();
  // Makes the import below load a fresh `persistentStorage`, as a new start of the app would.
  // Waiting for `restored` is needed before the jobs are read.
  vi.resetModules();
  const { persistentStorage } = await import('../foundation/session/persistentStorage');
  await persistentStorage.restored();
  expect(pendingJobsOf(store.getState())).toMatchObject([{ id: 'p', roomIds: [5] }]);
});
