import { expect, it, vi } from 'vitest';
import { hostLog } from '../hostLog';
import { BrowserWindow } from '../testing/fakeElectron';
import { isCallWindowOpen, openWebRtcWindow } from './openWebRtcWindow';

vi.mock('electron', () => import('../testing/fakeElectron'));

it.each([
  ['a frame beside it', -105, false, true],
  ['a load that was given up for another one', -3, true, true],
  ['its own page', -105, true, false],
])('after %s has failed to load, the call continues: %s', (_case, code, isMainFrame, goesOn) => {
  const main = new BrowserWindow();
  openWebRtcWindow(hostLog, main as never, {}, 'https://acme.example/call/5');
  const [call] = BrowserWindow.all.slice(-1);
  call?.webContents.emit('did-fail-load', {}, code, 'text', 'address', isMainFrame);
  expect(isCallWindowOpen()).toBe(goesOn);
  expect(main.webContents.sent).toHaveLength(goesOn ? 0 : 3);
});
