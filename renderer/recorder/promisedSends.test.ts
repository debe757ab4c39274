// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../auth/authSlice';
import { sendRecordingToChatsAsync } from '../conversation/forward/sendRecordingToRooms';
import { platform } from '../foundation/platform/platform';
import { endSession } from '../foundation/session/sessionLife';
import { store } from '../foundation/store/store';
import * as toast from '../foundation/utils/showToast';
import { keepPromisedSends } from './keepPromisedSends';
import { configLoaded, featureEnabledSet, uploadStarted } from './recorderSlice';
import type { Recording } from './service/recorderRecords';
import { recorderService as service } from './service/recorderService';

const { dispatch } = store;
const file = { id: 'c', savedAt: '2026-01-01T10:00:00Z', sizeBytes: 9, contentType: 'video/webm', checksum: 'x' };
const recording = { id: 9, status: 'ready', visibility: 'company', web_url: 'https://w/9' } as Recording;

/** As the client stands after its start. */
function start(currentUserId: number): void {
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId, isLoggedIn: true }));
  dispatch(featureEnabledSet(true));
  const capabilities = { upload: true, sendToChat: true } as never;
  dispatch(configLoaded({ settings: null, preferences: null, capabilities }));
}

beforeEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
  vi.spyOn(toast, 'showToast').mockReturnValue('');
  vi.spyOn(platform.recorderBridge, 'describeCapture').mockResolvedValue(file);
  vi.spyOn(platform.recorderBridge, 'cloudIndexSet').mockResolvedValue();
  // The server already has this recording and it is ready, so the next run can go on to the
  // sending without a real upload.
  vi.spyOn(service, 'createRecording').mockResolvedValue({ recording, existing: true });
  vi.spyOn(service, 'getRecording').mockResolvedValue(recording);
  vi.spyOn(service, 'sendToChat').mockResolvedValue(undefined as never);
});

it('sends in the next run what was promised in one that ended during the upload, once and for that person', async () => {
  start(7);
  // No `uploadCompleted` follows in this run, so the message stays a promise. For the same reason,
  // the call below isn't awaited.
  dispatch(uploadStarted({ captureId: 'c', savedPath: '/c/a.webm', total: 9 }));
  void dispatch(sendRecordingToChatsAsync('/c/a.webm', [5], { note: 'See' }));

  // Another person signs in on the same device. The entry carries the account of user 7, and
  // `promisesTo` filters by account.
  start(8);
  dispatch(keepPromisedSends());
  await vi.waitFor(() => expect(service.sendToChat).not.toHaveBeenCalled());
  start(7);
  // The second call comes while the first is still at work and must not lead to a second message.
  dispatch(keepPromisedSends());
  dispatch(keepPromisedSends());
  // The success toast marks the end of the sending, so the count below is final.
  await vi.waitFor(() => expect(toast.showToast).toHaveBeenCalledWith(expect.stringContaining('Sent'), 'success'));
  expect(service.sendToChat).toHaveBeenCalledExactlyOnceWith(
    't',
    9,
    expect.objectContaining({ roomId: 5, note: 'See' }),
  );

  // A further restart finds no entry, because the successful send has deleted it. The single
  // `describeCapture` call counts for the whole test, so it also shows that nothing was started
  // for user 8.
  start(7);
  dispatch(keepPromisedSends());
  expect(platform.recorderBridge.describeCapture).toHaveBeenCalledTimes(1);
});
