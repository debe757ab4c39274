/*
 * Tests uploads, the index of uploaded captures, file access and annotation downloads through the
 * same channels that a page uses. The handlers are installed once for one fake window, and `ask`
 * sends them requests. Local HTTP servers made by `storage` take the place of the cloud, so real
 * bytes, headers and broken connections are tested. Each test gets a new temporary home folder,
 * while the window, the handlers and the signed-in user are shared between tests.
 */
import { lstatSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import { grantFileAccess, reloadGrantedFiles } from '../../grantedFiles';
import { setSignedInUser } from '../../signedInUserKey';
import { app, BrowserWindow } from '../../testing/fakeElectron';
import { fromPage } from '../../testing/fromPage';
import { temporaryFolder } from '../../testing/temporaryFolder';
import { setCaptureMainWindow } from '../captureHost';
import { captureSaveRoots } from '../saving/captureFolders';
import { installTrimHandlers } from '../trimming/installTrimHandlers';
import { installRecorderHandlers } from './installRecorderHandlers';
import { parseQuickSaveNotice, quickSaveTexts } from './quickSaveNotice';
import { cloudRecordingIdFor, readRecorderIndex } from './recorderIndex';

let home = '';
// Vitest moves this call above the imports, so modules get the replaced `homedir` from the start.
// It reads `home` on each call, which is how the folder chosen in `beforeEach` takes effect.
vi.mock('node:os', async (load) => ({ ...(await load<object>()), homedir: () => home }));
// `net.fetch` is passed on to Node's own `fetch`, so that code that downloads through Electron can
// reach the local servers.
vi.mock('electron', async () => ({
  ...(await import('../../testing/fakeElectron')),
  nativeImage: (await import('../../../desktop/app/nativeImage')).nativeImage,
  net: { fetch: (address: string) => fetch(address) },
}));

const main = new BrowserWindow();
setCaptureMainWindow(() => main as never);
installRecorderHandlers(() => main as never);
installTrimHandlers();
const ask = (channel: string, request: object) => fromPage(main, channel, request);

let folder = '';
// `captureSaveRoots` is called after both ways to find the home folder lead to the new temporary
// folder. The list of sent messages is emptied because the window outlives a test, and some tests
// compare the whole list.
beforeEach(() => {
  home = temporaryFolder();
  app.getPath = () => home;
  folder = captureSaveRoots()[0]?.folder ?? '';
  mkdirSync(folder, { recursive: true });
  main.webContents.sent.length = 0;
});

function capture(name: string, content: string | Uint8Array = 'film'): string {
  writeFileSync(join(folder, name), content);
  return join(folder, name);
}

/**
 * Starts a server for the running test and returns an upload address on it. Port 0 lets the system
 * choose a free port, which is known only once the server is listening. Some handlers never
 * answer, so open connections are closed by force at the end; `close` alone would wait for them.
 * Call this only inside a test, as `onTestFinished` needs one.
 */
async function storage(handle: (request: IncomingMessage, response: ServerResponse) => void): Promise<string> {
  const server = createServer(handle).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close().closeAllConnections());
  await new Promise((resolve) => server.once('listening', resolve));
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}/put?signature=x`;
}

describe('uploading a capture', () => {
  test('an upload sends the whole file, and ignores headers that the page must not set', async () => {
    // Large enough to arrive in several parts, so the handler has to add up their lengths.
    const savedPath = capture('V.webm', new Uint8Array(600_000).fill(7));
    let arrived = 0;
    let headers = {};
    const url = await storage((request, response) => {
      headers = request.headers;
      request.on('data', (part) => {
        arrived += part.length;
      });
      // The answer waits for the end of the body, so `arrived` is complete when the upload
      // resolves.
      request.on('end', () => response.writeHead(204).end());
    });
    const given = { Authorization: 'mine', HOST: 'elsewhere', 'x-amz-acl': 'private', size: 3 };
    const result = await ask(channels.recorderUploadStart, { uploadId: 'a', savedPath, url, headers: given });
    expect([result, arrived]).toEqual([{ uploadId: 'a', status: 204 }, 600_000]);
    expect(headers).toMatchObject({ 'content-length': '600000', 'x-amz-acl': 'private' });
    // Node gives the names of received headers in lower case, so this finds the header however it
    // was written.
    expect(headers).not.toHaveProperty('authorization');
    expect(headers).not.toHaveProperty('size');
    const progress = main.webContents.sent.filter(([channel]) => channel === channels.recorderUploadProgress);
    // Just the last message is compared, because the number of messages depends on how the file is
    // split into parts.
    expect(progress.at(-1)?.[1]).toEqual({ uploadId: 'a', loaded: 600_000, total: 600_000 });
  });

  test('an empty file can be uploaded', async () => {
    const url = await storage((_request, response) => response.end());
    const request = { uploadId: 'a', savedPath: capture('V.webm', ''), url };
    expect(await ask(channels.recorderUploadStart, request)).toEqual({ uploadId: 'a', status: 200 });
  });

  test('if the server returns an error before the whole file is sent, the upload fails with this error', async () => {
    const url = await storage((request, response) => {
      // The answer is sent before any of the body is read. Reading and discarding the rest keeps
      // the client from getting stuck while it sends 30 MB.
      response.writeHead(403).end();
      request.resume();
    });
    const savedPath = capture('V.webm', new Uint8Array(30_000_000));
    const upload = ask(channels.recorderUploadStart, { uploadId: 'a', savedPath, url });
    await expect(upload).rejects.toMatchObject({ message: 'presigned PUT failed: 403', status: 403 });
  });

  test('an upload can be cancelled before and during the transfer of its file', async () => {
    const savedPath = capture('V.webm', new Uint8Array(30_000_000));
    let requests = 0;
    const url = await storage((request) => {
      requests += 1;
      // Cancels from within the server when the first part of the body arrives, which proves that
      // the transfer is running at that moment.
      request.once('data', () => ask(channels.recorderUploadCancel, { uploadId: 'a' }));
    });
    const start = () => ask(channels.recorderUploadStart, { uploadId: 'a', savedPath, url });
    await expect(start()).rejects.toThrow('presigned PUT aborted');
    // The second upload is cancelled right after its start, without waiting for the server. The
    // count of 1 below shows that its request never got there.
    const second = start();
    await ask(channels.recorderUploadCancel, { uploadId: 'a' });
    await expect(second).rejects.toThrow('presigned PUT aborted');
    expect(requests).toBe(1);
  });

  test('after a page has crashed, a new upload with the same ID stops the old one', async () => {
    const savedPath = capture('V.webm', new Uint8Array(30_000_000));
    let begun = () => {};
    const isBegun = new Promise<void>((resolve) => {
      begun = resolve;
    });
    // This server neither reads nor answers, so the first upload can't end by itself. Waiting for
    // `isBegun` makes sure that it has reached the server before the second one starts with the
    // same ID.
    const stuck = await storage(() => begun());
    const url = await storage((request, response) => request.resume().on('end', () => response.end()));
    const left = ask(channels.recorderUploadStart, { uploadId: 'a', savedPath, url: stuck });
    await isBegun;
    const anew = ask(channels.recorderUploadStart, { uploadId: 'a', savedPath, url });
    await expect(left).rejects.toThrow('presigned PUT aborted');
    expect(await anew).toEqual({ uploadId: 'a', status: 200 });
  });

  test('an upload fails when the connection is lost, so that it can be retried', async () => {
    const url = await storage((request) => request.socket.destroy());
    const upload = ask(channels.recorderUploadStart, { uploadId: 'a', savedPath: capture('V.webm'), url });
    // Node reports one error or the other, depending on the moment at which the connection breaks.
    await expect(upload).rejects.toThrow(/socket hang up|ECONNRESET/);
  });
});

test('the description of a capture contains its size, type and checksum', async () => {
  // The extension is in capitals to check that the type is found regardless of case, while the ID
  // keeps the name as it is. Size and checksum belong to the text 'film', so another text needs
  // new values.
  const description = await ask(channels.recorderDescribeCapture, { savedPath: capture('V.M4V', 'film') });
  expect(description).toMatchObject({
    id: expect.stringMatching(/^[\d.]+-V\.M4V$/),
    sizeBytes: 4,
    contentType: 'video/mp4',
    checksum: 'vb1tsdjMCalX6GGA/alEKg==',
  });
});

describe('the index of uploaded captures', () => {
  const indexOf = (root: string) => join(root, '.recorder-index.json');
  const set = (savedPath: string, recordingId: number) =>
    ask(channels.recorderCloudIndexSet, { savedPath, recordingId, url: `https://x/${recordingId}` });

  test('all uploads are added to the index, even if they end at the same time or the index contains invalid entries', async () => {
    // This is valid JSON, but not an object with entries. The index must start afresh from it
    // instead of failing.
    writeFileSync(indexOf(folder), '[1]');
    const paths = Array.from({ length: 8 }, (_, index) => join(folder, `${index}.webm`));
    // Eight changes to one file at the same time: if each read the index before the others had
    // written it, entries would be lost. The comparison of the keys also checks that they keep the
    // order of the calls.
    await Promise.all(paths.map((path, index) => set(path, index + 1)));
    expect(Object.keys(await readRecorderIndex(folder))).toEqual(paths);
    const index = JSON.parse(readFileSync(indexOf(folder), 'utf8'));
    // The recording ID is a string here instead of a number. This entry must be left out without
    // affecting the valid ones.
    writeFileSync(indexOf(folder), JSON.stringify({ ...index, other: { recordingId: '5' } }));
    grantFileAccess('/elsewhere/b.webm');
    await set('/elsewhere/b.webm', 9);
    // A file outside the save folders is listed in the index of the first save folder.
    expect(Object.keys(await readRecorderIndex(folder))).toEqual([...paths, '/elsewhere/b.webm']);
    // Recording IDs start at 1, so the path at position 3 belongs to recording 4.
    expect([await cloudRecordingIdFor(paths[3] ?? ''), await cloudRecordingIdFor('/none')]).toEqual([4, null]);
  });

  test('an index file that can’t be read is not overwritten', async () => {
    // The index file is a symbolic link to itself, so it can't be read. If the app overwrote it, it would become a
    // normal file.
    symlinkSync(indexOf(folder), indexOf(folder));
    // For a reader, an unreadable index looks like an empty one. Writing must tell them apart, or
    // it would replace the entries with a single new one.
    expect(await readRecorderIndex(folder)).toEqual({});
    // Whether this request fails doesn't matter here, just what is left on the disk.
    await set(join(folder, '1.webm'), 1).catch(() => {});
    // `lstat` looks at the link itself; `stat` would follow it and fail.
    expect(lstatSync(indexOf(folder)).isSymbolicLink()).toBe(true);
  });

  test('the index keeps the start time of an upload when the recording is deleted and restored', async () => {
    const savedPath = capture('Image-2025-03-14-09-05-07.png', 'picture');
    const url = await storage((request, response) => request.resume().on('end', () => response.end()));
    await ask(channels.recorderUploadStart, { uploadId: 'a', savedPath, url });
    // Separates the start of the upload from the time of the index entry. If the upload starts at
    // 1000 ms, `changedAt` is at least 1001, and the entry is made at 1002 or later. A time below
    // `changedAt` can therefore only come from the start of the upload.
    const changedAt = Date.now() + 1;
    await vi.waitFor(() => expect(Date.now()).toBeGreaterThan(changedAt));
    const uploadedAt = async () => Date.parse((await readRecorderIndex(folder))[savedPath]?.uploadedAt ?? '');
    await set(savedPath, 5);
    expect(await uploadedAt()).toBeLessThan(changedAt);
    // The entry is removed and made again without a new upload, so the start time has to outlive
    // the entry.
    await ask(channels.recorderCloudIndexRemove, { recordingId: 5 });
    await set(savedPath, 5);
    expect(await uploadedAt()).toBeLessThan(changedAt);
  });

  test('a recording that the user restores from the recycle bin is linked to its local file again', async () => {
    const [first = '', second = ''] = ['1.webm', '2.webm'].map((name) => join(folder, name));
    // Two local files are linked to the same recording, so deleting it must unlink both.
    await set(first, 5);
    await set(second, 5);
    const before = await readRecorderIndex(folder);
    await ask(channels.recorderCloudIndexRemove, { recordingId: 5 });
    await set(second, 6);
    // Restoring another recording must not bring back the links of recording 5.
    await ask(channels.recorderCloudIndexRestore, { recordingIds: [4] });
    expect(await cloudRecordingIdFor(first)).toBeNull();
    await ask(channels.recorderCloudIndexRestore, { recordingIds: [4, 5] });
    // The whole entry returns, including its address and upload time, and not just the recording
    // ID.
    expect((await readRecorderIndex(folder))[first]).toEqual(before[first]);
    // After recording 5 was deleted, this capture was uploaded again as recording 6. Restoring recording 5 must not
    // undo this.
    expect(await cloudRecordingIdFor(second)).toBe(6);
  });

  test('recordings of two companies are not mixed up if they have the same ID', async () => {
    const savedPath = join(folder, 'Image-2025-03-14-09-05-07.png');
    // The signed-in user is shared by the tests, so it has to be reset even if this one fails.
    onTestFinished(() => setSignedInUser(null));
    setSignedInUser('one.example|7');
    await set(savedPath, 5);
    setSignedInUser('two.example|7');
    expect(await cloudRecordingIdFor(savedPath)).toBeNull();
    expect(await ask(channels.recorderCloudIndexRemove, { recordingId: 5 })).toMatchObject({ dropped: [] });
    // Another user with the same part before the "|" finds the entry, so entries are kept apart by
    // that part and not by the whole key.
    setSignedInUser('one.example|8');
    expect(await cloudRecordingIdFor(savedPath)).toBe(5);
  });

  test('deleting a recording removes it from the index of every folder, and notifies the main window once', async () => {
    // One file in each save folder, both linked to recording 5. The removed paths are expected in
    // the order of the folders.
    const [first, second] = captureSaveRoots().map((root) => join(root.folder, 'Video-2025-03-14-09-05-07.webm'));
    await set(first ?? '', 5);
    await set(second ?? '', 5);
    const result = await ask(channels.recorderCloudIndexRemove, { recordingId: 5 });
    expect(result).toEqual({ ok: true, dropped: [first, second] });
    // The whole list is compared, so the two calls of `set` must not have sent a message either.
    expect(main.webContents.sent).toEqual([[channels.libraryChanged]]);
  });
});

