/*
 * Exercises the host's drive features from end to end: requests go in through the fake main page,
 * real files are written to temporary folders, and a local test server plays the drive. Before
 * each test a new server, window and user data folder are set up, and a test then usually signs
 * in, offers a file on the server and asks the host to edit, upload or save something. Results
 * come back in two ways: as the answer to a request, and as reports that the host sends to the
 * page later, so tests poll for the reported state. The account binding is module state that
 * outlives a test, so a sign-out follows each one.
 */
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import os from 'node:os';
import { basename, dirname, join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import type {
  DriveSession,
  DriveSnapshot,
  TransferRow,
  WorkingCopy,
  ZipDestination,
} from '../../common/driveHostRecords';
import { grantFileAccess } from '../grantedFiles';
import { askBeforeQuit } from '../mainWindow/askBeforeQuit';
import { hostState } from '../startup/hostState';
import { relaunchApp } from '../startup/relaunchApp';
import { app, BrowserWindow, dialog, ipcMain, resetFakeElectron, shell } from '../testing/fakeElectron';
import { fromPage } from '../testing/fromPage';
import { temporaryFolder } from '../testing/temporaryFolder';
import { driveBinding } from './driveBinding';
import { driveQuitQuestion } from './driveQuitQuestion';
import { installDriveIpcHandlers } from './installDriveIpcHandlers';
import { TestDriveServer } from './testDriveServer';
import { workingFileName } from './workingCopies/workingFileName';

// Vitest moves this call above the imports, so the host modules that import from electron get the
// fake too.
vi.mock('electron', () => import('../testing/fakeElectron'));

/**
 * The answers of the system dialogs and the file manager. Unless a test sets another answer, the
 * open dialog returns no files and the save dialog counts as cancelled.
 */
const system = {
  openPath: vi.fn(async (_path: string) => ''),
  showItemInFolder: vi.fn(),
  showOpenDialog: vi.fn(async () => ({ canceled: false, filePaths: [] as string[] })),
  showSaveDialog: vi.fn(async (_win: object, _options: { defaultPath: string }) => ({ canceled: true, filePath: '' })),
};
// The functions are placed on the shared fake objects instead of replacing these, so modules that
// have already imported shell or dialog call them as well.
Object.assign(shell, { openPath: system.openPath, showItemInFolder: system.showItemInFolder });
Object.assign(dialog, { showOpenDialog: system.showOpenDialog, showSaveDialog: system.showSaveDialog });

let server: TestDriveServer;
let win: BrowserWindow;
/**
 * Sends a request as the main page would: 'pick' goes to the channel 'drive:pick'. The result type
 * is only asserted, so the caller must name the right one.
 */
const ask = <Result = void>(channel: string, payload: object = {}) =>
  fromPage(win, `drive:${channel}`, payload) as Promise<Result>;
const bind = (more: Partial<DriveSession> = {}) => ask<DriveSnapshot>('session', server.session(more));
/**
 * Imitates a restart of the app. The store is closed without a sign-out, so the working copies
 * stay on disk. The binding must be emptied before the new sign-in: with the same account still
 * bound, bindDriveSession would only replace the token and would not load the list of copies
 * again.
 */
const restart = () => {
  driveBinding.store?.close();
  Object.assign(driveBinding, { session: null, queue: null, store: null });
  return bind();
};
/** Combines all reports that the page has received, because each report contains only the uploads that have changed. */
const snapshot = () => {
  const reports = win.webContents.sent.flatMap(([channel, report]) =>
    channel === 'drive:snapshot' ? [report as DriveSnapshot] : [],
  );
  // A later report of an upload replaces its earlier row, but a Map keeps the position of the
  // first insertion. So if reports bring A, B and then A again, the result is the newer A followed
  // by B, and an index stays with the same upload for the whole test.
  const rows = new Map(reports.flatMap(({ transfers }) => transfers.map((row) => [row.id, row])));
  // Unlike uploads, copies are sent in full each time, so the last report alone gives the current
  // list. Before the first report, the list is empty.
  const { copies = [], ...latest } = reports.at(-1) ?? {};
  return { ...latest, transfers: [...rows.values()], copies };
};
/**
 * Polls, because a report leaves the host at least 100 ms after the change that caused it. Only
 * the given properties are compared.
 */
const shownCopy = (expected: Partial<WorkingCopy>) =>
  vi.waitFor(() => expect(snapshot().copies[0]).toMatchObject(expected));
/**
 * The index counts uploads in the order in which they were first reported, so failed attempts take
 * up a place too.
 */
const shownUpload = (expected: Partial<TransferRow>, at = 0) =>
  vi.waitFor(() => expect(snapshot().transfers[at]).toMatchObject(expected));

beforeEach(async () => {
  resetFakeElectron();
  app.userData = temporaryFolder();
  server = new TestDriveServer();
  await server.start();
  win = new BrowserWindow();
  win.visible = true;
  hostState.mainWindow = win as never;
  // The handlers stay registered between tests if the fake keeps them. Electron refuses a second
  // handler for the same channel, so they are installed only when the channel is free.
  if (!ipcMain.requests.has('drive:session')) installDriveIpcHandlers();
  // Clears the recorded calls, so that call counts and openedPath start anew in each test. It
  // doesn't reset answers set with mockResolvedValue, so a test that depends on a dialog's answer
  // should set it.
  vi.clearAllMocks();
});
afterEach(async () => {
  // Ends uploads and closes the store while the server can still answer. With chosen set to false
  // no question is asked, so the sign-out can't hang on a dialog.
  await ask('signout', { chosen: false });
  server.stop();
});

/** Adds a version of a drive file to the test server. */
function offer(name: string, content: string, { version = '1', item = 'i', size = content.length, more = {} } = {}) {
  // Three requests belong to a file: its record, the address for its download, and the content at
  // that address. Calling this again for the same item replaces all three, which is how tests
  // publish a newer version. The default size counts characters, so it matches the bytes sent only
  // for ASCII content. A test can pass a wrong size to imitate an incomplete download.
  const path = `GET drive/drives/d/items/${item}`;
  const record = { id: item, drive_id: 'd', name, kind: 'file', role: 'editor', current_version_id: version, ...more };
  const url = `${server.origin}/file/${item}`;
  server.handlers.set(path, (_, response) => response.end(JSON.stringify({ item: record })));
  server.handlers.set(`${path}/download`, (_, response) =>
    response.end(JSON.stringify({ url, version_id: version, byte_size: size })),
  );
  server.handlers.set(`GET /file/${item}`, (_, response) => response.end(content));
}
/**
 * Resolves to null when the file was opened without a remark, or to a message when the user's own
 * changed copy was opened although the server has a newer version.
 */
const edit = (itemId = 'i') => ask<string | null>('edit', { driveId: 'd', itemId });
/**
 * The path that was given to the system to open: the latest by default, or 0 for the first in this
 * test.
 */
const openedPath = (at = -1) => system.openPath.mock.calls.at(at)?.[0] as string;
/**
 * Takes the first folder it finds, so it is reliable only while a single account has signed in
 * during the test.
 */
const accountFolder = () =>
  join(app.userData, 'DriveWorkingCopies', readdirSync(join(app.userData, 'DriveWorkingCopies'))[0] ?? '');
/**
 * The defaults for a version upload. Tests spread them after the ID and then override single
 * fields, so the order in the object literal matters.
 */
const version = { note: '', force: false, saveAs: null };

describe('drive requests and uploads', () => {
  it('the drive accepts requests only from the main page, and only after a sign-in', async () => {
    // This window isn't the one in hostState.mainWindow, so the request must be refused although
    // its session is valid.
    const event = { sender: new BrowserWindow().webContents, senderFrame: { url: 'file:///app', parent: null } };
    await expect(ipcMain.requests.get('drive:session')?.(event, server.session())).rejects.toThrow(
      'Drive is only available in the main app.',
    );
    // The paths are invalid as well, yet the error is about the sign-in, so that check comes
    // first.
    await expect(ask('drop', { paths: 7 })).rejects.toThrow('Sign in to use Drive.');
    expect(await ask('signout', { chosen: true })).toBe(true);
    await expect(bind({ maxBytes: 21 * 1024 ** 3 })).rejects.toThrow('Invalid file operation.');
    await expect(bind({ origin: 'http://acme.example' })).rejects.toThrow('Invalid server address.');
  });

  it('uploads continue with a new session token, and end when another account signs in', async () => {
    const [one, two] = ['one.txt', 'two.txt'].map((name) => join(temporaryFolder(), name)) as [string, string];
    for (const path of [one, two]) writeFileSync(path, 'x'.repeat(1500));
    system.showOpenDialog.mockResolvedValue({ canceled: false, filePaths: [one, two] });
    await bind();
    // Keeps both uploads unfinished while the token changes. If they completed earlier, the check
    // of the authorization header would prove nothing.
    const release = server.hold('PUT');
    // A double click opens only one file dialog.
    const place = { driveId: 'd', parentId: null, folders: false };
    await Promise.all([ask('pick', place), ask('pick', place)]);
    // Two files from one dialog give two PUT requests. A second dialog would have returned the
    // same two files and led to four.
    await vi.waitFor(() => expect(server.asked.filter((name) => name.startsWith('PUT'))).toHaveLength(2));
    // The account is the same, so the queue lives on and its session function hands out the new
    // token from then on.
    expect((await bind({ sessionId: 'token-2' })).transfers).toHaveLength(2);
    release();
    await shownUpload({ status: 'complete' }, 1);
    expect(server.headers.at(-1)?.authorization).toBe('Bearer token-2');

    const holdAgain = server.hold('PUT');
    await ask('pick', { driveId: 'd', parentId: null, folders: false });
    // The two finished uploads and the two held ones make four sessions on the server. After the
    // change of account only two are left, because the unfinished ones are withdrawn.
    await vi.waitFor(() => expect(server.sessions.size).toBe(4));
    expect(await bind({ accountId: '8' })).toMatchObject({ accountId: '8', transfers: [] });
    await vi.waitFor(() => expect(server.sessions.size).toBe(2));
    holdAgain();
  });

  it('a page can’t upload empty folders, or files that the user has not dropped or chosen', async () => {
    const path = join(temporaryFolder(), 'secret');
    writeFileSync(path, 'x');
    await bind();
    const drop = () => ask('drop', { driveId: 'd', parentId: 'p', paths: [path] });
    // The same request succeeds after grantFileAccess, so the missing grant is the only reason for
    // this refusal.
    await expect(drop()).rejects.toThrow('Invalid file operation.');
    grantFileAccess(path);
    await drop();
    await shownUpload({ status: 'complete', parentId: 'p' });

    const empty = temporaryFolder();
    // Access is granted here so that the refusal can come only from the folder being empty.
    grantFileAccess(empty);
    const dropEmpty = ask('drop', { driveId: 'd', parentId: 'p', paths: [empty] });
    await expect(dropEmpty).rejects.toThrow('Empty folders cannot be uploaded.');
  });
});

describe('drive files that are edited on this computer', () => {
  it('the user’s changes to a drive file are kept when the server has a newer version', async () => {
    await bind();
    // The name tries to climb out of the folder and is too long: é takes two bytes in UTF-8, so
    // 200 of them take 400 bytes. The copy must still lie exactly one folder below the account's
    // folder, with a shortened name that keeps its extension.
    offer(`../../${'é'.repeat(200)}.txt`, 'first');
    await Promise.all([edit(), edit()]);
    expect(system.openPath).toHaveBeenCalledTimes(1);
    const path = openedPath();
    expect(dirname(dirname(path))).toBe(accountFolder());
    expect(Buffer.byteLength(basename(path))).toBeLessThan(240);
    expect(path).toMatch(/é\.txt$/);
    // The names of the two files differ only in upper and lower case, so each file needs its own folder.
    offer(basename(path).toUpperCase(), 'other', { item: 'j' });
    await edit('j');
    expect(dirname(openedPath())).not.toBe(dirname(path));

    writeFileSync(path, 'mine');
    await shownCopy({ changed: true, status: 'ready' });
    offer('a.txt', 'theirs', { version: '2' });
    // The request doesn't fail. It opens the changed copy again and returns the warning, and the
    // colleague's content is not written over the user's.
    expect(await edit()).toContain('A newer version is available.');
    expect([openedPath(), readFileSync(path, 'utf8')]).toEqual([path, 'mine']);
    await shownCopy({ status: 'conflict', error: expect.stringContaining('A newer version is available.') });
  });

  it('a newer version of a file opens as a second copy, and later changes to the first copy are kept', async () => {
    await bind();
    offer('a.txt', 'first');
    await edit();
    offer('a.txt', 'theirs', { version: '2' });
    // The first copy has no changes, so there is nothing to warn about. The new version gets its
    // own file, and the old one stays on disk but leaves the list.
    expect(await edit()).toBeNull();
    const [old, newest] = [openedPath(0), openedPath()];
    expect([old, newest].map((path) => readFileSync(path, 'utf8'))).toEqual(['first', 'theirs']);
    await shownCopy({ changed: false, baseVersionId: '2' });
    expect(snapshot().copies).toHaveLength(1);

    // After a restart of the app, another program may still have the old copy open, so changes to this copy must still
    // be noticed.
    await restart();
    writeFileSync(old, 'mine');
    await vi.waitFor(() => expect(snapshot().copies).toHaveLength(2));
    expect(readFileSync(newest, 'utf8')).toBe('theirs');
    await edit();
    expect(openedPath()).toBe(newest);

    // Writing the original content back makes the old copy unchanged again, so it disappears from
    // the list. What counts is the content, not the fact that the file was written.
    writeFileSync(old, 'first');
    await vi.waitFor(() => expect(snapshot().copies).toHaveLength(1));
    rmSync(old);
    await vi.waitFor(() => expect(snapshot().copies[0]?.error).toContain('Save a copy elsewhere'));

    // After a restart of the computer, no program can have the old copy open, so it is deleted.
    writeFileSync(old, 'first');
    // With an uptime of 0 seconds, the computer seems to have started just now, after the old copy
    // was opened.
    vi.spyOn(os, 'uptime').mockReturnValue(0);
    onTestFinished(() => void vi.restoreAllMocks());
    await restart();
    expect([old, newest].map(existsSync)).toEqual([false, true]);
  });

  it.each([
    ['con.txt', {}, 'This file cannot be edited on this computer.'],
    ['a.exe', {}, 'This file cannot be edited on this computer.'],
    ['a.txt', { more: { role: 'viewer' } }, 'This file cannot be edited on this computer.'],
    ['a.txt', { size: 99 }, 'The downloaded file is incomplete. Please try again.'],
    ['a.txt', { item: 'away' }, 'Could not download the working copy.'],
  ])('opening the file %s with the properties %o fails with the error "%s"', async (name, options, problem) => {
    await bind();
    offer(name, 'text', options);
    // This must come after offer, which for the item 'away' registers a normal answer at the same
    // address. The other rows never request it.
    server.handlers.set('GET /file/away', (_, response) => response.writeHead(404).end());
    await expect(edit('item' in options ? options.item : 'i')).rejects.toThrow(problem);
    // A failed attempt leaves no folder behind, only the list itself.
    expect(readdirSync(accountFolder())).toEqual(['index.json']);
  });

  it('the download of a drive file follows redirects only to allowed addresses', async () => {
    await bind();
    offer('a.txt', 'text');
    const leadTo = (Location: string) =>
      server.handlers.set('GET /file/i', (_, response) => response.writeHead(302, { Location }).end());
    leadTo('http://files.example/a');
    await expect(edit()).rejects.toThrow('Invalid download redirect.');
    // The file redirects to itself, so following it would never end. The request has to fail
    // instead of running on.
    leadTo('/file/i');
    await expect(edit()).rejects.toThrow('Invalid download redirect.');
    server.handlers.set('GET /file/there', (_, response) => response.end('text'));
    // A relative address is resolved against the server, so this redirect stays on an allowed
    // origin.
    leadTo('/file/there');
    await edit();
    expect(readFileSync(openedPath(), 'utf8')).toBe('text');
  });

  it('a new version of a file is uploaded while the user keeps editing the file', async () => {
    await bind();
    offer('a.txt', 'first');
    await edit();
    const path = openedPath();
    writeFileSync(path, 'second');
    await shownCopy({ changed: true });
    const { id } = snapshot().copies[0] as WorkingCopy;
    // The upload stays open until release is called, so the second upload and the discard meet a
    // running one.
    const release = server.hold('PUT');
    await ask('version', { id, ...version, note: 'better' });
    await expect(ask('version', { id, ...version })).rejects.toThrow('already running');
    await expect(ask('discard', { id })).rejects.toThrow('Wait for this upload to finish');
    // The upload has already begun with 'second', and the hash below shows that this later save
    // doesn't leak into it. The copy therefore counts as changed afterwards, compared with the new
    // base version 91.
    writeFileSync(path, 'third');
    release();
    await shownUpload({ status: 'complete', name: 'a.txt' });
    const sha256 = createHash('sha256').update('second').digest('hex');
    const context = { item_id: 'i', base_version_id: '1', change_summary: 'better', force: 'false' };
    expect(server.files).toMatchObject([{ sha256, purpose: 'drive_version', context }]);
    await shownCopy({ status: 'ready', changed: true, baseVersionId: '91', note: '' });
    // The temporary copy of the file is deleted shortly after the upload.
    await vi.waitFor(() => expect(readdirSync(dirname(path))).toEqual(['a.txt']));
  });

  it('a version conflict is reported, and the user can save their changes under another name', async () => {
    await bind();
    offer('a.txt', 'first');
    await edit();
    writeFileSync(openedPath(), 'mine');
    await shownCopy({ changed: true });
    const { id } = snapshot().copies[0] as WorkingCopy;
    const refusal = { error: { code: 'version_conflict', message: 'Ada changed it' } };
    // The refusal applies to one request only: after the next one, an identical attempt gets
    // through without any reset.
    server.fail(/complete$/, { status: 409, body: refusal });
    await ask('version', { id, ...version, note: 'new prices' });
    await shownCopy({ status: 'conflict', error: 'Ada changed it', changed: true, note: 'new prices' });
    // The user opens the copy again to add the colleague's changes.
    offer('a.txt', 'theirs', { version: '2' });
    await edit();
    await shownCopy({ error: expect.stringContaining('A newer version is available.'), note: 'new prices' });
    const saveAs = { driveId: 'd', parentId: 'p', name: 'a (mine).txt' };
    server.fail(/complete$/, { status: 409, body: { error: { code: 'conflict', message: 'This name exists' } } });
    await ask('version', { id, ...version, note: 'new prices', saveAs });
    await shownCopy({ error: 'This name exists', note: 'new prices' });
    await ask('version', { id, ...version, note: 'new prices', saveAs });
    // Index 2, because the version conflict and the name conflict each left a failed upload in the
    // list.
    await shownUpload({ status: 'complete', name: 'a (mine).txt' }, 2);
    expect(server.files.at(-1)?.context).toMatchObject({ create_only: 'true', parent_id: 'p' });
    // The changes went into a different drive file, so this copy still differs from version 1 of
    // its own file and stays marked as changed.
    await shownCopy({ status: 'ready', changed: true, baseVersionId: '1' });
    expect((await restart()).copies).toMatchObject([{ note: 'new prices' }]);

    const place = join(temporaryFolder(), 'copy.txt');
    system.showSaveDialog.mockResolvedValueOnce({ canceled: false, filePath: place });
    await ask('save-copy', { id });
    expect(readFileSync(place, 'utf8')).toBe('mine');
    // The parent of this path is a file, so nothing can be written there. The page gets a general
    // message instead of the system's error.
    system.showSaveDialog.mockResolvedValueOnce({ canceled: false, filePath: join(place, 'no-folder') });
    await expect(ask('save-copy', { id })).rejects.toThrow('Could not complete the file operation. Please try again.');
    await ask('discard', { id });
    expect(readdirSync(accountFolder())).toEqual(['index.json']);
  });

  it('the user is asked before a sign-out deletes changes that were not uploaded', async () => {
    await bind();
    offer('a.txt', 'first');
    await edit();
    const path = openedPath();
    writeFileSync(path, 'mine');
    // The fake dialog's default answer means staying signed in. Further down, response 1 stands
    // for agreeing to lose the changes.
    expect(await ask('signout', { chosen: true })).toBe(false);
    expect(dialog.showMessageBox).toHaveBeenCalledTimes(1);
    // The user didn't choose this sign-out: their session may have expired, for example. So the copy is kept until they
    // sign in again.
    expect(await ask('signout', { chosen: false })).toBe(true);
    expect(readFileSync(path, 'utf8')).toBe('mine');
    expect((await bind()).copies).toMatchObject([{ name: 'a.txt', changed: true }]);
    // Another account doesn't see the copy, and the change of account doesn't delete it either,
    // since that sign-out keeps changed copies.
    expect((await bind({ accountId: '8' })).copies).toEqual([]);
    await bind();
    dialog.showMessageBox.mockResolvedValueOnce({ response: 1 });
    expect(await ask('signout', { chosen: true })).toBe(true);
    expect(existsSync(path)).toBe(false);
  });

  it('a sign-out keeps a copy that is open in a program, and deletes unchanged copies', async () => {
    await bind();
    offer('a.txt', 'first');
    offer('b.txt', 'first', { item: 'j' });
    await edit();
    await edit('j');
    // Some office programs put such a lock file beside a document while they have it open. It is
    // the only sign here that a.txt is in use, as neither copy has changes.
    const lock = join(dirname(openedPath(0)), '.~lock.a.txt#');
    writeFileSync(lock, '');
    await ask('signout', { chosen: false });
    expect([0, 1].map((at) => existsSync(openedPath(at)))).toEqual([true, false]);
    rmSync(lock);
  });

  it('a drive file can be edited again after the user has deleted its working copy in another program', async () => {
    await bind();
    offer('a.txt', 'first');
    await edit();
    rmSync(openedPath());
    await edit();
    expect(readFileSync(openedPath(), 'utf8')).toBe('first');
  });

  it('changes to a working copy that the user has renamed can be uploaded, also after a restart', async () => {
    await bind();
    offer('a.txt', 'first');
    await edit();
    const path = join(dirname(openedPath()), 'a:b.txt');
    renameSync(openedPath(), path);
    writeFileSync(path, 'mine');
    await shownCopy({ changed: true, error: null });
    const { copies } = await restart();
    expect(copies).toMatchObject([{ changed: true }]);
    await ask('version', { id: copies[0]?.id, ...version });
    // The upload takes the content from the renamed file, since nothing has been written under the
    // original name yet.
    await shownCopy({ changed: false, baseVersionId: '91' });
    // The program hasn't noticed the new name, and saves the file under the original one.
    writeFileSync(openedPath(), 'newer');
    await shownCopy({ changed: true });
  });

  it('a document that the user has saved under another name beside a working copy is kept when the copy is deleted', async () => {
    await bind();
    offer('é.txt', 'first');
    await edit();
    const folder = dirname(openedPath());
    // Only 'é.txt~' carries the working copy's name, as a backup made by an editor would, so it is
    // deleted with the copy. The other two belong to the user's own document.
    for (const name of ['mine.txt', '~$mine.docx', 'é.txt~']) writeFileSync(join(folder, name), 'text');
    // Binding the same account again changes nothing here but the token, and returns the list of
    // copies without waiting for a report.
    await ask('discard', { id: (await bind()).copies[0]?.id });
    expect(readdirSync(folder).sort()).toEqual(['mine.txt', '~$mine.docx']);
  });

  it('when the list of working copies can’t be saved, the user can still upload changes, but not open another file', async () => {
    await bind();
    offer('a.txt', 'first');
    offer('b.txt', 'other', { item: 'j' });
    await edit();
    writeFileSync(openedPath(), 'mine');
    await ask('signout', { chosen: false });
    // Prevents the list of working copies from being saved, as a full disk would.
    const inTheWay = join(accountFolder(), 'index.json.tmp');
    mkdirSync(inTheWay);
    const { copies } = await bind();
    expect(copies).toMatchObject([{ name: 'a.txt', changed: true }]);
    // A copy that is missing from the list would be forgotten after a restart, so the request
    // fails instead of opening such a file.
    await expect(edit('j')).rejects.toThrow();
    await ask('version', { id: copies[0]?.id, ...version });
    await shownCopy({ status: 'ready', changed: false, baseVersionId: '91' });
    rmSync(inTheWay, { recursive: true });
    await edit('j');
    await ask('signout', { chosen: false });
    // Both copies are unchanged by now, the first because its upload succeeded, so the sign-out
    // deletes them.
    expect(readdirSync(accountFolder())).toEqual(['index.json']);
  });

  it('on Windows, a drive file that the user opens is marked as downloaded', async () => {
    const { platform } = process;
    // A plain assignment to process.platform has no effect, because the property is read-only. The
    // real value is put back even if the test fails, as other tests in this process depend on it.
    const runOn = (value: string) => Object.defineProperty(process, 'platform', { value });
    onTestFinished(() => void runOn(platform));
    runOn('win32');
    await bind();
    offer('a.docx', 'text');
    await edit();
    // Only Windows stores this mark in the downloaded file itself. On the systems that run this test, it is a separate
    // file.
    const mark = readdirSync(dirname(openedPath())).find((name) => name.endsWith(':Zone.Identifier')) ?? '';
    expect(readFileSync(join(dirname(openedPath()), mark), 'utf8')).toContain('ZoneId=3');
  });

  it('on Windows, the path of a file with a long name is short enough for spreadsheet programs', () => {
    const folder = `C:\\Users\\ann\\${'f'.repeat(120)}`;
    const name = workingFileName(folder, `${'Offer '.repeat(30)}.xlsx`, 'win32');
    expect(name).toMatch(/^Offer.*\.xlsx$/);
    // The folder has 133 characters, and the copy's own folder adds 36 and two separators, which
    // makes 171. So 47 characters are left for the name, extension included, while the full name
    // would need 185.
    expect([folder, 'i'.repeat(36), name].join('\\').length).toBeLessThanOrEqual(218);
  });

  it('a damaged list of working copies is replaced, and paths outside the account’s folder are ignored', async () => {
    await bind();
    offer('a.txt', 'first');
    await edit();
    const path = openedPath();
    writeFileSync(path, 'mine');
    await ask('signout', { chosen: false });
    const index = join(accountFolder(), 'index.json');
    const [entry] = JSON.parse(readFileSync(index, 'utf8'));
    const elsewhere = join(temporaryFolder(), 'b.txt');
    writeFileSync(elsewhere, 'not ours');
    const id = '00000000-0000-4000-8000-000000000000';
    // The folder exists, so the second entry can be rejected only because its file lies elsewhere.
    mkdirSync(join(accountFolder(), id));
    // One valid entry, one with a path outside the account's folder, one whose ID would lead to
    // the parent folder, and one that is no entry at all. The bad ones must not prevent the valid
    // one from loading.
    writeFileSync(index, JSON.stringify([entry, { ...entry, id, filePath: elsewhere }, { ...entry, id: '..' }, null]));
    expect((await bind()).copies).toHaveLength(1);
    await ask('signout', { chosen: false });
    writeFileSync(index, '{"half":');
    expect((await bind()).copies).toEqual([]);
    expect(readFileSync(path, 'utf8')).toBe('mine');
    // The unreadable list is set aside under another name rather than overwritten, and the user's
    // file stays although no list mentions it.
    expect(readdirSync(accountFolder()).filter((name) => name.startsWith('index-damaged-'))).toHaveLength(1);
  });
});

describe('zip downloads', () => {
  const save = (destinationId: string, url: string) => ask<{ saved: boolean }>('zip-save', { destinationId, url });

  it('a zip file is saved where the user has chosen, and can be shown in the file manager until the user signs out', async () => {
    await bind();
    const filePath = join(temporaryFolder(), 'Plans.zip');
    expect(await ask('zip-destination', { name: 'a/Plans.' })).toBeNull();
    // The trailing dot is dropped before the extension is added, so the suggestion is not
    // 'Plans..zip'.
    expect(basename(system.showSaveDialog.mock.calls[0]?.[1].defaultPath ?? '')).toBe('Plans.zip');
    system.showSaveDialog.mockResolvedValue({ canceled: false, filePath });
    const { id } = await ask<{ id: string }>('zip-destination', { name: 'PLANS.ZIP' });
    await expect(save(id, 'http://files.example/a')).rejects.toThrow('This download address is not allowed.');
    server.handlers.set('GET /zip', (_, response) => response.end('zipped'));
    expect(await save(id, `${server.origin}/zip`)).toEqual({ saved: true });
    expect(readFileSync(filePath, 'utf8')).toBe('zipped');
    await ask('zip-reveal', { destinationId: id });
    expect(system.showItemInFolder).toHaveBeenCalledWith(filePath);
    const told = win.webContents.sent.filter(([channel]) => channel === 'drive:zip-progress');
    expect(told.at(-1)).toEqual(['drive:zip-progress', { id, percent: 100 }]);

    // Announces 9 bytes, sends 4 and never ends the answer, so the download stays open until it is
    // cancelled.
    server.handlers.set(
      'GET /slow',
      (_, response) => void response.writeHead(200, { 'content-length': 9 }).write('half'),
    );
    const stopped = save(id, `${server.origin}/slow`);
    // The second file in the folder is the unfinished download. Waiting for it ensures that the
    // cancellation hits a running transfer.
    await vi.waitFor(() => expect(readdirSync(dirname(filePath))).toHaveLength(2));
    await ask('zip-cancel', { destinationId: id });
    expect(await stopped).toEqual({ saved: false });
    await ask('signout', { chosen: true });
    await expect(ask('zip-reveal', { destinationId: id })).rejects.toThrow('This zip was not saved on this computer.');
    // The cancelled download used the same destination. Its partial file is gone, and the zip
    // saved earlier is untouched.
    expect([readdirSync(dirname(filePath)), readFileSync(filePath, 'utf8')]).toEqual([['Plans.zip'], 'zipped']);
  });

  it('two zip files for which the user has chosen the same name are both saved', async () => {
    await bind();
    const folder = temporaryFolder();
    system.showSaveDialog.mockResolvedValue({ canceled: false, filePath: join(folder, 'Drive.zip') });
    const choose = () => ask<ZipDestination>('zip-destination', { name: 'Drive.zip' });
    // The server can't create this zip, so it is never saved.
    await choose();
    const chosen = [await choose(), await choose()];
    server.handlers.set('GET /zip', (_, response) => response.end('zipped'));
    // The files are saved one after the other, so the first gets the chosen name and the second
    // has to take a numbered one. The unused choice doesn't use up a number.
    for (const { id } of chosen) await save(id, `${server.origin}/zip`);
    expect(readdirSync(folder).sort()).toEqual(['Drive (1).zip', 'Drive.zip']);
    await ask('zip-reveal', { destinationId: chosen[1]?.id });
    expect(system.showItemInFolder).toHaveBeenLastCalledWith(join(folder, 'Drive (1).zip'));
    // The save dialog has asked the user whether to replace the file.
    await save((await choose()).id, `${server.origin}/zip`);
    // Still two files: this choice was made when 'Drive.zip' already existed, so the user has
    // agreed to replace it.
    expect(readdirSync(folder)).toHaveLength(2);
  });
});

it('a quit, a restart or a sign-out ends an upload only if the user agrees', async () => {
  askBeforeQuit([driveQuitQuestion]);
  const quits = vi.fn();
  app.on('will-quit', quits);
  await bind();
  const path = join(temporaryFolder(), 'a');
  writeFileSync(path, 'x');
  system.showOpenDialog.mockResolvedValue({ canceled: false, filePaths: [path] });
  const release = server.hold('PUT');
  await ask('pick', { driveId: 'd', parentId: null, folders: false });
  // Each new question replaces this function with one that answers it. The test can thus leave a
  // question open as long as it needs to.
  let answer = (_response: number) => {};
  dialog.showMessageBox.mockImplementation(
    () => new Promise((resolve) => (answer = (response) => resolve({ response }))),
  );
  app.quit();
  // The question is still open, so a second attempt to quit must not open another one.
  app.quit();
  expect(dialog.showMessageBox).toHaveBeenCalledTimes(1);
  answer(0);
  // The first answer is processed asynchronously, and until then a new attempt opens no dialog. So
  // the restart is requested repeatedly until the second question appears.
  await vi.waitFor(() => {
    relaunchApp();
    expect(dialog.showMessageBox).toHaveBeenCalledTimes(2);
  });
  expect(quits).not.toHaveBeenCalled();
  answer(1);
  await vi.waitFor(() => expect(quits).toHaveBeenCalledTimes(1));
  // A sign-out would end the upload, so the user is asked before it.
  const signout = ask('signout', { chosen: true });
  await vi.waitFor(() => expect(dialog.showMessageBox).toHaveBeenCalledTimes(3));
  answer(0);
  expect(await signout).toBe(false);
  release();
  await shownUpload({ status: 'complete' });
  app.quit();
  // With the upload complete there is nothing to lose, so the app quits at once: still three
  // questions, but a second quit after the one for the restart.
  expect([dialog.showMessageBox.mock.calls.length, quits.mock.calls.length]).toEqual([3, 2]);
});
