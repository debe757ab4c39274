// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { bootstrapLoaded } from '../../bootstrap/desktopBootstrapSlice';
import { platform } from '../../foundation/platform/platform';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import * as toast from '../../foundation/utils/showToast';
import * as notification from '../../notifications/showNotification';
import { recordingFinalStatus } from '../captureUploadRuns';
import { cloudLoaded, featureEnabledSet } from '../recorderSlice';
import { disabledRecorder } from '../service/recorderConfig';
import type { Recording } from '../service/recorderRecords';
import { recorderService as service } from '../service/recorderService';
import { bootstrapRecorder } from './bootstrapRecorder';
import { toRecorderSettings } from './recorderConfigRecords';
import { receiveFirstView, receiveRecordingStatus } from './recorderInbox';

const { dispatch, getState } = store;

// Signs user 7 in afresh for each test. Some state lives in module variables outside the store,
// such as the bootstrap promise and the set of announced transcripts. Resetting the store can't
// clear these, so the session is ended first.
beforeEach(() => {
  vi.restoreAllMocks();
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
});

it('two simultaneous calls load the recorder’s configuration only once', async () => {
  const config = { ...disabledRecorder, enabled: true, capabilities: { upload: true } };
  vi.spyOn(service, 'getConfig').mockResolvedValue(config);
  // The second call is made before the first one's request has an answer. It therefore finds the
  // first one's promise in `recorderBootstrapInFlight` and returns it, and `getConfig` runs once.
  await Promise.all([dispatch(bootstrapRecorder()), dispatch(bootstrapRecorder())]);
  expect(service.getConfig).toHaveBeenCalledTimes(1);
  // `realtime` becomes true only when the recorder is enabled and a user ID was found, so this
  // also checks that the push subscription was set up.
  expect(getState().recorder).toMatchObject({ featureEnabled: true, capabilities: { upload: true }, realtime: true });

  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // The session ends while the request is still running. `boot` must then drop the answer,
  // although it says that the recorder is enabled, and `featureEnabled` stays null.
  vi.mocked(service.getConfig).mockImplementation(async () => {
    endSession();
    return config;
  });
  await dispatch(bootstrapRecorder());
  expect(getState().recorder.featureEnabled).toBeNull();
});

it('if the server’s first response says that the user has no recorder, disables it without another request', async () => {
  const ask = vi.spyOn(service, 'getConfig');
  const tell = vi.spyOn(platform.ipc, 'send').mockReturnValue();
  // Null means that the server knows of no recorder for this user. A missing section would lead to
  // a request instead.
  dispatch(bootstrapLoaded({ apps: { recorder: null } } as never));
  await dispatch(bootstrapRecorder());
  expect([getState().recorder.featureEnabled, ask.mock.calls.length]).toEqual([false, 0]);
  expect(tell).toHaveBeenCalledWith('tray:clips-enabled', false);
});

it('replaces invalid settings of the recorder by safe defaults', () => {
  // 0 days isn't positive and becomes 30, 'team' becomes 'private', and the missing download
  // setting counts as allowed.
  const settings = toRecorderSettings({ public_link_max_days: 0, default_visibility: 'team' });
  expect(settings).toMatchObject({ publicLinkMaxDays: 30, defaultVisibility: 'private', allowDownloads: true });
});

it('when a recording is ready, adds it to the library and announces its transcript only once', async () => {
  const say = vi.spyOn(toast, 'showToast').mockReturnValue('');
  const whole = { id: 5, status: 'ready', title: 'A', thumbnail_url: 'https://s/p' } as Recording;
  const deleted = { ...whole, id: 6, deleted: true };
  const read = vi
    .spyOn(service, 'getRecording')
    .mockImplementation(async (_token, id) => (id === whole.id ? whole : deleted));
  const event = { recording_id: 5, status: 'ready', title: 'A', has_transcript: true };
  dispatch(receiveRecordingStatus(event));
  // The library hasn't been loaded yet, so the first event reads nothing, but it already announces
  // the transcript. Once the library is loaded, the same event reads recording 5 without a second
  // announcement.
  expect(getState().recorder.cloud.items).toEqual([]);
  dispatch(cloudLoaded({ items: [], cursor: null }));
  dispatch(receiveRecordingStatus(event));
  dispatch(receiveRecordingStatus({ recording_id: '5' }));
  dispatch(receiveRecordingStatus({ recording_id: 6, status: 'ready' }));
  expect(recordingFinalStatus.get(5)).toBe('ready');
  expect(say).toHaveBeenCalledExactlyOnceWith('recorder_transcript_ready', 'success');
  await vi.waitFor(() => expect(getState().recorder.cloud.items).toEqual([whole]));
  // One read is for recording 5 and one for recording 6, whose answer says that it's deleted and
  // which must stay out of the library. The payload without a status must not cause a third.
  expect(read).toHaveBeenCalledTimes(2);
});

it('when somebody watches the user’s recording for the first time, shows a notification that opens the recording', () => {
  const show = vi.spyOn(notification, 'showNotification').mockReturnValue();
  dispatch(featureEnabledSet(true));
  dispatch(receiveFirstView({ recording_id: 5, title: 'A', watcher: null }));
  const [request] = show.mock.calls[0] ?? [];
  expect(request).toMatchObject({ title: 'Someone watched A', enableReply: false, markAsRead: false });
  // Runs what a click on the notification would run.
  request?.callback?.();
  expect(getState()).toMatchObject({ navigation: { showClipsPanel: true }, recorder: { viewerRequestedFor: 5 } });
});
