/*
 * Tests the bridges of all small windows together, with Electron replaced by the fake. Loading the
 * scripts fills the shared `page` object, and the tests then call the bridges from there. Recorded
 * messages and listeners aren't cleared between tests, so the checks look at the last message or
 * at fresh handlers.
 */
import { expect, test, vi } from 'vitest';
import type { SideWindowBridges } from '../../common/sideWindowBridges';
import { ipcRenderer, page } from '../fakeElectron';

vi.mock('electron', () => import('../fakeElectron'));

/**
 * The pattern finds new bridge scripts by itself and leaves out test files, which would otherwise
 * load this file again.
 */
const scripts = import.meta.glob(['./*.ts', '!./*.test.ts']);
// All scripts must have loaded before the tests read `page`.
await Promise.all(Object.values(scripts).map((load) => load()));
const bridges = page as unknown as SideWindowBridges;

test('every small window, such as the capture dialog, has its own bridge to the host', () => {
  // `appTheme` appears once although two scripts expose it, because the fake page keeps one entry
  // per name. In the program, these scripts belong to different windows.
  expect(Object.keys(page).sort()).toEqual([
    'appTheme',
    'areaOverlay',
    'cameraBubble',
    'captureBar',
    'captureDialog',
    'clipsEditor',
    'meetingToast',
    'quickNote',
    'recordingBar',
    'recordingOverlay',
    'scrollControl',
    'uploadToast',
  ]);
});

/**
 * The type never fits every parameter, so the tests can pass values that the compiler would
 * refuse.
 */
const any = (value: unknown) => value as never;

// Each row has a description, a call and the expected message. The rows show that the conversions
// differ: `finiteOrZero` turns `'12'` into 0, while `Number` in the camera bubble turns `'640'`
// into 640 and `'wide'` into NaN.
test.each<[string, () => unknown, unknown[]]>([
  ['a missing line', () => bridges.captureBar.addLine(any(undefined)), ['capture-bar:add-line', { text: '' }]],
  [
    'a drag distance that is a string',
    () => bridges.captureBar.drag('move', any('12'), 3),
    ['capture-bar:drag', { phase: 'move', dx: 0, dy: 3 }],
  ],
  ['an infinite height', () => bridges.captureBar.height(Number.POSITIVE_INFINITY), ['capture-bar:height', 0]],
  ['a flag that is a string', () => bridges.quickNote.keepOnScreen(any('true')), ['quick-note:keep', false]],
  [
    'a note without a text',
    () => bridges.quickNote.close('Plan', any(null)),
    ['quick-note:close', { title: 'Plan', body: '' }],
  ],
  [
    'a size that is a string',
    () => bridges.cameraBubble.reportSize(any('640'), any('wide')),
    ['capture:camera-bubble-size', { width: 640, height: Number.NaN }],
  ],
  ['a notice that is not an object', () => bridges.clipsEditor.notifySaved(any('saved')), ['editor:saved', undefined]],
])('the bridge converts %s to the type that the host expects', (_case, act, message) => {
  act();
  // Compares only the last call, because earlier rows have also used `send`.
  expect(ipcRenderer.send).toHaveBeenLastCalledWith(...message);
});

test('the bridge drops events for the editor and the recording bar if their values are missing or invalid', () => {
  const onCommand = vi.fn();
  const onBarLevel = vi.fn();
  const onOverlayLevel = vi.fn();
  const endCommands = bridges.clipsEditor.onCommand(onCommand);
  bridges.recordingBar.onMicLevel(onBarLevel);
  bridges.recordingOverlay.onMicLevel(onOverlayLevel);
  // The first two values have no text command, so only `'undo'` arrives.
  for (const value of [undefined, { command: 3 }, { command: 'undo' }]) ipcRenderer.receive('editor:command', value);
  for (const value of [{ level: 'loud' }, { level: 0.5 }]) ipcRenderer.receive('recording-bar:mic-level', value);
  endCommands();
  // Sent after the subscription has ended, so `'redo'` must not appear in the calls.
  ipcRenderer.receive('editor:command', { command: 'redo' });
  expect(onCommand.mock.calls).toEqual([['undo']]);
  expect(onBarLevel.mock.calls).toEqual([[{ level: 0.5, hasMic: false }]]);
  // The overlay receives both levels, including `'loud'`, because its bridge doesn't check them.
  expect(onOverlayLevel).toHaveBeenCalledTimes(2);
});

test('when copying to the clipboard fails, the editor’s bridge still tells the host that the window can close', async () => {
  bridges.clipsEditor.onSyncClipboardRequest(() => Promise.reject(new Error('no clipboard')));
  ipcRenderer.receive('editor:sync-clipboard');
  // The confirmation follows only after the rejected promise has been awaited, so it can't be
  // expected immediately after the event.
  await vi.waitFor(() => expect(ipcRenderer.send).toHaveBeenLastCalledWith('editor:clipboard-synced'));
});
