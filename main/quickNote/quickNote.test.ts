/*
 * Runs the quick note manager against a fake Electron, with a real file on the disk and a fake
 * clock. Messages from the main page and from the note's page are imitated, and the tests look at
 * what is sent to the main window, what is in the file and where windows are. Calling start again
 * with the same file stands for a restart: memory is gone, the file stays. A user's context has to
 * arrive before notes are written, because notes belong to a user.
 */
import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { quickNoteChannels as channels } from '../../common/quickNotes';
import { preventToastOverlap } from '../screencapture/windows/cornerWindows';
import { hostFolder } from '../startup/hostPaths';
import { hostState } from '../startup/hostState';
import { app, BrowserWindow, ipcMain, nativeTheme, resetFakeElectron } from '../testing/fakeElectron';
import { fromPage } from '../testing/fromPage';
import { temporaryFolder } from '../testing/temporaryFolder';
import { findQuickNoteBounds, placeQuickNoteWindow } from './placeQuickNoteWindow';
import { QuickNoteWindowManager } from './quickNoteWindow';

vi.mock('electron', () => import('../testing/fakeElectron'));

let file: string;
let main: BrowserWindow;
let note: QuickNoteWindowManager;
const onAvailabilityChanged = vi.fn();
const showMainWindow = vi.fn();

/**
 * Replaces the manager and the fake windows but keeps the file. Without app.quit before it, this
 * acts like a killed app.
 */
function start(): void {
  // The previous manager's listeners would otherwise still react to messages meant for the new
  // one.
  for (const source of [ipcMain, nativeTheme]) source.removeAllListeners();
  resetFakeElectron();
  main = new BrowserWindow();
  hostState.mainWindow = main as never;
  const texts = { translate: (key: string) => key, language: () => 'en-US' };
  const hooks = {
    getMainWindow: () => main as never,
    showMainWindow,
    ...texts,
    stateFile: file,
    onAvailabilityChanged,
  };
  note = new QuickNoteWindowManager(hooks);
  note.install();
}

beforeEach(() => {
  // The clock must be faked before start, so that timers set by the new manager are under the
  // test's control.
  vi.useFakeTimers();
  file = join(temporaryFolder(), 'state', 'quick-notes.json');
  start();
  // Vitest runs a function returned from beforeEach as cleanup after the test.
  return () => vi.useRealTimers();
});

/**
 * The accent isn't a plain colour on purpose: a later test expects the theme to reach the note
 * without it.
 */
const context = (userId: string | null, available = true) =>
  fromPage(main, channels.context, { available, userId, theme: { accent: 'url(x)' } });
const noteWindow = () => BrowserWindow.all.find((win) => note.owns(win as never)) as BrowserWindow;
const sentNotes = () =>
  main.webContents.sent
    .filter(([channel]) => channel === channels.file)
    .map(([, sent]) => sent as { id: string; body: string });
const respond = (id: string, ok: boolean, retry = false) => fromPage(main, channels.filed, { id, ok, retry });

/**
 * Imitates a message from the note's own page: the sender is the note's window, and the frame is a
 * top-level one with the address of its file. The resolved promise lets callers await it like
 * fromPage.
 */
const fromNote = (channel: string, ...values: unknown[]) => {
  const senderFrame = { url: `file://${join(hostFolder, 'quick-note/index.html')}`, parent: null };
  ipcMain.emit(channel, { sender: noteWindow().webContents, senderFrame }, ...values);
  return Promise.resolve();
};

async function write(body: string, close = true): Promise<void> {
  note.open('tray');
  // No real page loads here, so the test has to announce the end of loading itself.
  noteWindow().webContents.emit('did-finish-load');
  await fromNote(channels.draft, { title: '', body });
  if (close) await fromNote(channels.close, { title: '', body });
}

test('a quick note is kept on the disk until the main window has saved it, even if the app restarts', async () => {
  await context('7@acme');
  await write('Milk');
  expect(sentNotes()).toMatchObject([{ body: 'Milk', ownerId: '7@acme', open: false }]);
  // The note has been sent but not confirmed, so it must still be in the file.
  expect(JSON.parse(readFileSync(file, 'utf8')).pending).toHaveLength(1);

  start();
  await context('8@acme');
  // The waiting note belongs to 7@acme, so signing in as somebody else must not send it.
  expect(sentNotes()).toEqual([]);
  await context('7@acme');
  const [sent] = sentNotes();
  await respond(sent?.id ?? '', true);
  expect(JSON.parse(readFileSync(file, 'utf8')).pending).toEqual([]);
});

