/*
 * Tests who receives the commands of a recording, and when its start and end are reported. The
 * tested module keeps a single recording in a module variable that outlives a test, so the setup
 * releases it first. `heard` collects the reports, and the `sent` lists of two fake windows show
 * what reached the recording page and the bar.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { BrowserWindow, resetFakeElectron } from '../../testing/fakeElectron';
import {
  claimRecordingTransport,
  dispatchRecordingCommand,
  isScreenRecordingActive,
  relayMicrophoneLevel,
  releaseRecordingTransport,
  setRecordingBarGetter,
  setScreenRecordingStateListener,
} from './recordingTransport';

vi.mock('electron', () => import('../../testing/fakeElectron'));

let owner: BrowserWindow;
let bar: BrowserWindow;
const heard: boolean[] = [];

beforeEach(() => {
  resetFakeElectron();
  owner = new BrowserWindow();
  bar = new BrowserWindow();
  heard.length = 0;
  setRecordingBarGetter(() => bar as never);
  setScreenRecordingStateListener((recording) => heard.push(recording));
  // A release works only for the surface that holds the recording, so both are tried.
  releaseRecordingTransport('bar');
  releaseRecordingTransport('overlay');
  // Drops the report that releasing a leftover recording may have caused.
  heard.length = 0;
});

const claimBar = () => claimRecordingTransport({ surface: 'bar', ownerId: owner.webContents.id });

test('a shortcut pauses the recording page and updates the bar', () => {
  expect(dispatchRecordingCommand('pause')).toBe(false);
  claimBar();
  expect(dispatchRecordingCommand('pause')).toBe(true);
  expect(dispatchRecordingCommand('stop')).toBe(true);
  expect(owner.webContents.sent.map(([channel]) => channel)).toEqual([
    'recording-bar:pause-command',
    'recording-bar:stop-command',
  ]);
  // A stop has no running state to show, so only the pause reaches the bar.
  expect(bar.webContents.sent).toEqual([['recording-bar:state', { isRunning: false }]]);
});

test('the start and the end of a recording are reported only once, even if the bar is replaced by an overlay', () => {
  claimBar();
  const command = vi.fn();
  claimRecordingTransport({ surface: 'overlay', ownerId: owner.webContents.id, command });
  // The overlay has taken over the recording, so this late release by the bar must be ignored.
  releaseRecordingTransport('bar');
  expect(isScreenRecordingActive()).toBe(true);
  dispatchRecordingCommand('resume');
  expect(command).toHaveBeenCalledWith('resume');
  releaseRecordingTransport('overlay');
  expect(heard).toEqual([true, false]);
});

test.each(['destroyed', 'render-process-gone', 'did-navigate'])(
  'a recording ends when its page emits "%s"',
  (event) => {
    const removeControls = vi.fn();
    claimRecordingTransport({ surface: 'bar', ownerId: owner.webContents.id, removeControls });
    owner.webContents.emit(event);
    // By now the recording is released, so a repeated event must neither close the controls again
    // nor report a second end.
    owner.webContents.emit(event);
    expect(removeControls).toHaveBeenCalledOnce();
    expect(heard).toEqual([true, false]);
    expect(dispatchRecordingCommand('pause')).toBe(false);
  },
);

test('the bar shows the microphone level only if it comes from the recording page', () => {
  claimBar();
  const level = { level: 0.5, hasMic: true };
  // The bar isn't the owner, so its level is dropped and only the next one arrives.
  relayMicrophoneLevel(bar.webContents as never, level);
  relayMicrophoneLevel(owner.webContents as never, level);
  expect(bar.webContents.sent).toEqual([['recording-bar:mic-level', level]]);
});
