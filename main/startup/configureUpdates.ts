/*
 * Connects the updater to the host, so that it can show the main window, mark the app as quitting
 * and ask whether a recording or a call is under way.
 */
import { APP_VERSION } from '../../common/appVersion';
import { isCallWindowOpen, setCallStateListener } from '../calls/openWebRtcWindow';
import { showMainWindow } from '../mainWindow/showMainWindow';
import { configureUpdater } from '../updates/configureUpdater';
import { removeQuietRelaunch, writeQuietRelaunch } from '../updates/quietRelaunch';
import { refreshUpdateHold } from '../updates/updateHold';
import {
  isScreenRecordingActive,
  isZozuriCaptureActive,
  isZozuriFinishingTranscript,
  reopenAfterQuit,
} from './hostFeatures';
import { getMainWindow, hostState, setIsQuitting } from './hostState';

export function configureUpdates(): void {
  // The build settings are read from `hostState` once, here, so they must be set before this call.
  configureUpdater({
    getMainWindow,
    showMainWindow,
    // Inside this method, `setIsQuitting` is the imported function, so the method doesn't call
    // itself. The flag is cleared before `reopenAfterQuit` starts, and nothing waits for its
    // result.
    setIsQuitting(on) {
      setIsQuitting(on);
      if (!on) void reopenAfterQuit();
    },
    buildEnv: hostState.buildEnv,
    autoUpdateEnabled: hostState.autoUpdateEnabled,
    isProduction: true,
    baseAddress: process.env.UPDATE_FEED_URL ?? '',
    currentVersion: APP_VERSION,
    isRecordingActive: () =>
      isZozuriCaptureActive() || isZozuriFinishingTranscript() || isCallWindowOpen() || isScreenRecordingActive(),
    beforeUnattendedRestart: writeQuietRelaunch,
    unattendedRestartCancelled: removeQuietRelaunch,
  });
  setCallStateListener(refreshUpdateHold);
}
