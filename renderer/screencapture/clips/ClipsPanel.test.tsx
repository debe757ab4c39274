// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { Blob as PlainBlob } from 'node:buffer';
import { act } from 'react';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { ANNOTATIONS_FORMAT, type AnnotationsSidecar } from '../../../common/annotationsFile';
import type {
  CaptureDialogAnswer,
  CapturedImage,
  ImageEditorRequest,
  RecordingCommand,
  SavedCapture,
} from '../../../common/captureRecords';
import { defaultShortcutBindings } from '../../../common/shortcutDefinitions';
import { authSliceActions } from '../../auth/authSlice';
import { platform } from '../../foundation/platform/platform';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { settle } from '../../foundation/testing/settle';
import type { UploadEntry } from '../../recorder/recorderSlice';
import type { Recording } from '../../recorder/service/recorderRecords';
import { recorderService } from '../../recorder/service/recorderService';
import { CaptureProvider } from '../context/CaptureProvider';
import { fakeMedia } from '../testMedia';
import { ClipsPanel } from './ClipsPanel';
import type { ClipsPanelProps } from './ClipsPanelProps';

/**
 * The only screen that the mocked host has by default. Captures refer to it by `id`, the settings
 * dialog by `displayId`.
 */
const screen = { id: 's1', name: 'One', displayId: 'd1', width: 1920, height: 1080, scaleFactor: 1 };
/**
 * Takes the kind from the end of the id: `b.png` becomes an image, `a.webm` a video. `fields`
 * comes last, so that a test can override every default.
 */
const saved = (id: string, fields: Partial<SavedCapture> = {}): SavedCapture => ({
  id,
  savedPath: `/Pictures/${id}`,
  savedAt: '2026-12-23T10:00:00Z',
  kind: id.endsWith('png') ? 'image' : 'video',
  sizeBytes: 300 * 1024 * 1024,
  ...fields,
});

// Vitest moves this call above the imports, so the panel already loads with the mock. Each staged
// recording has the same path, by which the tests recognise it in the calls to the editor and to
// the captures folder.
vi.mock('../engine/stageVideo', () => ({ stageVideo: async () => '/staged.webm' }));

/**
 * These three hold the handlers that the page registers with the mocked host. Until then, they do
 * nothing. Afterwards, a test calls them to simulate an event from the host.
 */
let answer = (_answer: CaptureDialogAnswer) => {};
let libraryChanged = () => {};
let command = (_command: RecordingCommand) => {};

/**
 * Replaces the functions of `platform.screencapture` in each test. By default, permission is
 * granted, there are one screen and two saved captures, and opening an editor succeeds.
 */
const host = {
  listScreens: vi.fn(async () => [screen]),
  listSavedCaptures: vi.fn(async () => [saved('a.webm'), saved('b.png')]),
  getScreenCapturePermissionStatus: vi.fn(async () => 'granted' as const),
  openCaptureDialog: vi.fn(async () => {}),
  showRecordingOverlay: vi.fn(async () => ({ started: true })),
  restoreAppWindow: vi.fn(async () => {}),
  captureScreen: vi.fn(async () => ({ dataUrl: 'data:image/png;base64,AA', width: 1, height: 1, capturedAt: '' })),
  copyImageToClipboard: vi.fn(async () => ({ written: true })),
  readImageFile: vi.fn(async () => null as CapturedImage | null),
  openImageEditor: vi.fn(async () => {}),
  openVideoEditor: vi.fn(async () => {}),
  saveVideoToDefaultPath: vi.fn(async () => ({ savedPath: '/c.webm' }) as { savedPath: string } | null),
  onCaptureDialogResolved: (handler: typeof answer) => {
    answer = handler;
    return () => {};
  },
  onLibraryChanged: (handler: typeof libraryChanged) => {
    libraryChanged = handler;
    return () => {};
  },
  onRecordingOverlayCommand: (handler: typeof command) => {
    command = handler;
    return () => {};
  },
};

/**
 * Creates new mocks at each call, so that calls from one test don't count in the next. By default,
 * the panel is visible, the recorder is off and the library is loaded but empty.
 */
