// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import type { ScreenSourceInfo, SelectedArea } from '../../../common/captureRecords';
import { resolveMicrophoneChoice } from '../devices/resolveMicrophoneChoice';
import type { RecordingOptions } from '../engine/RecordingOptions';
import { labelDisplays, pickScreenSource } from './captureSources';
import { type RecordingChoices, type RecordingHost, startCaptureRecording } from './startCaptureRecording';
import { readVideoPrefs } from './videoPrefs';

/**
 * The right-hand display comes first and the main one second, so a result that merely follows the
 * list order differs from one that follows `position` or `primary`.
 */
const screens: ScreenSourceInfo[] = [
  { id: 's1', name: 'One', displayId: 'd1', width: 2560, height: 1600, scaleFactor: 2, position: { x: 1920, y: 0 } },
  { id: 's2', name: 'Two', displayId: 'd2', primary: true, label: 'Office', position: { x: 0, y: 0 } },
];
const region: SelectedArea = { x: 5, y: 6, width: 300, height: 200, displayId: 'd1' };
const choices: RecordingChoices = {
  screens,
  selectedScreenSourceId: 's1',
  videoMode: 'screen',
  videoResolution: '720p',
  selectedCameraId: 'cam',
  selectedMicrophoneId: 'default',
  includeSystemAudio: true,
  recordingAreaType: 'fullscreen',
  customAreaRect: null,
};

/**
 * Holds one entry per recorded host call, as the name followed by its arguments, in the order of
 * the calls. `onSource` adds entries named `source`.
 */
let calls: unknown[][];
const names = () => calls.map(([name]) => name);

const showLevel = vi.fn();

/**
 * Starts a recording with a fake host and returns the options that `record` received, so that a
 * test can call their callbacks afterwards. The default `record` resolves without calling `onEnd`,
 * which counts as a recording that is still running.
 */
async function start(
  changes: Partial<RecordingChoices> = {},
  record = async (_options: RecordingOptions) => {},
  showBar = true,
) {
  const note =
    (name: string, result?: unknown) =>
    async (...values: unknown[]) => {
      calls.push([name, ...values]);
      return result;
    };
  const host = Object.fromEntries(
    [
      'showRecordingBar',
      'hideRecordingBar',
      'sendAppToBackground',
      'restoreAppWindow',
      'showCameraBubble',
      'hideCameraBubble',
      'showCaptureFrame',
      'hideCaptureFrame',
    ].map((name) => [name, note(name)]),
  ) as unknown as RecordingHost;
  const recorded = vi.fn(record);
  await startCaptureRecording(
    { ...choices, ...changes },
    { showBar },
    {
      host: { ...host, listScreens: async () => screens, sendRecordingBarMicLevel: showLevel },
      listMicrophones: async () => [{ deviceId: 'default' }],
      availableArea: () => ({ width: 1440, height: 900 }),
      record: recorded,
      onScreens() {},
      onSource: (id) => calls.push(['source', id]),
      onLowered() {},
      onSourceLost() {},
      onDiskFull() {},
    },
  );
  return recorded.mock.lastCall?.[0];
}

beforeEach(() => {
  calls = [];
});

// The preset `720p` gives 1280 × 720 for the output, while the capture size and scale come from
// the display `s1`. The app is hidden before the screens are listed, so `source` comes last.
it('when the user records a screen, hides the app and uses the selected video size', async () => {
  expect(await start()).toMatchObject({
    mode: 'screen',
    screenSourceId: 's1',
    outputSize: { width: 1280, height: 720 },
    screenCaptureSize: { width: 2560, height: 1600 },
    screenScaleFactor: 2,
    microphoneDeviceId: 'default',
    includeSystemAudio: true,
  });
  expect(names()).toEqual(['showRecordingBar', 'sendAppToBackground', 'source']);
});

it('shows the camera inside the area that the user records', async () => {
  const options = await start({ videoMode: 'both', recordingAreaType: 'custom', customAreaRect: region });
  // The crop rectangle has no `displayId`, which goes to the camera bubble separately. An area
  // also has no preset output size.
  const { displayId, ...rect } = region;
  expect([options?.cropRect, options?.outputSize]).toEqual([rect, undefined]);
  expect(calls.at(-2)).toEqual(['showCameraBubble', { deviceId: 'cam', variant: 'bubble', displayId, region: rect }]);
  expect(names().at(-1)).toBe('showCaptureFrame');
});

