/*
 * Tests the upload toast at two levels. The first block feeds events into the state function and
 * compares the resulting texts. The second drives the whole toast with fake windows and fake
 * timers, playing the page's part by emitting load events, and checks which outcomes go to the
 * toast and which to the fallback notification. The last test covers the setting for the screen
 * corner.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import type { UploadToastView } from '../../../common/captureRecords';
import { englishTable } from '../../../lang/englishTable';
import { BrowserWindow, resetFakeElectron } from '../../testing/fakeElectron';
import { fromPage } from '../../testing/fromPage';
import { createUploadToast, isUploadToastWindow } from './createUploadToast';
import { getPopupCorner, setPopupCorner } from './popupCorner';
import { nextToastState, toastView, type UploadToastEvent, type UploadToastState } from './uploadToastState';

// Vitest moves this call above the imports, so the toast's code opens its windows in the same fake
// module from which this file takes BrowserWindow.
vi.mock('electron', () => import('../../testing/fakeElectron'));

const translate = (key: string) => englishTable[key] ?? key;

describe('the text of the upload toast', () => {
  // Applies the events in order, starting without a toast. They belong to upload `a` unless an
  // event brings its own `id`, which wins because it is spread last.
  const stateOf = (...events: Partial<UploadToastEvent>[]) =>
    events.reduce<UploadToastState | null>(
      (state, event) => nextToastState(state, { id: 'a', ...event } as UploadToastEvent),
      null,
    );
  const begin = { type: 'begin', kind: 'video' } as const;
  const sending = (loaded: number, total: number) => ({ type: 'progress', loaded, total }) as const;

  // Each row has the name of the case, its events and the fields to check in the view.
  test.each<[string, Partial<UploadToastEvent>[], Partial<UploadToastView>]>([
    [
      'an upload that begins',
      [begin],
      { title: 'Saving recording to cloud', body: 'Preparing upload…', progress: null },
    ],
    ['an upload of unknown size', [begin, sending(5, 0)], { body: 'Uploading… 0%', progress: 0 }],
    ['an upload that is half done', [begin, sending(512, 1024)], { body: 'Uploading… 50%', progress: 0.5 }],
    [
      'an upload that reports more bytes than the file has',
      [begin, sending(9, 8)],
      { body: 'Uploading… 100%', progress: 1 },
    ],
    [
      'an upload while another one reports its progress',
      [begin, { id: 'b', ...sending(1, 2) }],
      { body: 'Preparing upload…' },
    ],
    [
      'progress that arrives after the whole file was sent',
      [begin, { type: 'sent' }, sending(1, 2)],
      { progress: null, tone: 'progress' },
    ],
    [
      'a link that was copied during the upload',
      [begin, { type: 'link_copied', link: 'public' }],
      { title: 'Link copied — opens when done' },
    ],
    [
      'the end of an upload whose link was copied before',
      [begin, { type: 'link_copied', link: 'public' }, { type: 'copied', link: 'public' }],
      { title: 'Upload finished', body: 'The link you copied now opens', progress: 1, tone: 'success' },
    ],
    [
      'the end of an upload whose link was copied before, but can only be opened by the user',
      [begin, { type: 'link_copied', link: 'private' }, { type: 'copied', link: 'private' }],
      { title: 'Upload finished', body: 'Link copied — only you can open it until you share the recording' },
    ],
    [
      'a link that is copied after the upload',
      [begin, { type: 'copied', link: 'company' }, { type: 'link_copied', link: 'public' }],
      { title: 'Recording saved to cloud', body: 'Link copied' },
    ],
    [
      'a failed upload whose link was copied before',
      [begin, { type: 'failed', reason: 'size', early: true }],
      { title: 'Upload failed — link won’t open' },
    ],
    [
      'a cancelled upload whose link was copied before',
      [begin, { type: 'cancelled', early: true }],
      { title: 'Upload cancelled', tone: 'error' },
    ],
  ])('the toast shows the right text for %s', (_case, events, view) => {
    // Compares only the fields that the row names. If the events leave no toast, the state is null
    // and the match fails.
    const state = stateOf(...events);
    expect(state && toastView(state, translate)).toMatchObject(view);
  });

  // Without `early` nobody has the link yet, so there is nothing to warn about. The table's last
  // row shows that the toast stays open as an error when `early` is set.
  test('the toast closes after the upload was cancelled', () =>
    expect(stateOf(begin, { type: 'cancelled' })).toBeNull());
});

describe('the upload toast', () => {
  const fallback = vi.fn();
  const main = new BrowserWindow();
  // The tests in this block share this toast, so the state that one test leaves in it carries over
  // to the next.
  const toast = createUploadToast({ translate, getMainWindow: () => main as never, fallback });
  const windows = () => BrowserWindow.all.filter((win) => isUploadToastWindow(win as never));
  const begin = (id: string) => {
    toast.notice({ phase: 'begin', id, kind: 'image' });
    const win = windows()[0] as BrowserWindow;
    // Makes showInactive act like show in the fake window, so that a test can check `visible`. It
    // has to be set before the page's load event is emitted.
    win.showInactive = win.show;
    return win;
  };
  // The first word of each text that was sent to the page. 'Uploading… 49%' becomes 'Uploading…',
  // so the tests don't depend on the percentage.
  const titles = (win: BrowserWindow) =>
    win.webContents.sent.map(([, view]) => (view as UploadToastView).body.replace(/ .*/, ''));

  beforeEach(() => {
    vi.useFakeTimers();
    resetFakeElectron();
    fallback.mockClear();
    // Vitest runs the returned function after each test.
    return () => vi.useRealTimers();
  });

  test('the toast does not show every single progress report, and closes by itself after the upload', () => {
    const win = begin('a');
    win.webContents.emit('did-finish-load');
    // The fake clock stands still during these 50 reports, so none of them is sent yet. After 100
    // ms they result in a single 'Uploading…' view.
    for (let loaded = 0; loaded < 50; loaded += 1) toast.progress('a', loaded, 100);
    expect(titles(win)).toEqual(['Preparing']);
    vi.advanceTimersByTime(100);
    toast.sent('a');
    toast.notice({ phase: 'copied', id: 'a', kind: 'image', link: 'company' });
    expect(titles(win)).toEqual(['Preparing', 'Uploading…', 'Finishing', 'Link']);
    // The toast must stay for 5000 ms after the result: still open at 4999, closed one millisecond
    // later.
    vi.advanceTimersByTime(4999);
    expect(win.destroyed).toBe(false);
    vi.advanceTimersByTime(1);
    expect([win.destroyed, windows()]).toEqual([true, []]);
  });

  test('the toast shows the newest upload, and system notifications show the results of earlier ones', () => {
    const first = begin('a');
    const outcome = { phase: 'copied', id: 'a', kind: 'image', link: 'company' } as const;
    toast.notice(outcome);
    // The first toast's page never loaded, so nobody has seen its result. When the new upload
    // takes over the toast, that result must go to the fallback exactly once.
    const second = begin('b');
    second.webContents.emit('did-finish-load');
    expect([first.destroyed, second.visible]).toEqual([true, true]);
    expect(fallback).toHaveBeenCalledExactlyOnceWith(outcome);
    // The toast now belongs to `b`, so an outcome for `a` goes straight to the fallback.
    toast.notice(outcome);
    expect(fallback).toHaveBeenCalledTimes(2);
    toast.notice({ phase: 'cancelled', id: 'b' });
    expect(second.destroyed).toBe(true);
  });

  test('the result of an upload appears as a system notification if the toast’s page can’t load', () => {
    const win = begin('a');
    // The last argument says that the main frame failed. Without it, openToastWindow would ignore
    // the event.
    win.webContents.emit('did-fail-load', {}, -6, 'no file', '', true);
    expect(win.destroyed).toBe(true);
    const outcome = { phase: 'failed', id: 'a', kind: 'image', reason: 'network' } as const;
    toast.notice(outcome);
    expect(fallback).toHaveBeenCalledExactlyOnceWith(outcome);
  });

  test('if an upload fails before its toast has loaded, the toast shows the error afterwards', () => {
    const outcome = { phase: 'failed', id: 'a', kind: 'image', reason: 'network' } as const;
    const win = begin('a');
    toast.notice(outcome);
    // The end of an earlier upload must not replace the error.
    toast.notice({ ...outcome, id: 'earlier' });
    // This one call is for the earlier upload. The error of `a` is held back until its page has
    // loaded or failed.
    expect(fallback).toHaveBeenCalledOnce();
    fallback.mockClear();
    win.webContents.emit('did-finish-load');
    expect(win.webContents.sent.map(([, view]) => (view as UploadToastView).tone).at(-1)).toBe('error');
    const lost = begin('a');
    toast.notice(outcome);
    // The outcome still waits for the page here. Only when the page fails does it go to the
    // fallback, so that it is neither lost nor shown twice.
    expect(fallback).not.toHaveBeenCalled();
    lost.webContents.emit('did-fail-load', {}, -6, 'no file', '', true);
    expect(fallback).toHaveBeenCalledExactlyOnceWith(outcome);
  });

  test('a click closes the toast and shows the main window', async () => {
    const win = begin('a');
    main.minimized = true;
    // A click message from a window other than the toast must not close the toast.
    await fromPage(main, channels.recorderToastClick);
    expect(win.destroyed).toBe(false);
    await fromPage(win, channels.recorderToastClick);
    expect([win.destroyed, main.minimized, main.focused]).toEqual([true, false, true]);
  });
});

test('an invalid screen corner for toasts is ignored', () => {
  setPopupCorner('bottom-left');
  // Not one of the known corners, so the value set before must remain.
  setPopupCorner('center');
  expect(getPopupCorner()).toBe('bottom-left');
});