const props = (): ClipsPanelProps => ({
  pendingCapture: null,
  shortcuts: defaultShortcutBindings(),
  onCaptureIntentConsumed: vi.fn(),
  parked: false,
  onSurfacePanel: vi.fn(),
  onKeepAlive: vi.fn(),
  recorderEnabled: false,
  uploadAllowed: true,
  sendToChatAllowed: true,
  handoffs: [],
  uploads: {},
  cloud: {
    items: [],
    cursor: null,
    phase: 'loaded',
    filter: { scope: 'all', kind: 'all', sort: 'newest', query: '' },
  },
  engagement: {},
  onUpload: vi.fn(),
  onCancelUpload: vi.fn(),
  onFetchCloudAnnotations: vi.fn(async () => null),
  onFetchNewerAnnotations: vi.fn(async () => null),
  onCheckUploaded: vi.fn(async () => true),
  onLoadCloud: vi.fn(),
  onSetFilter: vi.fn(),
  onOpenInsights: vi.fn(),
  onOpenPreferences: vi.fn(),
});

/**
 * The texts of neighbouring elements follow each other without a space. This is why the tests
 * expect texts such as `Plays8`, a label directly followed by its number.
 */
const text = () => document.body.textContent ?? '';
/**
 * The whole text or the ARIA label must match. A button with a counter therefore needs the number
 * in its name, as in `Not uploaded1`.
 */
const button = (name: string) =>
  [...document.querySelectorAll<HTMLElement>('button')].find(
    (element) => element.textContent === name || element.ariaLabel === name,
  );
/**
 * The second `act` lets the asynchronous work that the click has started finish. If there is no
 * such button, nothing is clicked and no error is thrown.
 */
const press = async (name: string) => {
  await act(async () => button(name)?.click());
  await act(settle);
};

/**
 * Shows the panel inside the real `CaptureProvider`, with fake media. `draw` renders it again with
 * the first props and the given changes; changes from an earlier `draw` aren't kept. `leave`
 * removes both panel and provider, which is how the tests simulate signing out.
 */
async function open(changes: Partial<ClipsPanelProps> = {}) {
  const fake = fakeMedia();
  const show = pageForTest();
  const given = { ...props(), ...changes };
  const draw = (more: Partial<ClipsPanelProps> = {}) =>
    show(
      <CaptureProvider media={fake.media}>
        <ClipsPanel {...given} {...more} />
      </CaptureProvider>,
    );
  await draw();
  await act(settle);
  return { ...fake, draw, given, leave: () => show(null) };
}

/** Confirms the settings dialog of a recording. The mocked host then starts it without a click on Start. */
async function startRecording(settings: Record<string, unknown> = {}) {
  await act(async () =>
    answer({ kind: 'video-settings', requestId: 'x', settings: { microphoneId: '', ...settings } }),
  );
  await act(settle);
}
/**
 * Simulates a click in the recording overlay, which reaches the app only as a command from the
 * host.
 */
const say = async (name: RecordingCommand) => {
  await act(async () => command(name));
  await act(settle);
};

beforeEach(() => {
  // Forgets the recorded calls, but keeps the implementations. A value set with
  // `mockResolvedValue` therefore also applies to later tests, which is why the tests that change
  // `listScreens` set it back at their end.
  vi.clearAllMocks();
  vi.stubGlobal('Blob', PlainBlob);
  localStorage.clear();
  // `text` and `button` search the whole body, so anything left by the previous test would be
  // found too.
  document.body.replaceChildren();
  Object.assign(platform.screencapture, host);
});