test('quick notes from an earlier run are not lost if their file can’t be read at startup', async () => {
  await context('7');
  await write('Old');
  renameSync(file, `${file}.away`);
  // A folder in place of the file makes reading fail in a different way from a file that doesn't
  // exist.
  mkdirSync(file);
  start();
  await context('7');
  await write('New');
  rmSync(file, { recursive: true });
  renameSync(`${file}.away`, file);
  // With the file readable again, the manager has five seconds to combine both runs. The older
  // note must come first.
  vi.advanceTimersByTime(5000);
  const { pending } = JSON.parse(readFileSync(file, 'utf8'));
  expect(pending.map(({ body }: { body: string }) => body)).toEqual(['Old', 'New']);
});

test('if the main window does not respond, a quick note is sent up to five times, and then the next one is sent', async () => {
  await context('7');
  await write('One');
  // After 20 seconds, there is still one attempt; after 50 seconds in total, there are two. The
  // long wait that follows adds only three more, so the limit of five ends the attempts and not
  // the clock.
  vi.advanceTimersByTime(20_000);
  expect(sentNotes()).toHaveLength(1);
  vi.advanceTimersByTime(30_000);
  expect(sentNotes()).toHaveLength(2);
  vi.advanceTimersByTime(500_000);
  expect(sentNotes()).toHaveLength(5);
  await write('Two');
  expect(sentNotes().at(-1)?.body).toBe('Two');
  await respond(sentNotes().at(-1)?.id ?? '', false, false);
  // Of the two notes written, one is still pending after this refusal without a retry.
  expect(note.pendingNotes()).toHaveLength(1);
});

test('the quick note closes when the user clicks elsewhere, but not if they have chosen to keep it on the screen', async () => {
  await context('7');
  await write('Thought', false);
  const win = noteWindow();
  await fromNote(channels.keep, true);
  win.focused = false;
  win.emit('blur');
  // The test lets 200 ms pass before it looks, so the window may close with a short delay after
  // losing focus.
  vi.advanceTimersByTime(200);
  expect(win.visible).toBe(true);
  await fromNote(channels.keep, false);
  win.emit('blur');
  vi.advanceTimersByTime(200);
  expect([win.visible, sentNotes().map(({ body }) => body)]).toEqual([false, ['Thought']]);
});

test('the quick note moves a toast that is in its way, and moves the toast back when the note closes', async () => {
  await context('7');
  // The toast is put exactly where a note without a saved position would open, so the two are sure
  // to overlap.
  const { x, y } = findQuickNoteBounds(null);
  const card = new BrowserWindow({ x, y, width: 380, height: 100 });
  preventToastOverlap(card as never);
  await write('Thought', false);
  const { bounds } = noteWindow();
  // The top of the toast must be at or below the bottom edge of the note.
  expect(card.bounds.y).toBeGreaterThanOrEqual(bounds.y + bounds.height);
  await fromNote(channels.close, { title: '', body: '' });
  expect(card.bounds).toMatchObject({ x, y });
});

test('the text in an open quick note is kept after a quit, a sign-out or a crash of its page', async () => {
  await context('7');
  await write('Before the sign-out', false);
  // Signing out while the note is open must store its text under the user who wrote it.
  await context(null, false);
  expect(onAvailabilityChanged).toHaveBeenLastCalledWith(false);
  await context('7');
  await write('Before the crash', false);
  noteWindow().webContents.emit('render-process-gone', {}, { reason: 'crashed' });
  note.open('tray');
  noteWindow().webContents.emit('did-finish-load');
  // Uses the last show message, because the window may have received earlier ones. The draft has
  // survived the crash, and the unusable accent has been dropped from the theme.
  const [, show] = noteWindow().webContents.sent.findLast(([channel]) => channel === channels.show) ?? [];
  expect(show).toMatchObject({ draft: { body: 'Before the crash' }, theme: {} });
  app.quit();
  start();
  // Neither note was ever confirmed by the main window, so both are pending after the restart, in
  // the order in which they were written.
  expect(note.pendingNotes().map(({ body }) => body)).toEqual(['Before the sign-out', 'Before the crash']);
});

