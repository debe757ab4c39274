// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import { type DriveItem, type DriveState, initialDriveState } from '../state/driveState';
import { testPanelModel } from '../testing/testPanelModel';
import { aDriveItem } from '../testing/testRecords';
import { DriveDetailsPane } from './DriveDetailsPane';
import { DrivePreviewModal } from './DrivePreviewModal';

// The PDF library doesn't start in jsdom.
vi.mock('../../media/pdf/usePdfView', () => ({ usePdfView: () => ({}) }));
vi.mock('../../media/pdf/usePdfDocument', () => ({
  // This mock reports a failed load from the first render. `PdfPreview` treats every fault except
  // "damaged" as an unavailable file, so "missing" makes it call `onUnavailable`, which leads to
  // the "Retry" button.
  usePdfDocument: () => ({ state: { status: 'error', fault: 'missing' } }),
}));

/**
 * Compares the whole text or the whole `aria-label`, because icon buttons such as "Next file" have
 * no text. The result is undefined if nothing matches, so tests can also check that a button is
 * absent.
 */
const button = (label: string) =>
  [...document.querySelectorAll('button')].find(({ textContent, ariaLabel }) =>
    [textContent, ariaLabel].includes(label),
  );
/**
 * The event must bubble, because the preview listens on `window`. Without a target, the key comes
 * from the body, which the preview also accepts, as when no element has the keyboard focus.
 */
const press = (key: string, target: Element = document.body) =>
  act(async () => void target.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })));
/**
 * Later spreads win: `item` changes single fields of file 5, `state` can replace even `detail`,
 * and `changes` replaces whole fields of the model.
 */
const shown = (item: Partial<DriveItem>, state: Partial<DriveState> = {}, changes: Partial<DrivePanelModel> = {}) =>
  testPanelModel({
    state: { ...initialDriveState(), detail: aDriveItem('5', item), detailVisible: true, ...state },
    ...changes,
  });

it.each([
  ['infected', 'did not pass'],
  ['pending', 'is being checked'],
  ['clean', 'Owner'],
])('for a file with the malware scan status "%s", shows "%s"', async (scan_status, words) => {
  await pageForTest()(<DriveDetailsPane model={shown({ scan_status })} />);
  expect(document.body.textContent).toContain(words);
  // A file that the scan holds back has exactly one alert. For "clean", the word "Owner" above
  // ensures that an empty pane doesn't pass as a pane without alerts.
  expect(document.querySelectorAll('[role="alert"]')).toHaveLength(scan_status === 'clean' ? 0 : 1);
});

it('disables "Restore" while the file is being restored', async () => {
  const deleted = { deleted_at: '2026-03-01T20:05:00Z', restorable: true };
  const actionAccess = { ...testPanelModel().actionAccess, write: true };
  const draw = pageForTest();
  // The result is undefined if the button is missing, so the comparison with `false` also proves
  // that "Restore" is shown and enabled before the work starts.
  const isDisabled = async (busy: boolean) => {
    await draw(<DriveDetailsPane model={shown(deleted, { busy }, { actionAccess })} />);
    return button('Restore')?.disabled;
  };
  expect([await isDisabled(false), await isDisabled(true)]).toEqual([false, true]);
});

it('closes the details with Escape, but not while a preview is open', async () => {
  const closeDetails = vi.fn();
  const draw = pageForTest();
  const pane = () => document.querySelector('aside section') as HTMLElement;
  // Only the pane is drawn, not the preview, so nothing else can use up the key. The pane itself
  // has to respect `previewOpen`.
  await draw(<DriveDetailsPane model={shown({}, { previewOpen: true }, { closeDetails })} />);
  await press('Escape', pane());
  expect(closeDetails).not.toHaveBeenCalled();
  await draw(<DriveDetailsPane model={shown({}, {}, { closeDetails })} />);
  await press('Escape', pane());
  expect(closeDetails).toHaveBeenCalledOnce();
});

it('in a narrow window, gives the details the keyboard focus, but not while a preview is open', async () => {
  const draw = pageForTest();
  const show = (id: string, previewOpen: boolean) =>
    draw(<DriveDetailsPane model={shown({ id }, { previewOpen }, { narrow: true })} />);
  // Each call has another ID, so the pane sees a change of file. The first two calls cover both
  // the first drawing and a change of file behind an open preview.
  await show('5', true);
  await show('6', true);
  expect(document.activeElement).toBe(document.body);
  await show('7', false);
  expect(document.activeElement?.id).toBe('drive-details-heading');
});

it('Ctrl+A selects the text of a previewed text file', async () => {
  const preview = { kind: 'text', text: 'Bread' } as const;
  await pageForTest()(<DrivePreviewModal model={shown({}, { previewOpen: true, preview })} />);
  // The key starts at the stage and bubbles to the dialog's `onKeyDown`, which selects the text in
  // `pre`. The selection must be exactly "Bread", without the file's name from the header.
  const key = new KeyboardEvent('keydown', { key: 'a', ctrlKey: true, bubbles: true, cancelable: true });
  document.querySelector('[data-autofocus]')?.dispatchEvent(key);
  expect(String(getSelection())).toBe('Bread');
});