describe('recording the screen from the Clips panel', () => {
  // The chat belongs to a single recording. The first one comes from `pendingCapture` and must
  // pass `sendTo` on to the editor.
  it('opens a finished recording in the editor, and passes on the chat in which the user started it', async () => {
    const sendTo = { roomId: 5, roomName: '#launch' };
    const { recorders, given } = await open({
      pendingCapture: { action: 'clips.captureVideo', requestId: 1, sendTo },
    });
    expect(given.onCaptureIntentConsumed).toHaveBeenCalledOnce();
    expect(host.openCaptureDialog).toHaveBeenCalledWith(expect.objectContaining({ kind: 'video-settings' }));
    await startRecording();
    recorders[0]?.write('film');
    await say('stop');
    expect(host.openVideoEditor).toHaveBeenCalledWith(
      expect.objectContaining({ path: '/staged.webm', sendTo, recorderEnabled: true }),
    );
    // This recording starts without a pending capture, so the chat of the first one must not
    // appear in its request.
    await startRecording();
    await say('stop');
    expect(host.openVideoEditor).toHaveBeenLastCalledWith(expect.not.objectContaining({ sendTo }));
  });

  it('offers a display that was connected after the app had started', async () => {
    await open();
    // Set only after the panel has opened. The second display can therefore appear in the dialog
    // only if the click on Record asks the host again.
    host.listScreens.mockResolvedValueOnce([screen, { ...screen, id: 's2', displayId: 'd2' }]);
    await press('Record');
    const displays = [expect.objectContaining({ id: 'd1' }), expect.objectContaining({ id: 'd2' })];
    expect(host.openCaptureDialog).toHaveBeenLastCalledWith(expect.objectContaining({ displays }));
  });

  it('saves a recording if the editor can’t open it, and offers a retry if saving fails too', async () => {
    await open();
    // The editor now fails for every recording in this test, so each one takes the path to the
    // captures folder.
    host.openVideoEditor.mockRejectedValue(new Error('no window'));
    await startRecording();
    await say('stop');
    expect(text()).toContain('It was saved with your captures.');

    // Null means that the file wasn't saved. The two values are for the two recordings in the
    // loop, so the later retry succeeds again.
    host.saveVideoToDefaultPath.mockResolvedValueOnce(null).mockResolvedValueOnce(null);
    for (const _ of ['one', 'two']) {
      await startRecording();
      await say('stop');
      expect(text()).toContain('The recording could not be saved.');
    }
    await press('Save recording');
    // Five calls: one for the first recording, two for the failed ones, and two for the retry,
    // which saves both of them. The error is then gone.
    expect([host.saveVideoToDefaultPath.mock.calls.length, text()]).toEqual([5, expect.not.stringContaining('saved.')]);
  });

  it('discards the recording and starts a new one when the user clicks Restart', async () => {
    const { recorders } = await open();
    await startRecording();
    await say('restart');
    expect([recorders.length, recorders[1]?.state]).toEqual([2, 'recording']);
    expect(host.restoreAppWindow).not.toHaveBeenCalled();
    // No editor opens for the discarded recording, and the overlay was shown only once, because
    // the new recording goes on in the same one.
    expect([host.openVideoEditor, host.showRecordingOverlay].map((call) => call.mock.calls.length)).toEqual([0, 1]);
    await say('discard');
    expect(host.restoreAppWindow).toHaveBeenCalledOnce();
    expect(host.openVideoEditor).not.toHaveBeenCalled();
  });

  it('a Discard command that arrives before a recording does not affect it', async () => {
    await open();
    // No recording exists yet. If the command were remembered, it would discard the next
    // recording, and Stop would open no editor.
    await say('discard');
    await startRecording();
    await say('stop');
    expect(host.openVideoEditor).toHaveBeenCalledOnce();
  });

  it('saves a running recording in the captures folder when the user signs out', async () => {
    const { leave, recorders } = await open();
    await startRecording();
    await leave();
    // Stopping, staging and saving go on after the panel is gone, so the test has to wait for
    // them.
    await act(settle);
    expect(recorders[0]?.state).toBe('inactive');
    expect(host.saveVideoToDefaultPath).toHaveBeenCalledWith(expect.objectContaining({ sourcePath: '/staged.webm' }));
  });

  it('starts no recording if the user signs out while the recording is being prepared', async () => {
    const { leave, recorders } = await open();
    // Takes the `resolve` function out of the promise, so that the test decides when the list of
    // screens arrives.
    let list = (_screens: (typeof screen)[]) => {};
    const listed = new Promise<(typeof screen)[]>((resolve) => {
      list = resolve;
    });
    // The preparation now waits for this list, so the sign-out below happens in the middle of it.
    host.listScreens.mockReturnValueOnce(listed);
    await startRecording();
    await leave();
    list([screen]);
    await settle();
    // Checks the states instead of the number of recorders: a recorder may exist, but it must not
    // be running.
    expect(recorders.map(({ state }) => state)).not.toContain('recording');
    expect(host.saveVideoToDefaultPath).not.toHaveBeenCalled();
  });

  // The last two values are the command sent after Restart and the number of editors that must
  // open.
  it.each([
    ['Stop', 'keeps the recording', 'stop', 1],
    ['Discard', 'shows the app again', 'discard', 0],
  ] as const)(
    'if the user clicks %s right after Restart, %s instead of starting a new one',
    async (_button, _effect, last, editors) => {
      const { recorders } = await open();
      await startRecording();
      // Both commands are sent in the same `act`. With `say`, the restart would be complete before
      // the second command arrives.
      await act(async () => {
        command('restart');
        // The recording ends at once, but its video is only complete later.
        await Promise.resolve();
        command(last);
      });
      await act(settle);
      // A single recorder shows that the restart was given up. Stop still delivers the first
      // recording to one editor, Discard delivers none.
      expect([recorders.length, host.openVideoEditor.mock.calls.length]).toEqual([1, editors]);
      expect(host.restoreAppWindow).toHaveBeenCalled();
    },
  );

  it.each([
    ['ends', 'stop', 'inactive'],
    ['pauses', 'pause', 'paused'],
  ] as const)('a recording that is still starting %s when the user clicks %s', async (_what, pressed, state) => {
    const { openStream, recorders } = await open();
    // `goOn` releases the stream. Until then, the recording stays in its starting phase, and the
    // command arrives before there is a recorder.
    let goOn = () => {};
    const waiting = new Promise<void>((resolve) => {
      goOn = resolve;
    });
    // Keeps the normal behaviour of the fake, so that the delayed call can still return a usable
    // stream.
    const ready = openStream.getMockImplementation();
    openStream.mockImplementationOnce(async (constraints) => {
      await waiting;
      return ready?.(constraints) as Promise<MediaStream>;
    });
    await startRecording();
    await say(pressed);
    expect(recorders).toHaveLength(0);
    goOn();
    await act(settle);
    // The early command must take effect once the stream is there. Stop ends the recorder and
    // explains that nothing was recorded; Pause leaves it paused, without this message.
    expect([recorders[0]?.state, text().includes('so nothing was recorded')]).toEqual([state, pressed === 'stop']);
    // Ends the paused recording, so that it doesn't outlast the test.
    if (pressed === 'pause') await say('discard');
    expect(host.openVideoEditor).not.toHaveBeenCalled();
  });

  it('shows an error when a recording can’t start', async () => {
    const { openStream } = await open();
    openStream.mockRejectedValue(new Error('NotReadable'));
    await startRecording();
    // “Screenshots” is simply the text before the message on the page. The match proves that
    // nothing stands between them, whereas without a screen, as below, a hint about the sources
    // precedes the error.
    expect(text()).toContain('ScreenshotsCould not start recording.');
    host.listScreens.mockResolvedValue([]);
    await startRecording();
    expect(text()).toContain('Refresh sources and try again. Could not start recording.');
    host.listScreens.mockResolvedValue([screen]);
  });

  it('asks the user for missing permissions before a recording starts', async () => {
    // The type of the mock knows only `granted`, hence the cast.
    host.getScreenCapturePermissionStatus.mockResolvedValue('denied' as never);
    const { recorders, given } = await open({ parked: true });
    await startRecording();
    // The panel is parked, so it must ask to be shown. Otherwise, the user wouldn't see the
    // request for permission.
    expect(given.onSurfacePanel).toHaveBeenCalled();
    expect([recorders.length, text()]).toEqual([
      0,
      expect.stringContaining('Recording needs the following permission.'),
    ]);
    host.getScreenCapturePermissionStatus.mockResolvedValue('granted');
    // Granting the permission isn't enough: the user has the status checked again and then starts
    // the recording from the same place.
    await press('Recheck');
    await press('Start recording');
    expect(recorders).toHaveLength(1);
    await say('discard');
  });
});