test('a quick note is saved when its window closes, even if a quit was cancelled before', async () => {
  await context('7');
  await write('Thought', false);
  // Cancels only the first quit. The manager must not go on believing that the app is ending, or
  // the close below wouldn't send the note.
  app.once('before-quit', (event) => event.preventDefault());
  app.quit();
  noteWindow().close();
  expect(sentNotes()).toMatchObject([{ body: 'Thought' }]);
});

test('if the app is killed, the text in an open quick note is kept, unless the user has deleted it', async () => {
  await context('7');
  await write('Half a thou', false);
  // The text changes every 600 ms, as when somebody keeps typing. One second after the last
  // change, the newest text must be on the disk.
  for (const body of ['Half a thoug', 'Half a thought']) {
    vi.advanceTimersByTime(600);
    await fromNote(channels.draft, { title: '', body });
  }
  vi.advanceTimersByTime(1000);
  start();
  expect(note.pendingNotes()).toMatchObject([{ body: 'Half a thought', ownerId: '7' }]);
  await context('7');
  await respond(sentNotes()[0]?.id ?? '', true);
  await write('Never mind', false);
  vi.advanceTimersByTime(1000);
  // The draft has already been written to the file by now, so closing the note empty must also
  // remove it there; otherwise, the deleted text would return after the restart.
  await fromNote(channels.close, { title: '', body: '' });
  start();
  expect(note.pendingNotes()).toEqual([]);
});

test('after a crash of the quick note, the next user does not see the text of the previous one', async () => {
  await context('7');
  await write('Mine alone', false);
  // The crash leaves a draft waiting to be shown again. The sign-out that follows has to turn it
  // into a pending note of user 7, so that user 8 starts with an empty one.
  noteWindow().webContents.emit('render-process-gone', {}, { reason: 'crashed' });
  await context(null, false);
  await context('8');
  await write('', false);
  const [, show] = noteWindow().webContents.sent.findLast(([channel]) => channel === channels.show) ?? [];
  expect(show).toMatchObject({ draft: { body: '' } });
  expect(note.pendingNotes()).toMatchObject([{ body: 'Mine alone', ownerId: '7' }]);
});

test('the quick note does not open after a sign-out, even if the user has opened it while its page was loading', async () => {
  await context('7');
  note.open('tray');
  // The sign-out falls between the request to open and the end of loading, so the manager must
  // check again before it shows the window.
  await context(null, false);
  noteWindow().webContents.emit('did-finish-load');
  expect(noteWindow().visible).toBe(false);
});

test('a damaged file of quick notes is kept under another name', () => {
  const folder = dirname(file);
  // Nothing has been saved yet in this test, so the folder for the file doesn't exist.
  mkdirSync(folder);
  writeFileSync(file, '{"pending": [');
  start();
  expect(note.pendingNotes()).toEqual([]);
  // The damaged file must be the only one left, renamed with digits at the end, so its content can
  // still be recovered.
  expect(readdirSync(folder)).toEqual([expect.stringMatching(/^quick-notes\.json\.unreadable-\d+$/)]);
});

test.each([
  ['at its last position', { x: 10, y: 10, width: 400, height: 300 }, { x: 10, y: 10, width: 400, height: 300 }],
  [
    'with its minimum size if it was smaller',
    { x: 10, y: 10, width: 40, height: 30 },
    { x: 10, y: 10, width: 300, height: 220 },
  ],
  [
    'on the current display if its last position is not visible',
    { x: 5000, y: 10, width: 400, height: 300 },
    { x: 596, y: 24, width: 380, height: 320 },
  ],
  ['in the corner the first time', null, { x: 596, y: 24, width: 380, height: 320 }],
])('the quick note opens %s', (_, saved, place) => {
  // On this display, the default corner is x = 0 + 1000 - 380 - 24 = 596 and y = 0 + 24 = 24. A
  // saved x of 5000 lies far beyond the right edge at 1000, so that row falls back to the same
  // corner.
  const area = { x: 0, y: 0, width: 1000, height: 800 };
  expect(placeQuickNoteWindow(saved, { workAreas: [area], nearest: area })).toEqual(place);
});