it('opens the next file with an arrow key, but not while a video has the keyboard focus', async () => {
  const stepPreview = vi.fn();
  const closePreview = vi.fn();
  const preview = { kind: 'video', url: 'https://acme.example/film' } as const;
  // The stepper appears only if there is more than one file. With index 0 of two files, "Previous
  // file" is disabled and "Next file" is not.
  const previewFiles = [aDriveItem('5'), aDriveItem('6')];
  const changes = { stepPreview, closePreview, previewFiles, previewIndex: 0 };
  await pageForTest()(<DrivePreviewModal model={shown({}, { previewOpen: true, preview }, changes)} />);
  const video = document.querySelector('video') as HTMLElement;
  expect([button('Previous file')?.disabled, button('Next file')?.disabled]).toEqual([true, false]);
  // The video is inside the dialog, so the preview does receive this key. It ignores it because a
  // video uses the arrow keys itself.
  await press('ArrowRight', video);
  expect(stepPreview).not.toHaveBeenCalled();
  await press('ArrowRight');
  expect(stepPreview).toHaveBeenCalledExactlyOnceWith(1);
  await act(async () => void video.dispatchEvent(new Event('error')));
  expect(document.querySelector('[role="alert"]')?.textContent).toContain('Open on web');
  await press('Escape');
  expect(closePreview).toHaveBeenCalledOnce();
});

it('plays the sound of a video whose picture can’t be shown, and says so', async () => {
  const preview = { kind: 'video', url: 'https://acme.example/film' } as const;
  await pageForTest()(<DrivePreviewModal model={shown({}, { previewOpen: true, preview })} />);
  // jsdom doesn't decode media, so the event arrives for a video that has no picture. The preview
  // then has to show the warning and an `audio` element with the same address.
  await act(async () => void document.querySelector('video')?.dispatchEvent(new Event('loadedmetadata')));
  expect(document.querySelector('[role="alert"]')?.textContent).toContain('Open on web');
  expect(document.querySelector('audio')?.src).toBe(preview.url);
});

// The last column tells whether "Download" is offered. A reason that hides the preview also
// removes the button, but a failed preview doesn't, because the file itself may still be
// available.
it.each<[string, Partial<DriveItem>, Partial<DriveState>, Partial<DrivePanelModel>, string, boolean]>([
  ['that is opened while offline', {}, {}, { online: false }, 'Reconnect to preview', false],
  ['that the malware scan has blocked', { scan_status: 'failed' }, {}, {}, 'did not pass', false],
  ['in the trash', { deleted_at: '2026-03-01T20:05:00Z' }, {}, {}, 'could not be loaded', false],
  ['whose preview failed', {}, { previewError: 'The server sleeps.' }, {}, 'The server sleeps. Retry', true],
  ['whose preview is available', {}, {}, {}, 'Only the first part of this file is shown.Hello', true],
])(
  'shows a preview, or the reason why there is none, for a file %s',
  async (_what, item, state, changes, words, canDownload) => {
    // Every row has a loaded preview, even those that must not show it. This proves that being
    // offline, a blocked scan, the trash and an error each take precedence over content that is
    // already there.
    const preview = { kind: 'text', text: 'Hello', truncated: true } as const;
    await pageForTest()(<DrivePreviewModal model={shown(item, { previewOpen: true, preview, ...state }, changes)} />);
    const text = document.querySelector('[data-autofocus]')?.textContent;
    expect(text).toContain(words);
    // Checks both directions: "Hello" must appear in the last row and must not leak into any other
    // row.
    expect(text?.includes('Hello')).toBe(words.includes('Hello'));
    expect(button('Download') !== undefined).toBe(canDownload);
  },
);

it('offers a retry when an image can’t be loaded', async () => {
  const preview = { kind: 'image', url: 'https://acme.example/picture' } as const;
  const retry = vi.fn(async () => {});
  const draw = pageForTest();
  await draw(<DrivePreviewModal model={shown({}, { previewOpen: true, preview }, { preview: retry })} />);
  // The failure is remembered for this `preview` object, not for its address.
  await act(async () => void document.querySelector('img')?.dispatchEvent(new Event('error')));
  await act(async () => button('Retry')?.click());
  expect(retry).toHaveBeenCalledOnce();
  // The copy has the same address but is a new object, as after a successful retry. It no longer
  // equals the remembered failure, so the image is drawn again.
  await draw(<DrivePreviewModal model={shown({}, { previewOpen: true, preview: { ...preview } })} />);
  expect(document.querySelector('img')).not.toBeNull();
});

it('offers a retry when the address of a PDF has expired', async () => {
  const preview = { kind: 'pdf', url: 'https://acme.example/plan' } as const;
  await pageForTest()(<DrivePreviewModal model={shown({}, { previewOpen: true, preview })} />);
  // `PdfPreview` is loaded with a dynamic import, so the first drawing shows only the loading
  // text. The button appears after the import has finished and an effect has reported the failure.
  await vi.waitFor(() => expect(button('Retry')).toBeDefined());
});

it('keeps the keyboard focus in the preview when a retry fails', async () => {
  const draw = pageForTest();
  const show = (state: Partial<DriveState>) =>
    draw(<DrivePreviewModal model={shown({}, { previewOpen: true, ...state })} />);
  await show({ previewError: 'No connection' });
  await act(async () => button('Retry')?.focus());
  // Loading removes the focused "Retry" button, and the browser then moves the focus to the body.
  // The preview must take the focus at this point, or keys for scrolling would no longer reach it.
  await show({ previewLoading: true });
  await show({ previewError: 'No connection' });
  expect(document.activeElement).not.toBe(document.body);
});
