/*
 * Connects the Clips panel to the Redux store. State flows in through selectors that become props,
 * and the panel's requests flow back through callbacks that dispatch actions and thunks, so the
 * panel is handed neither the store nor dispatch. The exported container checks whether clips are
 * enabled before it mounts the capture context and, inside it, the connected panel.
 */
import { useMemo } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { platform } from '../../foundation/platform/platform';
import { AppNav } from '../../foundation/session/AppNav';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { initPreferenceModal } from '../../preferences/preferenceActions';
import { preferenceTabs } from '../../preferences/preferenceTabs';
import {
  fetchCloudAnnotationsAsync,
  fetchNewerAnnotationsAsync,
} from '../../recorder/cloud/fetchCloudAnnotationsAsync';
import { forgetDeletedRecordings } from '../../recorder/cloud/forgetDeletedRecordings';
import { loadCloudRecordingsAsync } from '../../recorder/cloud/loadCloudRecordingsAsync';
import {
  selectRecorderCanSendToChat,
  selectRecorderCloud,
  selectRecorderEnabled,
  selectRecorderEngagement,
  selectRecorderHandoffs,
  selectRecorderUploadAllowed,
  selectRecorderUploads,
} from '../../recorder/recorderSelectors';
import { cloudFilterSet } from '../../recorder/recorderSlice';
import { openRecorderPageAsync } from '../../recorder/recordingActions';
import { cancelCaptureUploadAsync } from '../../recorder/upload/cancelCaptureUploadAsync';
import { uploadFromPanel } from '../../recorder/upload/uploadFromPanel';
import { CaptureProvider } from '../context/CaptureProvider';
import {
  captureIntentConsumed,
  panelKeptAlive,
  selectClipShortcuts,
  selectPendingCapture,
} from '../requests/clipsSlice';
import { ClipsPanel } from './ClipsPanel';
import type { ClipsPanelProps } from './ClipsPanelProps';

/**
 * Picks the props whose names start with "on". A new callback in ClipsPanelProps is therefore a
 * type error here until callbacksFor supplies it.
 */
type Callbacks = Pick<ClipsPanelProps, Extract<keyof ClipsPanelProps, `on${string}`>>;

const callbacksFor = (dispatch: AppDispatch): Callbacks => ({
  onCaptureIntentConsumed: () => dispatch(captureIntentConsumed()),
  onKeepAlive: () => dispatch(panelKeptAlive()),
  onSurfacePanel() {
    dispatch(navigationSliceActions.toggleClipsPanel(true));
    platform.ipc.send('focus-main-window', 'clips:surface-panel');
  },
  // The void operator drops the thunk's result, as the prop promises none. The annotation and
  // existence checks below return theirs, because the panel waits for the answer.
  onUpload: (capture) => void dispatch(uploadFromPanel(capture)),
  onCancelUpload: (captureId) => void dispatch(cancelCaptureUploadAsync(captureId)),
  onFetchCloudAnnotations: (recordingId) => dispatch(fetchCloudAnnotationsAsync(recordingId)),
  onFetchNewerAnnotations: (recordingId, known) => dispatch(fetchNewerAnnotationsAsync(recordingId, known)),
  onCheckUploaded: (recordingIds) => dispatch(forgetDeletedRecordings(recordingIds)),
  onLoadCloud: (options) => void dispatch(loadCloudRecordingsAsync(options)),
  // The load gets no filter as an argument, so the new filter has to be in the store before the
  // load starts.
  async onSetFilter(filter) {
    dispatch(cloudFilterSet(filter));
    await dispatch(loadCloudRecordingsAsync());
  },
  onOpenInsights: () => void dispatch(openRecorderPageAsync('insights')),
  onOpenPreferences: () => dispatch(initPreferenceModal(preferenceTabs.recorder)),
});

function ConnectedPanel() {
  const dispatch = useDispatch<AppDispatch>();
  // Keeps the callbacks identical between renders. Otherwise every store change that renders this
  // component would give the panel new functions, and effects or memos that depend on them would
  // run again.
  const callbacks = useMemo(() => callbacksFor(dispatch), [dispatch]);
  // The selectors are hooks called inside the JSX, so none of them may become conditional. For
  // parked, anything but true counts as hidden, including undefined.
  return (
    <ClipsPanel
      {...callbacks}
      pendingCapture={useSelector(selectPendingCapture)}
      shortcuts={useSelector(selectClipShortcuts)}
      parked={useSelector(({ navigation }: RootState) => navigation.showClipsPanel !== true)}
      recorderEnabled={useSelector(selectRecorderEnabled)}
      uploadAllowed={useSelector(selectRecorderUploadAllowed)}
      sendToChatAllowed={useSelector(selectRecorderCanSendToChat)}
      handoffs={useSelector(selectRecorderHandoffs)}
      uploads={useSelector(selectRecorderUploads)}
      cloud={useSelector(selectRecorderCloud)}
      engagement={useSelector(selectRecorderEngagement)}
    />
  );
}

/** The Clips panel, connected to the store. Null if the Clips feature is disabled. */
export function ClipsPanelContainer() {
  // Returning early is fine here because the hooks live in ConnectedPanel. This component doesn't
  // subscribe to the store, so a changed setting shows up when it next renders.
  if (!AppNav.Get().useClips) return null;
  return (
    <CaptureProvider>
      <ConnectedPanel />
    </CaptureProvider>
  );
}
