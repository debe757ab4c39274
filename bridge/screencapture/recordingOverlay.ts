/*
 * Connects the recording overlay to the host. It listens to the recording bar's microphone
 * channel, but passes the values on unchecked.
 */
import { ipcRenderer } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../common/captureChannels';
import { exposeSideBridge } from '../exposeSideBridge';
import { listen } from './listen';

exposeSideBridge('recordingOverlay', {
  action: (name) => ipcRenderer.send(channels.recordingOverlayAction, name),
  onState: (handler) => listen(channels.recordingOverlayState, handler),
  onMicLevel: (handler) => listen(channels.recordingBarMicLevel, handler),
});