it('hides the app during a full-screen capture from the Clips panel, but not if a shortcut starts the capture', async () => {
  const { draw } = await open();
  await press('More ways to capture');
  const entry = [...document.querySelectorAll<HTMLElement>('[role=menuitem]')];
  // An entry also contains its shortcut, so its text is searched for a part instead of being
  // compared as a whole.
  await act(async () => entry.find(({ textContent }) => textContent?.includes('Full Screen'))?.click());
  await act(settle);
  await draw({ pendingCapture: { action: 'clips.captureScreen', requestId: 4 } });
  await act(settle);
  // The first call comes from the menu, where the app itself would cover the screen. The second
  // comes from `pendingCapture`, as with a shortcut, and must leave the app visible because the
  // user may want to capture it.
  expect(host.captureScreen.mock.calls).toEqual([[{ sourceId: 's1', hideAppWindow: true }], [{ sourceId: 's1' }]]);
  expect(host.openImageEditor).toHaveBeenCalledWith(
    expect.objectContaining({ copyOnSave: true, recorderEnabled: true }),
  );
});

it('keeps the Clips panel loaded while the user selects a window to capture', async () => {
  const { given } = await open();
  await press('More ways to capture');
  const entry = [...document.querySelectorAll<HTMLElement>('[role=menuitem]')];
  // `find` takes the first match. The entry for a window comes before the one for a scrolling
  // window, which contains the same word.
  await act(async () => entry.find(({ textContent }) => textContent?.includes('Window'))?.click());
  expect(host.openCaptureDialog).toHaveBeenCalledWith(expect.objectContaining({ kind: 'window-picker' }));
  expect(given.onKeepAlive).toHaveBeenCalled();
});