// Each row holds a channel and the fields it gets besides `savedPath`. The thumbnail channel gets
// the path as `videoPath` too. The error has to begin with the name of the channel.
test.each([
  [channels.recorderReadCaptureImage, {}],
  [channels.recorderReadAnnotationsBundle, {}],
  [channels.recorderCopyCaptureWithLink, { link: 'https://x' }],
  [channels.recorderDescribeCapture, {}],
  [channels.recorderUploadStart, { uploadId: 'a', url: 'https://x' }],
  [channels.saveVideoThumbnail, { videoPath: '/etc/hostname', dataUrl: 'data:image/png;base64,' }],
])('%s accepts only captures, and files that the user has chosen', async (channel, more) => {
  await expect(ask(channel, { savedPath: '/etc/hostname', ...more })).rejects.toThrow(`${channel}: not a capture`);
});

test('a page can read a video that the user has dropped, even after a restart', async () => {
  const savedPath = join(home, 'holiday.mp4');
  writeFileSync(savedPath, 'film');
  const describe = () => ask(channels.recorderDescribeCapture, { savedPath });
  // Access is refused first, which shows that the later success comes from the grant and not from
  // the location of the file.
  await expect(describe()).rejects.toThrow('not a capture');
  grantFileAccess(savedPath);
  // Takes the place of a restart: the grant has to come back from what was stored on the disk.
  reloadGrantedFiles();
  expect(await describe()).toMatchObject({ sizeBytes: 4 });
  // The stored grants must not reveal the names of the user's files.
  expect(readFileSync(join(home, 'Host', 'served-files.json'), 'utf8')).not.toContain('holiday');
});

