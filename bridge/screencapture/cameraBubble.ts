/*
 * Reports the camera bubble's size. Text such as `'640'` becomes 640, and `'wide'` becomes NaN.
 */
import { ipcRenderer } from 'electron';
import { CAPTURE_CHANNELS } from '../../common/captureChannels';
import { exposeSideBridge } from '../exposeSideBridge';

exposeSideBridge('cameraBubble', {
  reportSize: (width, height) =>
    ipcRenderer.send(CAPTURE_CHANNELS.cameraBubbleSize, { width: Number(width), height: Number(height) }),
});
