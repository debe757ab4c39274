/*
 * Connects the recording bar's buttons to the host and passes on its state and microphone level.
 */
import { ipcRenderer } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../common/captureChannels';
import { exposeSideBridge } from '../exposeSideBridge';
import { listen } from './listen';

exposeSideBridge('recordingBar', {
  sendPause: () => ipcRenderer.send(channels.recordingBarPause),
  sendResume: () => ipcRenderer.send(channels.recordingBarResume),
  sendStop: () => ipcRenderer.send(channels.recordingBarStop),
  sendCancelConfirmed: () => ipcRenderer.send(channels.recordingBarCancelConfirmed),
  onClose: (handler) => listen(channels.recordingBarHide, () => handler()),
  // A missing state counts as not running.
  onStateChange: (handler) => listen(channels.recordingBarState, (state) => handler(Boolean(state?.isRunning))),
  onMicLevel: (handler) =>
    listen(channels.recordingBarMicLevel, (level) => {
      // An event without a numeric level is dropped. `{ level: 0.5 }` is passed on with `hasMic`
      // set to false.
      if (typeof level?.level === 'number') handler({ level: level.level, hasMic: Boolean(level.hasMic) });
    }),
});