test('downloaded annotations are ignored if they are invalid', async () => {
  const record = {
    format: 'vuzirodez-desktop/annotations',
    version: 1,
    image: { width: 1, height: 1 },
    original: { dataUrl: 'data:image/png;base64,AA' },
    ops: [],
  };
  // One server gives both answers: the address from `storage` begins with /put and returns the
  // valid record, other paths return an empty object.
  const url = await storage((request, response) =>
    response.end(request.url?.startsWith('/put') ? JSON.stringify(record) : '{}'),
  );
  const fetched = (address: string) => ask(channels.recorderFetchAnnotationsBundle, { url: address });
  // The result is the text as downloaded, not a parsed object.
  expect(await fetched(url)).toBe(JSON.stringify(record));
  expect(await fetched(new URL('/other', url).href)).toBeNull();
});

test('the download of annotations stops at the size limit', async () => {
  let sent = 0;
  // The server never ends its response, so this promise resolves only when the client drops the
  // connection. A download without a limit would let the test time out.
  const isClosed = new Promise((resolve) => {
    void storage((_request, response) => {
      const piece = Buffer.alloc(1024 * 1024, ' ');
      // Writes until the buffer is full, and goes on at the next 'drain' event.
      const write = () => {
        while (!response.destroyed && response.write(piece)) sent += 1;
      };
      response.on('drain', write).on('close', resolve);
      write();
    }).then((url) => ask(channels.recorderFetchAnnotationsBundle, { url }).then((result) => expect(result).toBeNull()));
  });
  await isClosed;
  expect(sent).toBeLessThan(100);
});