it('shows an error instead of taking a screenshot if there is no screen', async () => {
  host.listScreens.mockResolvedValue([]);
  const { given } = await open({ parked: true, pendingCapture: { action: 'clips.captureScreen', requestId: 2 } });
  // The mock must not be called at all: without a screen, there is no source id to pass.
  expect([text(), host.captureScreen.mock.calls.length]).toEqual([expect.stringContaining('No screen source'), 0]);
  expect(given.onSurfacePanel).toHaveBeenCalled();
  host.listScreens.mockResolvedValue([screen]);
});

it('removes an error when the user opens another list', async () => {
  host.listScreens.mockResolvedValue([]);
  await open({ recorderEnabled: true, pendingCapture: { action: 'clips.captureScreen', requestId: 2 } });
  expect(text()).toContain('No screen source');
  // Opening another list is enough to remove the message; the user doesn't have to close it.
  await press('My recordings');
  expect(text()).not.toContain('No screen source');
  host.listScreens.mockResolvedValue([screen]);
});

it('lists only the captures on this device that are not uploaded yet', async () => {
  const { draw } = await open();
  // With the recorder off, both captures are listed, whatever their upload state.
  expect(text()).toContain('2 captures on this device');
  const upload = { captureId: 'a.webm', savedPath: '', phase: 'done' as const, loaded: 1, total: 1, url: 'https://a' };
  // The finished upload refers to `a.webm` by its id, so only `b.png` remains in the list.
  await draw({ recorderEnabled: true, uploads: { 'a.webm': upload } });
  await press('Not uploaded1');
  expect(text()).toContain('1 capture on this device');
  await press('Videos');
  // The remaining capture is an image, so the filter for videos leaves no card.
  expect(document.querySelectorAll('[data-testid=capture-card]')).toHaveLength(0);
});

it('opens a screenshot when the user clicks the pen on its image', async () => {
  // Must be set before `open`, because the panel requests the list when it appears.
  host.listSavedCaptures.mockResolvedValueOnce([saved('b.png', { editable: true })]);
  await open();
  await act(async () => document.querySelector<HTMLElement>('[title="Annotations can still be edited"]')?.click());
  expect(host.readImageFile).toHaveBeenCalledWith({ path: '/Pictures/b.png' });
});

