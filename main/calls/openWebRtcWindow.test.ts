/*
 * Opens a call window on the fake Electron and sends it a failed load, to check which failures end
 * the call.
 */
import { expect, it, vi } from 'vitest';
import { hostLog } from '../hostLog';
import { BrowserWindow } from '../testing/fakeElectron';
import { isCallWindowOpen, openWebRtcWindow } from './openWebRtcWindow';

vi.mock('electron', () => import('../testing/fakeElectron'));

it.each([
  ['a frame in the page can’t load, the call continues', -105, false, true],
  ['a redirect replaces the first load, the call continues', -3, true, true],
  ['the page of the call can’t load, the call ends', -105, true, false],
])('in a call window, when %s', (_case, code, isMainFrame, goesOn) => {
  const main = new BrowserWindow();
  openWebRtcWindow(hostLog, main as never, {}, 'https://acme.example/call/5');
  const [call] = BrowserWindow.all.slice(-1);
  call?.webContents.emit('did-fail-load', {}, code, 'text', 'address', isMainFrame);
  expect(isCallWindowOpen()).toBe(goesOn);
  // An ended call sends three messages: `mainProcessError` and `webrtcFailed` from the failure,
  // then `webrtcClosed` from the closing window.
  expect(main.webContents.sent).toHaveLength(goesOn ? 0 : 3);
});
