/*
 * Sends the scroll control's actions to the host and passes status events to the page until it
 * closes.
 */
import { ipcRenderer } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../common/captureChannels';
import { exposeSideBridge } from '../exposeSideBridge';
import { listenForever } from './listen';

exposeSideBridge('scrollControl', {
  action: (name) => ipcRenderer.send(channels.scrollControlAction, name),
  onStatus: (handler) => listenForever(channels.scrollControlStatus, handler),
});
