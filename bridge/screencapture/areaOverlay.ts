/*
 * Reports the end of an area selection to the host, either with the selection or as cancelled.
 */
import { ipcRenderer } from 'electron';
import { areaOverlayChannels } from '../../common/captureChannels';
import { exposeSideBridge } from '../exposeSideBridge';

exposeSideBridge('areaOverlay', {
  complete: (selection) => ipcRenderer.send(areaOverlayChannels.complete, selection),
  cancel: () => ipcRenderer.send(areaOverlayChannels.cancel),
});
