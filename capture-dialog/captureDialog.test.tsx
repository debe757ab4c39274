// @vitest-environment jsdom
import { act } from 'react';
import { expect, test, vi } from 'vitest';
import type { CaptureDialogRequest, VideoSettings } from '../common/captureRecords';
import { pageForTest } from '../renderer/foundation/testing/pageForTest';
import { CaptureDialog } from './CaptureDialog';
import { type Device, initialForm, settingsOf, shownMicrophone } from './videoSettings';

/**
 * Needs the exact text. The cast hides that `find` can return undefined, so a wrong name fails
 * with a TypeError where the button is used.
 */
const button = (name: string) =>
  [...document.querySelectorAll('button')].find((each) => each.textContent === name) as HTMLButtonElement;

/**
 * Renders the dialog with a fake bridge that answers at once. Returns the `submit` mock and an
 * `update` function that acts as the host sending a newer request.
 */
async function open(request: CaptureDialogRequest, windows: object[] = []) {
  // Does nothing until the dialog subscribes. `onPayloadUpdated` then replaces it with the
  // dialog's handler.
  let update: (request: CaptureDialogRequest) => void = () => {};
  const submit = vi.fn();
  const bridge = {
    submit,
    getPayload: async () => request,
    listWindows: async () => windows as never,
    onPayloadUpdated(handler: typeof update) {
      update = handler;
      return () => {};
    },
  };
  await pageForTest()(<CaptureDialog bridge={bridge} />);
  // Calls `update` through an arrow function, so it uses the handler that is registered at that
  // moment.
  return { submit, update: (newer: CaptureDialogRequest) => act(async () => update(newer)) };
}

const shown = (id: string, name: string) => ({ id, name, thumbnailDataUrl: null, appIconDataUrl: null });

test('a click on a window selects it, and a double click captures it', async () => {
  const windows = [shown('window:1:0', 'Notes'), shown('window:2:0', 'Mail')];
  const { submit } = await open({ kind: 'window-picker', requestId: 'a' }, windows);
  expect(button('Capture').disabled).toBe(true);
  await act(async () => button('Mail').click());
  await act(async () => button('Capture').click());
  const answer = { kind: 'window-picker', requestId: 'a', windowId: 'window:2:0' };
  expect(submit).toHaveBeenLastCalledWith(answer);
  // Mail is still selected here, so this also shows that a double click captures the window under
  // the pointer and not the selected one.
  await act(async () => button('Notes').dispatchEvent(new MouseEvent('dblclick', { bubbles: true })));
  expect(submit).toHaveBeenLastCalledWith({ ...answer, windowId: 'window:1:0' });
});

test('pressing Enter on a window selects it, and pressing Enter again captures it', async () => {
  const windows = [shown('window:1:0', 'Notes'), shown('window:2:0', 'Mail')];
  const { submit } = await open({ kind: 'window-picker', requestId: 'a' }, windows);
  // Like a key press, `click()` causes a click event whose `detail` is 0.
  for (const name of ['Notes', 'Mail']) await act(async () => button(name).click());
  // Mail is already selected, but a `detail` of 1 marks a mouse click, which must not confirm it.
  await act(async () => button('Mail').dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 })));
  // jsdom doesn't turn key presses into clicks, so the test checks that the default action is
  // prevented: `dispatchEvent` returns false for a cancelled event.
  const held = new KeyboardEvent('keydown', { key: 'Enter', repeat: true, bubbles: true, cancelable: true });
  // Holding Enter must not count as pressing it again.
  expect([button('Mail').dispatchEvent(held), submit.mock.calls.length]).toEqual([false, 0]);
  await act(async () => button('Mail').click());
  expect(submit).toHaveBeenCalledExactlyOnceWith({ kind: 'window-picker', requestId: 'a', windowId: 'window:2:0' });
});

// `cancel` is created once, while the first request is shown. The expected ID 'b' proves that it
// reads the latest request when it is called.
test('when the host replaces the capture dialog with another one, Escape cancels the new dialog', async () => {
  const { submit, update } = await open({ kind: 'window-picker', requestId: 'a' });
  expect(document.body.textContent).toContain('No open windows found');
  await update({ kind: 'video-settings', requestId: 'b' });
  await act(async () => dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })));
  expect(submit.mock.calls).toEqual([[{ kind: 'cancel', requestId: 'b' }]]);
});

test('a screen recording can’t start when no screen is available', async () => {
  await open({ kind: 'video-settings', requestId: 'a', screensAvailable: false });
  expect(button('Next').disabled).toBe(true);
});

/**
 * Uses each ID as the label too, so a test only has to list IDs.
 */
const devices = (...ids: string[]): Device[] => ids.map((id) => ({ id, label: id }));
const displays = [
  { id: '1', label: 'Left' },
  { id: '2', label: 'Right' },
];
const request = (videoSettings: Partial<VideoSettings>): CaptureDialogRequest => ({
  kind: 'video-settings',
  requestId: 'a',
  videoSettings,
  displays,
});

// Each row has a case name, the remembered settings, the area in local storage and the part of the
// answer to compare. In the microphone row, the remembered ID must survive an empty list, although
// the field shows no microphone in that state.
test.each<[string, Partial<VideoSettings>, string, Partial<VideoSettings>]>([
  [
    'the selected display for a full-screen recording',
    { displayId: '2' },
    'fullscreen',
    { displayId: '2', areaChoice: 'fullscreen' },
  ],
  ['the first display if the selected one was removed', { displayId: '7' }, 'fullscreen', { displayId: '1' }],
  ['the area of the last recording', {}, '1680x1050', { areaChoice: '1680x1050', displayId: undefined }],
  [
    'the last microphone while no microphones are listed yet',
    { microphoneId: 'mine' },
    'custom',
    { microphoneId: 'mine' },
  ],
  [
    'no display and no area for a camera recording',
    { videoMode: 'camera' },
    'custom',
    { cameraId: 'front', areaChoice: 'fullscreen', displayId: undefined },
  ],
])('the video settings dialog returns %s', (_case, settings, stored, answer) => {
  // Must come before `initialForm`, which reads the stored area when it builds the form.
  localStorage.setItem('capture-area-choice', stored);
  const form = initialForm(request(settings));
  const found = settingsOf(form, { cameras: devices('front'), microphones: [] }, displays);
  // `toMatchObject` requires each expected key to exist, even if its value is undefined. The added
  // `displayId` lets an answer without that key match, and a `displayId` in `found` still
  // overrides it.
  expect({ displayId: undefined, ...found }).toMatchObject(answer);
});

// The rows give the order of preference: the remembered microphone, then 'default', then the first
// one listed. An empty choice stays empty, because the user wanted no audio. In the last row the
// system hides the ID, so nothing shows that 'a' is gone, and it is kept.
test.each([
  ['', ['a'], ''],
  ['a', ['b', 'a'], 'a'],
  ['gone', ['b', 'default'], 'default'],
  ['gone', ['b', 'c'], 'b'],
  ['gone', [], ''],
  ['a', [''], 'a'],
])(
  'last used microphone: %j, connected: %j, selected by the dialog: %j ("" means no microphone)',
  (microphoneId, ids, expected) => {
    expect(shownMicrophone({ ...initialForm(request({})), microphoneId }, devices(...ids))).toBe(expected);
  },
);
