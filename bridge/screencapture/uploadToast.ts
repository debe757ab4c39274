/*
 * Lets the upload toast's page follow the recorder's updates and tell the host when the toast is
 * clicked.
 */
import { ipcRenderer } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../common/captureChannels';
import { exposeSideBridge } from '../exposeSideBridge';
import { listenForever } from './listen';

exposeSideBridge('uploadToast', {
  onUpdate: (handler) => listenForever(channels.recorderToastUpdate, handler),
  click: () => ipcRenderer.send(channels.recorderToastClick),
});