// An unknown link scope makes the whole message invalid, while an `early` that isn't a boolean is
// just left out. A cancellation needs no kind.
test.each([
  [{ phase: 'begin', kind: 'image', id: '' }, null],
  [{ phase: 'copied', kind: 'image', id: 'a', link: 'everyone' }, null],
  [{ phase: 'failed', kind: 'image', id: 'a', reason: 'size', early: 1 }, { reason: 'size' }],
  [{ phase: 'cancelled', id: 'a', early: true }, { early: true }],
])('the message %o about an upload is read as %o', (value, expected) => {
  const notice = parseQuickSaveNotice(value);
  if (expected) expect(notice).toMatchObject(expected);
  else expect(notice).toBeNull();
  // `toMatchObject` ignores additional properties, so the third row would pass above even if
  // `early: 1` were kept.
  expect(notice).not.toMatchObject({ early: 1 });
});

test('the text about an upload depends on its result', () => {
  const of = { id: 'a', kind: 'video' } as const;
  const titles = [
    quickSaveTexts({ ...of, phase: 'copied', link: 'with-image', early: true }),
    quickSaveTexts({ ...of, phase: 'copied', link: 'private' }),
    quickSaveTexts({ ...of, phase: 'failed', reason: 'auth' }),
  ];
  // The texts are translation keys here. A link that was copied early gives the same body whatever
  // its scope; otherwise the body depends on the scope, or on the reason of the failure.
  expect(titles.map(({ body }) => body)).toEqual([
    'recorder_toast_upload_finished_body',
    'recorder_link_copied_private',
    'recorder_upload_failed_auth',
  ]);
});