it('shows the beginning of a list or filter, even if the previous one was scrolled', async () => {
  await open({ recorderEnabled: true });
  // Searches for the element at each call, because the panel may replace it when the list changes.
  // CSS modules can change the class name, so only a part of it is compared.
  const list = () => document.querySelector('[class*="body"]') as Element;
  // jsdom computes no layout but keeps the assigned value. A later 0 therefore means that the
  // panel has scrolled back or has created a new element.
  list().scrollTop = 300;
  await press('Not uploaded2');
  expect([list().scrollTop, list().textContent]).toEqual([0, expect.stringContaining('a.webm')]);
  list().scrollTop = 300;
  await press('Videos');
  expect(list().scrollTop).toBe(0);
});

describe('opening a saved screenshot again', () => {
  const image = { dataUrl: 'data:image/png;base64,AA', width: 4, height: 3, capturedAt: '' };
  // `marksAt` identifies the version of the annotations. `then` stands for the version known on
  // this device, `later` for the one from the library, so the request shows which of them was
  // opened.
  const cloud = { recordingId: 9, url: 'https://w/9', uploadedAt: '', marksAt: 'then' };
  const shared = { id: 9, title: 'Shared' } as Recording;
  const bundle: AnnotationsSidecar = {
    format: ANNOTATIONS_FORMAT,
    version: 1,
    createdAt: 'later',
    image: { width: 4, height: 3 },
    original: { dataUrl: image.dataUrl },
    ops: [],
  };

  it.each<[string, Partial<CapturedImage>, Partial<SavedCapture>, Partial<ClipsPanelProps>, object | null]>([
    [
      'is saved to the same file if it was never uploaded',
      { annotations: [] },
      {},
      {},
      { savedPath: '/Pictures/b.png' },
    ],
    ['updates its recording, even without annotations', {}, { cloud }, {}, { cloudRecordingId: 9, marksAt: 'then' }],
    [
      'updates the recording to which it is being uploaded',
      {},
      {},
      { uploads: { 'b.png': { phase: 'uploading', recordingId: 9 } as UploadEntry } },
      { cloudRecordingId: 9 },
    ],
    [
      'opens with the annotations that a colleague has added in the library',
      { annotations: [] },
      { cloud },
      { onFetchNewerAnnotations: async () => ({ recording: shared, bundle }) },
      { title: 'Shared', cloudRecordingId: 9, marksAt: 'later' },
    ],
    [
      'opens as it was just saved, while the library still has the older version',
      { annotations: [] },
      {},
      {
        uploads: { 'b.png': { phase: 'uploading', recordingId: 9 } as UploadEntry },
        // The library does return annotations here, but the upload is still running. The file on
        // this device is therefore newer and must win.
        onFetchNewerAnnotations: async () => ({ recording: shared, bundle }),
      },
      { savedPath: '/Pictures/b.png', cloudRecordingId: 9 },
    ],
    ['does not open if one of its annotations can’t be read', { hasUnreadableAnnotations: true }, {}, {}, null],
    [
      'does not open if a colleague’s annotation can’t be read',
      { annotations: [] },
      { cloud },
      { onFetchNewerAnnotations: async () => 'unreadable' },
      null,
    ],
  ])('when the user opens a saved screenshot again, the screenshot %s', async (_, read, listed, changes, expected) => {
    // Each case gives, in this order, changes to the file that was read, to the listed capture and
    // to the props, and then the fields expected in the request to the editor.
    host.listSavedCaptures.mockResolvedValueOnce([saved('b.png', listed)]);
    host.readImageFile.mockResolvedValueOnce({ ...image, ...read });
    await open(changes);
    await press('b.png');
    const requests = host.openImageEditor.mock.calls as unknown as [ImageEditorRequest][];
    // Null as the expected value means that the editor must not open, so the list of requests has
    // to be empty.
    expect(requests.map(([request]) => request)).toEqual(expected ? [expect.objectContaining(expected)] : []);
    // Without `savedPath`, the editor saves a new file, so that the original on this device stays unchanged.
    if (expected && !('savedPath' in expected)) expect(requests[0]?.[0]).not.toHaveProperty('savedPath');
  });
});

