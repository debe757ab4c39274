/*
 * Connects the capture bar's page to the host: views, looks and line results come in, and the
 * user's actions go out. Outgoing values are converted first, so that the host receives the
 * expected types.
 */
import { ipcRenderer } from 'electron';
import { captureBarChannels as channels } from '../../common/captureBarChannels';
import { exposeSideBridge } from '../exposeSideBridge';
import { asText, finiteOrZero } from '../messageValues';
import { listenForever } from './listen';

exposeSideBridge('captureBar', {
  onView: (handler) => listenForever(channels.view, handler),
  onLook: (handler) => listenForever(channels.look, handler),
  onLineResult: (handler) => listenForever(channels.lineResult, handler),
  addLine: (text) => ipcRenderer.send(channels.addLine, { text: asText(text) }),
  command: (name) => ipcRenderer.send(channels.command, asText(name)),
  fix: (kind) => ipcRenderer.send(channels.fix, asText(kind)),
  // `finiteOrZero` doesn't parse text: a distance of `'12'` is sent as 0, not 12.
  drag: (phase, dx, dy) =>
    ipcRenderer.send(channels.drag, { phase: asText(phase), dx: finiteOrZero(dx), dy: finiteOrZero(dy) }),
  height: (value) => ipcRenderer.send(channels.height, finiteOrZero(value)),
});
