/*
 * Connects the IPC channels of the recording bar to its window and to the running recording. The
 * page that asks for the bar becomes the owner of the recording, and the bar's buttons are
 * translated into commands for that page. Microphone levels take the opposite way, from the page
 * to the controls.
 */
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import { fromWindow, handleCapture, noPayload, onCapture } from '../captureHost';
import { isMicrophoneLevel, isRecordingBarRequest } from '../payloadChecks';
import { makeRoomForControls } from '../windows/cornerWindows';
import { hideCameraAndFrame } from './hideCameraAndFrame';
import { recordingBarWindow } from './RecordingBarWindow';
import {
  claimRecordingTransport,
  relayMicrophoneLevel,
  releaseRecordingTransport,
  removeRecordingControls,
  sendToRecordingOwner,
  setRecordingBarGetter,
} from './recordingTransport';

const buttons = {
  [channels.recordingBarPause]: channels.recordingBarPauseCommand,
  [channels.recordingBarResume]: channels.recordingBarResumeCommand,
  [channels.recordingBarStop]: channels.recordingBarStopCommand,
  [channels.recordingBarCancelConfirmed]: channels.recordingBarCancelConfirmedCommand,
};

export function installRecordingBarHandlers(): void {
  // Looks the window up on each call, so a bar that was closed and opened again is still found.
  const getBar = () => recordingBarWindow.getWindow();
  setRecordingBarGetter(getBar);
  handleCapture(
    channels.recordingBarShow,
    isRecordingBarRequest,
    'Invalid showRecordingBar payload',
    (request, { sender }) => {
      // Runs when the owner is gone, after the transport has been released, so it only has to
      // close windows.
      const removeControls = () => {
        recordingBarWindow.hide();
        hideCameraAndFrame();
      };
      claimRecordingTransport({ surface: 'bar', ownerId: sender.id, removeControls });
      recordingBarWindow.show(request);
      makeRoomForControls();
    },
  );
  handleCapture(channels.recordingBarHide, noPayload, '', (_payload, { sender }) => {
    recordingBarWindow.hide();
    // Does nothing while an overlay holds the recording. The owner check below then finds that
    // overlay.
    releaseRecordingTransport('bar');
    // Either the bar or the overlay controls the recording, so the overlay must be closed too.
    removeRecordingControls(sender.id);
  });
  for (const [button, command] of Object.entries(buttons)) {
    // Without a running recording there is no owner, and the click has no effect.
    onCapture(button, noPayload, () => sendToRecordingOwner(command), fromWindow(getBar));
  }
  onCapture(channels.recordingBarMicLevel, isMicrophoneLevel, (level, { sender }) =>
    relayMicrophoneLevel(sender, level),
  );
}