it('focuses the search field whenever the Clips panel opens', async () => {
  const { draw } = await open({ parked: true });
  const hasKeys = () => document.activeElement?.getAttribute('placeholder') === 'Search recordings';
  // A parked panel must not take the focus from the part of the app that the user is working in.
  expect(hasKeys()).toBe(false);
  await draw({ parked: false });
  expect(hasKeys()).toBe(true);
});

it('reloads the captures when the user returns to the app', async () => {
  await open();
  host.listSavedCaptures.mockResolvedValueOnce([saved('a.webm')]);
  // The window gets the focus when the user returns. No change of the library is reported here, so
  // the event alone must cause the reload.
  await act(async () => dispatchEvent(new Event('focus')));
  expect(text()).toContain('1 capture on this device');
});

it('does not say that there are no captures while they are still loading', async () => {
  let end = (_captures: SavedCapture[]) => {};
  // Keeps the first list pending until the test calls `end`.
  host.listSavedCaptures.mockReturnValueOnce(new Promise((resolve) => (end = resolve)));
  await open();
  const claims = () => ['No recordings yet', '0 captures'].map((claim) => text().includes(claim));
  // Neither the empty state nor a count of zero may appear before the list arrives. Both are
  // correct only after the host has returned an empty list.
  expect(claims()).toEqual([false, false]);
  await act(async () => end([]));
  expect(claims()).toEqual([true, true]);
});

it('ignores an outdated list of captures that arrives after a newer one', async () => {
  await open();
  let end = (_captures: SavedCapture[]) => {};
  // The first reload stays open while a second one starts and finishes with three captures.
  host.listSavedCaptures.mockReturnValueOnce(
    new Promise((resolve) => {
      end = resolve;
    }),
  );
  await act(async () => libraryChanged());
  host.listSavedCaptures.mockResolvedValueOnce([saved('a.webm'), saved('b.png'), saved('c.png')]);
  await act(async () => libraryChanged());
  // The answer to the older request arrives last and has one capture. If it replaced the newer
  // list, the count would be 1 instead of 3.
  await act(async () => end([saved('a.webm')]));
  expect(text()).toContain('3 captures on this device');
});

it('waits for the server’s confirmation before it says that all captures are uploaded', async () => {
  // According to the data on this device, the capture is uploaded as recording 4. The panel must
  // still ask the server, because the recording may no longer exist there.
  const cloud = { recordingId: 4, url: 'https://a', uploadedAt: '' };
  host.listSavedCaptures.mockResolvedValueOnce([saved('a.webm', { cloud })]);
  let tell = (_isKnown: boolean) => {};
  const onCheckUploaded = vi.fn(
    () =>
      new Promise<boolean>((resolve) => {
        // Each check replaces `tell`, so the call after Retry answers the second request, not the
        // first.
        tell = resolve;
      }),
  );
  await open({ recorderEnabled: true, onCheckUploaded });
  await press('Not uploaded');
  const claim = 'Everything on this device is in the cloud.';
  // The nested arrays mean one call with one argument, the list `[4]`. The claim is missing
  // because the answer is still open.
  expect([onCheckUploaded.mock.calls, text().includes(claim)]).toEqual([[[[4]]], false]);
  await act(async () => tell(false));
  expect(text()).not.toContain(claim);
  await press('Retry');
  await act(async () => tell(true));
  expect(text()).toContain(claim);
});

it.each(['loaded', 'error'] as const)(
  'reloads the uploaded recordings when the user opens the Clips panel again (result of the previous request: %s)',
  async (phase) => {
    const { draw, given } = await open({ recorderEnabled: true, cloud: { ...props().cloud, phase } });
    await draw({ parked: true });
    await draw({ parked: false });
    // One request when the panel first opens and one when it returns. Parking it causes none.
    expect(given.onLoadCloud).toHaveBeenCalledTimes(2);
  },
);