// `slice(1)` skips the call that shows the controls. As the camera preview is then the sole entry,
// the app was not sent to the background. System audio is off although `choices` asks for it,
// because no microphone is selected.
it('when the user records only the camera, without a microphone, keeps the app visible and records no audio', async () => {
  const options = await start({ videoMode: 'camera', selectedMicrophoneId: '' });
  expect(options).toMatchObject({ mode: 'camera', includeSystemAudio: false });
  expect([options?.microphoneDeviceId, options?.outputSize]).toEqual([undefined, undefined]);
  expect(calls.slice(1)).toEqual([['showCameraBubble', { deviceId: 'cam', variant: 'preview' }]]);
});

// In the second start, `onEnd` runs before `record` resolves, so the windows are already closed
// when the camera's turn would come.
it('if a recording can’t start, hides its controls and shows the app again, and if it ends at once, never shows the camera', async () => {
  const fail = () => Promise.reject(new Error('no microphone'));
  await expect(start({}, fail)).rejects.toThrow('no microphone');
  expect(names().slice(-2)).toEqual(['hideRecordingBar', 'restoreAppWindow']);
  await start({ videoMode: 'both' }, async ({ onEnd }) => onEnd?.(true));
  expect(names()).not.toContain('showCameraBubble');
});

// The loss itself already sends a level of 0 without a microphone. The later level shows that
// `hasMic` stays false from then on.
it('shows that there is no microphone as soon as it is disconnected', async () => {
  const options = await start();
  options?.onMicLevel?.(0.5);
  expect(showLevel).toHaveBeenLastCalledWith({ level: 0.5, hasMic: true });
  options?.onSourceLost?.('microphone');
  options?.onMicLevel?.(0);
  expect(showLevel).toHaveBeenLastCalledWith({ level: 0, hasMic: false });
});

// `showBar` is false, so the recording has no controls of its own to close. `calls` isn't emptied
// between the two endings, but the first one adds no `hideRecordingBar`, so the last line can only
// be met by the second.
it('when a recording ends by itself, hides the controls even if another window has opened them', async () => {
  const end = (wasCommanded: boolean) => start({}, async ({ onEnd }) => onEnd?.(wasCommanded), false);
  await end(true);
  expect(names()).not.toContain('hideRecordingBar');
  await end(false);
  expect(names()).toContain('hideRecordingBar');
});

// The rows follow the order of preference: the display of the area, the chosen display, the source
// ID, then the main display. In the second row `gone` isn't listed, so `d1` decides.
it.each([
  [{ regionDisplayId: 'd1', displayId: 'd2' }, 's1'],
  [{ regionDisplayId: 'gone', displayId: 'd1' }, 's1'],
  [{ sourceId: 's1' }, 's1'],
  [{ sourceId: 'gone' }, 's2'],
])('selects the requested screen or the best alternative (%o: %s)', (wish, id) =>
  expect(pickScreenSource(screens, wish)).toBe(id),
);

// `s2` at x = 0 becomes number 1 and `s1` at x = 1920 number 2. `s1` has no label, so its text has
// the number alone.
it('numbers the displays from left to right', () => {
  const format = (key: string, values: Record<string, string>) => [key, ...Object.values(values)].join(' ');
  expect(labelDisplays(screens, format).map(({ label }) => label)).toEqual([
    'recorder_display_main recorder_display_named 1 Office',
    'recorder_display_numbered 2',
  ]);
});

// An empty choice stays empty, even with devices connected. A list with nothing but an empty ID
// can't disprove the choice, so `old` is kept. Otherwise a missing device is replaced by
// `default`, then by the first one listed.
it.each([
  ['', ['a'], ''],
  ['old', [''], 'old'],
  ['b', ['a', 'b'], 'b'],
  ['old', ['a', 'default'], 'default'],
  ['old', ['a'], 'a'],
  ['default', [], ''],
])('if "%s" is selected and the devices %o are connected, uses the microphone "%s"', (choice, ids, id) =>
  expect(
    resolveMicrophoneChoice(
      choice,
      ids.map((deviceId) => ({ deviceId })),
    ),
  ).toBe(id),
);

// Settings are checked one by one, so the valid `4k` survives next to three invalid values. Text
// that isn't JSON gives no settings instead of an error.
it('ignores invalid stored video settings', () => {
  const stored = { videoMode: 'hologram', videoResolution: '4k', selectedCameraId: 3, displayId: '' };
  localStorage.setItem('capture-video-prefs', JSON.stringify(stored));
  expect(readVideoPrefs()).toEqual({ videoResolution: '4k' });
  localStorage.setItem('capture-video-prefs', '{');
  expect(readVideoPrefs()).toEqual({});
});
