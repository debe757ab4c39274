/*
 * Runs downloads against a real HTTP server on this machine and real temporary folders, with
 * Electron replaced by mocks. The mocked save dialog answers with a path in `folder`,
 * `startDownload` fetches from the server, and what the page would receive is collected in `sent`.
 * The tests depend on their order: the first one leaves "a.txt" in `folder`, and later ones expect
 * it to be the only file there, so tests that save others delete them again. The two tables at the
 * end check file names and log texts without any download.
 */
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { createServer, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';

/**
 * Vitest moves `vi.mock` above the imports, so the values that its factory uses must be hoisted
 * too. `userData` is filled in later, which works because `getPath` reads it at each call.
 */
const system = vi.hoisted(() => ({
  userData: '',
  showItemInFolder: vi.fn(),
  openPath: vi.fn(async () => ''),
  showSaveDialog: vi.fn(),
}));
vi.mock('electron', () => ({
  app: { getPath: (name: string) => (name === 'userData' ? system.userData : '/home/me/Downloads') },
  dialog: { showSaveDialog: system.showSaveDialog },
  shell: { showItemInFolder: system.showItemInFolder, openPath: system.openPath },
}));

import { hostNetwork } from '../network/hostNetwork';
import { redactForLog } from '../redactForLog';
import { safeFileName } from '../safeFileName';
import { hostState } from '../startup/hostState';
import { removePartFiles } from './partFiles';
import { cancelDownload, downloadRequestSchema, openDownloadFolder, startDownload } from './startDownload';

const folder = mkdtempSync(join(tmpdir(), 'downloads-'));
/**
 * The argument lists of the messages to the page, such as ['downloadFileProgress', 7, 1].
 */
const sent: unknown[][] = [];
let server: Server;
let base = '';
/** Unfinished responses to requests for "/slow". */
const slowResponses: ServerResponse[] = [];

beforeAll(async () => {
  system.userData = mkdtempSync(join(tmpdir(), 'downloads-data-'));
  server = createServer((request, response) => {
    if (request.url === '/missing') return response.writeHead(404).end();
    if (request.url === '/run-out') return response.writeHead(403).end();
    if (request.url === '/slow') return slowResponses.push(response);
    // Sends 500 of the promised 1000 bytes and then stays open, so the progress stops at 50
    // percent until the download is cancelled.
    if (request.url === '/endless') return response.writeHead(200, { 'content-length': 1000 }).write('x'.repeat(500));
    response.writeHead(200, { 'content-length': 5 }).end(request.headers.authorization ?? 'hello');
  }).listen(0, '127.0.0.1');
  // Port 0 lets the system choose a free port, which is known only once the server is listening.
  await vi.waitFor(() => expect(server.address()).toBeTruthy());
  base = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => {
  // `close` only stops new connections, so those that are still open are ended first.
  server.closeAllConnections();
  server.close();
});
beforeEach(() => {
  vi.clearAllMocks();
  sent.length = 0;
  hostState.mainWindow = {
    isDestroyed: () => false,
    webContents: { send: (...values: unknown[]) => sent.push(values) },
  } as never;
  // Set again for each test, because some tests replace it and `clearAllMocks` removes only the
  // recorded calls. Only the last part of the suggested path is used, so nothing is written to
  // "/home/me/Downloads".
  system.showSaveDialog.mockImplementation(async (_win: unknown, options: { defaultPath: string }) => ({
    canceled: false,
    filePath: join(folder, options.defaultPath.split('/').at(-1) as string),
  }));
});

it('a saved download is shown in its folder, and can be shown there again later', async () => {
  // Neither the folders in the file name nor the relative directory may influence where the file
  // goes. The ID is a number here and the text '7' below, and both must find the same download.
  await startDownload({ uuid: 'a', url: `${base}/f`, fileName: '../up/a?.txt', directory: 'relative', msgId: 7 });
  expect(system.showSaveDialog.mock.calls[0]?.[1].defaultPath).toBe('/home/me/Downloads/a.txt');
  expect(readFileSync(join(folder, 'a.txt'), 'utf8')).toBe('hello');
  expect(sent.at(0)).toEqual(['downloadFileProgress', 7, 1]);
  expect(sent.at(-1)).toEqual(['downloadFileProgress', 7, 0]);
  await openDownloadFolder({ msgId: '7' });
  expect(system.showItemInFolder.mock.calls).toEqual([[join(folder, 'a.txt')], [join(folder, 'a.txt')]]);
  // If a page passes the path of a file, the downloads folder is opened instead, because opening the file could run it.
  for (const value of [folder, join(folder, 'a.txt')]) await openDownloadFolder(value);
  expect(system.openPath.mock.calls).toEqual([[folder], ['/home/me/Downloads']]);
  // When the saved file is no longer at its path, its folder is opened instead. The file gets its
  // old name back afterwards, because later tests expect it.
  renameSync(join(folder, 'a.txt'), join(folder, 'b.txt'));
  await openDownloadFolder({ msgId: '7' });
  expect(system.openPath).toHaveBeenLastCalledWith(folder);
  renameSync(join(folder, 'b.txt'), join(folder, 'a.txt'));
});

it('when a page asks to open a macOS program, the program is only shown in its folder', async () => {
  const shown = mkdtempSync(join(tmpdir(), 'programs-'));
  mkdirSync(join(shown, 'Game.app'));
  // The link has a harmless name but leads to a program, so a check of the name alone would not be
  // enough.
  symlinkSync(join(shown, 'Game.app'), join(shown, 'Downloads'));
  vi.spyOn(process, 'platform', 'get').mockReturnValue('darwin');
  for (const name of ['Game.app', 'Downloads']) await openDownloadFolder(join(shown, name));
  expect([system.openPath.mock.calls.length, system.showItemInFolder.mock.calls.length]).toEqual([0, 2]);
  await openDownloadFolder(shown);
  vi.restoreAllMocks();
  expect(system.openPath).toHaveBeenCalledWith(shown);
});

it('each file of a message can be shown in the folder where it was saved', async () => {
  for (const fileId of [1, 2])
    await startDownload({ url: `${base}/f`, fileName: `${fileId}.txt`, directory: null, msgId: 8, fileId });
  system.showItemInFolder.mockClear();
  await openDownloadFolder({ msgId: 8, fileId: 1 });
  // Without a file ID, the file of the message that was saved last is shown. An unknown file ID
  // such as 3 shows no file and opens a folder instead, which is the single call of `openPath`.
  await openDownloadFolder({ msgId: 8 });
  await openDownloadFolder({ msgId: 8, fileId: 3 });
  expect(system.showItemInFolder.mock.calls).toEqual([[join(folder, '1.txt')], [join(folder, '2.txt')]]);
  expect(system.openPath).toHaveBeenCalledTimes(1);
  for (const name of ['1.txt', '2.txt']) rmSync(join(folder, name));
});

// An extension needs a letter in it and a character before its dot. "2027" has only digits, and
// nothing comes before the dot of ".gitignore", so neither gets a filter.
it.each([
  ['Plan.pdf', [{ name: 'PDF', extensions: ['pdf'] }]],
  ['Minutes 12.01.2027', []],
  ['.gitignore', []],
])('the save dialog of %s has the right file types', async (fileName, filters) => {
  system.showSaveDialog.mockResolvedValue({ canceled: true });
  await startDownload({ url: `${base}/f`, fileName });
  expect(system.showSaveDialog.mock.calls[0]?.[1].filters).toEqual(filters);
});

it('the folder is not shown while the save dialog of the next file is open', async () => {
  const download = (fileId: number) => startDownload({ url: `${base}/f`, fileName: `${fileId}.txt`, msgId: 9, fileId });
  system.showSaveDialog.mockImplementation(async (_win: unknown, options: { defaultPath: string }) => {
    const name = options.defaultPath.split('/').at(-1) as string;
    // The second dialog stays open until the first download is complete. `first` is already
    // assigned by then, because the dialog for "1.txt" never reads it.
    if (name === '2.txt') await first;
    return { canceled: false, filePath: join(folder, name) };
  });
  const first = download(1);
  await download(2);
  expect(system.showItemInFolder.mock.calls).toEqual([[join(folder, '2.txt')]]);
  for (const name of ['1.txt', '2.txt']) rmSync(join(folder, name));
});

it('a download request without a folder is valid', () => {
  const request = { uuid: 'drive-1', msgId: 'drive-1', url: `${base}/f`, fileName: 'a.txt' };
  expect(downloadRequestSchema.parse(request)).toEqual(request);
});

it('when the server refuses a download, the page receives the status and no incomplete file remains', async () => {
  await startDownload({ url: `${base}/missing`, fileName: 'b', directory: null, msgId: 1, fileId: 2 });
  expect(sent).toContainEqual(['downloadFileError', 404]);
  expect(sent.at(-1)).toEqual(['downloadFileProgress', 1, 0, 2]);
  expect(readdirSync(folder).filter((name) => name.endsWith('.part') || name === 'b')).toEqual([]);
});

it('a download whose address has expired can be retried at a new address without another save dialog', async () => {
  const file = { uuid: 'file 3', fileName: 'late.txt', directory: null, msgId: 1, fileId: 3 };
  await startDownload({ ...file, url: `${base}/run-out` });
  expect(sent).toContainEqual(['downloadFileError', 403, 'file 3']);
  // Emptied so that the check for errors below covers both retries but not the expected 403.
  sent.length = 0;
  await startDownload({ ...file, url: `${base}/f`, isAgain: true });
  expect(system.showSaveDialog).toHaveBeenCalledTimes(1);
  expect(readFileSync(join(folder, 'late.txt'), 'utf8')).toBe('hello');
  rmSync(join(folder, 'late.txt'));
  // The place that the user has chosen is valid for one retry only, so a second retry downloads nothing.
  await startDownload({ ...file, url: `${base}/f`, isAgain: true });
  expect(sent.some(([channel]) => channel === 'downloadFileError')).toBe(false);
  expect(readdirSync(folder)).toEqual(['a.txt']);
});

it('cancelling a download stops all downloads with the same ID, without an error message', async () => {
  const both = ['c', 'd'].map((fileName) =>
    startDownload({ uuid: 'same', url: `${base}/endless`, fileName, directory: null, msgId: fileName }),
  );
  // Waits until both downloads have received half of their data, so that the cancellation meets
  // two running transfers.
  await vi.waitFor(() => expect(sent.filter(([, , percent]) => percent === 50)).toHaveLength(2));
  cancelDownload('same');
  await Promise.all(both);
  expect(sent.some(([channel]) => channel === 'downloadFileError')).toBe(false);
  expect(readdirSync(folder)).toEqual(['a.txt']);
});

it('two files with the same name that are downloaded at the same time are both saved', async () => {
  const download = (path: string) => startDownload({ url: `${base}${path}`, fileName: 'Plan.txt', directory: null });
  const slow = download('/slow');
  // The first download has its path now but no file yet, so looking at the disk would not reveal
  // that the name is in use. The test leaves open which of the two gets the plain name.
  await vi.waitFor(() => expect(slowResponses).toHaveLength(1));
  await download('/f');
  slowResponses[0]?.end('slow');
  await slow;
  expect(readdirSync(folder).sort()).toEqual(['Plan (1).txt', 'Plan.txt', 'a.txt']);
  for (const name of ['Plan.txt', 'Plan (1).txt']) rmSync(join(folder, name));
});

it('incomplete downloads are deleted when the app quits, or at the next start after a crash', async () => {
  void startDownload({ uuid: 'e', url: `${base}/endless`, fileName: 'e', directory: null });
  const parts = () => readdirSync(folder).filter((name) => name.endsWith('.part'));
  await vi.waitFor(() => expect(parts()).toHaveLength(1));
  // Called before the download is cancelled, so that the file is not removed by the download's own
  // cleanup.
  removePartFiles();
  expect(parts()).toEqual([]);
  cancelDownload('e');
  const left = join(folder, '.dadizi-5b1.part');
  const own = join(folder, 'a.txt');
  writeFileSync(left, 'half');
  // Imitates the list that a crashed run leaves behind. "a.txt" is in it to show that only files
  // named like part files are deleted. Nothing is awaited from the cancellation to the end, so the
  // cleanup of the cancelled download can't overwrite this list.
  writeFileSync(join(system.userData, 'part-files.json'), JSON.stringify([left, own]));
  removePartFiles();
  expect(readdirSync(folder)).toEqual(['a.txt']);
});

it('the page is told when a download has failed because of a full disk', async () => {
  system.showSaveDialog.mockResolvedValue({ canceled: false, filePath: join(folder, 'f') });
  vi.spyOn(hostNetwork, 'fetch').mockRejectedValueOnce(
    Object.assign(new Error('ENOSPC: no space'), { code: 'ENOSPC' }),
  );
  await startDownload({ url: `${base}/f`, fileName: 'f', directory: null });
  expect(sent).toContainEqual(['downloadFileError', 'disk-full']);
});

it('save dialogs open one after the other, even if one of them fails', async () => {
  let open = 0;
  system.showSaveDialog.mockImplementation(async () => {
    // Each dialog stays open for 5 ms and then fails. `Promise.all` still resolves, so
    // `startDownload` has to handle the failure itself.
    expect(++open).toBe(1);
    await new Promise((resolve) => setTimeout(resolve, 5));
    open--;
    throw new Error('no dialog');
  });
  // A double click opens only one dialog.
  await Promise.all([1, 2, 2, 3].map((msgId) => startDownload({ url: base, fileName: 'x', directory: null, msgId })));
  expect(system.showSaveDialog).toHaveBeenCalledTimes(3);
});

it.each([
  ['a/b\\c:d?.txt. .', 'cd.txt'],
  ['..', 'download'],
  ['invoice\u202efdp.exe', 'invoicefdp.exe'],
  [null, 'download'],
  ['con.txt', '_con.txt'],
  ['Console.txt', 'Console.txt'],
  [`${'年'.repeat(100)}.pdf`, `${'年'.repeat(83)}.pdf`],
])('a download with the name %s gets a safe file name', (name, expected) => expect(safeFileName(name)).toBe(expected));

// Only the value is replaced, up to the next "&" or its encoded form "%26", so the rest of the
// address stays readable.
it.each([
  ['GET /f?request_token=abc&x=1', 'GET /f?request_token=[REDACTED]&x=1'],
  ['%26Token%3Dabc%26y', '%26Token%3D[REDACTED]%26y'],
  ['mytoken=abc', 'mytoken=abc'],
  ['Bearer eyJhbGciOi.eyJzdWIiOi.c2ln end', 'Bearer [REDACTED] end'],
])('the host removes the secrets from the log text %s', (text, expected) => expect(redactForLog(text)).toBe(expected));