it('when the user drops files on the Clips panel, uploads the supported ones and shows an error for the others', async () => {
  // 3600 seconds appear as `1:00:00`. The 8 plays come from `engagement`, not from the 3 views in
  // the recording.
  const recording = { id: 9, kind: 'video', status: 'ready', title: 'Tour', duration_seconds: 3600, views_count: 3 };
  const cloud = { ...props().cloud, items: [recording as Recording] };
  const engagement = { 9: { plays: 8, uniqueViewers: 2, completionRate: null, commentsCount: 1 } };
  const { given, draw } = await open({ recorderEnabled: true, cloud, engagement });
  expect(text()).toContain('1:00:00');
  expect(text()).toContain('Plays8');

  vi.spyOn(platform.webUtils, 'getPathForFile').mockReturnValue('/tmp/x');
  const files = [new File(['1'], 'Plan.PNG', { lastModified: 5 }), new File(['2'], 'notes.txt')];
  const drop = new Event('drop', { bubbles: true, cancelable: true });
  // Adds the data of a drag to a plain event, since the test only needs these fields of it.
  Object.assign(drop, { dataTransfer: { types: ['Files'], files, items: [] } });
  await act(async () => document.querySelector('section')?.dispatchEvent(drop));
  // The id consists of the modification time and the file name, here 5 and `Plan.PNG`. The ending
  // is recognised in capitals too, and isn't part of the title.
  expect(given.onUpload).toHaveBeenCalledWith(
    expect.objectContaining({ id: '5-Plan.PNG', kind: 'image', title: 'Plan' }),
  );
  const upload = { captureId: '5-Plan.PNG', savedPath: '/tmp/x', phase: 'processing', loaded: 1, total: 1 } as const;
  const cards = () => document.querySelectorAll('[data-testid=capture-card]').length;
  // One card is for recording 9, the other for the dropped file. As soon as the upload names 9 as
  // its recording, both are the same item, and one card remains.
  expect(cards()).toBe(2);
  await draw({ uploads: { '5-Plan.PNG': { ...upload, recordingId: 9 } } });
  expect(cards()).toBe(1);
  expect(text()).toContain("“notes.txt” can't be uploaded.");
});

it('shows a spinner in "Load more" while the next page of the library is loading, and the button after an error', async () => {
  const items = [{ id: 5, title: 'Demo' } as Recording];
  // A cursor that isn't null means that there are more pages, so the button is shown.
  const cloud = { ...props().cloud, items, cursor: 5 };
  const { draw } = await open({ recorderEnabled: true, cloud });
  await draw({ cloud: { ...cloud, phase: 'loading' } });
  expect(button('Load more')?.dataset.loading).toBe('true');
  await draw({ cloud: { ...cloud, phase: 'error' } });
  expect(button('Load more')?.dataset.loading).toBeUndefined();
  // Necessary in addition to the previous check, which would also pass if the button were missing.
  expect(button('Load more')).toBeDefined();
});

it.each([
  ['restoreRecording', 'Restore', true],
  ['deleteRecording', 'Delete', false],
] as const)(
  'during %s, the card is pale, so that users don’t click again and hit the next one',
  async (call, name, deleted) => {
    store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
    let fail = (_reason: Error) => {};
    // The request stays open until the test calls `fail`, so that the state during the request can
    // be checked.
    const response = new Promise<never>((_, reject) => (fail = reject));
    vi.spyOn(recorderService, call).mockReturnValueOnce(response);
    // `deleted` decides which command the menu offers: Restore for a deleted recording, Delete for
    // any other.
    const items = [{ id: 5, title: 'Demo', deleted } as Recording];
    await open({ recorderEnabled: true, cloud: { ...props().cloud, items } });
    const isBusy = () => document.querySelector('[data-testid=capture-card]')?.ariaBusy;
    // The entries exist only after the menu has opened, so this click needs its own `act` before
    // the search for the entry.
    await act(async () => document.querySelector<HTMLElement>('[title=More]')?.click());
    const entry = [...document.querySelectorAll<HTMLElement>('[role=menuitem]')].find(
      (each) => each.textContent === name,
    );
    await act(async () => entry?.click());
    expect(isBusy()).toBe('true');
    await act(async () => fail(new Error('offline')));
    await act(settle);
    // The card must become usable again after an error too, so that the user can repeat the
    // command.
    expect(isBusy()).toBe('false');
  },
);
