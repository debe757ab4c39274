/*
 * Tests how captures are named, saved, replaced, listed and announced, and how large photos are
 * shrunk. The tests work on real files: `home` gets a new temporary folder before each test, and
 * both the mocked `homedir` and the fake `app.getPath` read it, so the code under test finds its
 * folders there. The saving tests go through `saveImage` or `saveVideo` and then look at the
 * folder, because leftovers and overwritten files show only on the disk. Electron is a fake,
 * except that `nativeImage` comes from the desktop module.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { annotationsPathFor, readAnnotationsRecord } from '../../../common/annotationsFile';
import type { SaveImageRequest } from '../../../common/captureRecords';
import { nativeImage } from '../../../desktop/app/nativeImage';
import { app } from '../../testing/fakeElectron';
import { temporaryFolder } from '../../testing/temporaryFolder';
import { stageRecording } from '../editor/stageRecording';
import { saveVideoThumbnail, thumbnailPath } from '../trimming/clipThumbnails';
import { findFfmpeg } from '../trimming/findFfmpeg';
import { runFfmpeg } from '../trimming/runFfmpeg';
import { setRecorderIndexEntry } from '../uploads/recorderIndex';
import { noticeChannel } from './announceCaptureSaved';
import { defaultSaveDir, isPathInside, saveRootFor } from './captureFolders';
import { captureFileName, isOwnCaptureName } from './captureNames';
import { listSavedCaptures } from './listSavedCaptures';
import { saveImage, saveVideo } from './saveCaptures';
import { shrinkImage } from './shrinkImage';

// Vitest moves this call above the imports, so the factory loads its modules with `import()`
// instead of using the imported names.
vi.mock('electron', async () => ({
  ...(await import('../../testing/fakeElectron')),
  nativeImage: (await import('../../../desktop/app/nativeImage')).nativeImage,
}));

let home = '';
// `homedir` reads `home` when it is called, so this one mock follows the new folder of each test.
vi.mock('node:os', async (load) => ({ ...(await load<object>()), homedir: () => home }));

/**
 * A bitmap has 4 bytes per pixel and this one has 2 rows, so the default width of 2 needs 2 * 2 *
 * 4 = 16 bytes. Different shades give images that can be told apart.
 */
const imageOf = (shade: number, width = 2) =>
  nativeImage.createFromBitmap(Buffer.alloc(width * 2 * 4, shade), { width, height: 2 }).toDataURL();
const request: SaveImageRequest = { dataUrl: imageOf(200), format: 'png', filenameTemplate: 'image' };
const annotations = readAnnotationsRecord({
  format: 'vuzirodez-desktop/annotations',
  version: 1,
  image: { width: 2, height: 2 },
  original: { dataUrl: imageOf(100) },
  ops: [{ type: 'annotation', annotation: { id: 'a', kind: 'blur', x: 0, y: 0, width: 1, height: 1 } }],
}) as object;

/**
 * Creates the parent folders too, so a test can name a path in a folder that doesn't exist yet.
 * The default content is one byte, which the list test later expects as `sizeBytes: 1`.
 */
const put = (path: string, content: string | Uint8Array = 'x') => {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, content);
  return path;
};
/**
 * A JPEG file starts with the bytes FF D8. This looks at the content, because the file extension
 * says nothing about how the image was encoded.
 */
const isJpeg = (path: string) => readFileSync(path).readUInt16BE(0) === 0xffd8;
const inHome = (...parts: string[]) => join(home, 'Pictures', ...parts);

beforeEach(() => {
  home = temporaryFolder();
  // Every name except `pictures` leads to `home` itself, which is why the list test finds
  // `clip-thumbnails` directly in `home`.
  app.getPath = (name) => (name === 'pictures' ? join(home, 'Pictures') : home);
});

// The recognised pattern is strict: a month without its leading zero, a prefix in lower case or an
// extra `.tmp` at the end is refused. A further number such as `-12` after the seconds is
// accepted, because captures of the same second are numbered that way.
describe('names and folders of captures', () => {
  test.each([
    ['Video-2025-03-14-09-05-07-12.mp4', true],
    ['Image-2025-03-14-09-05-07.png', true],
    ['Image-2025-3-14-09-05-07.png', false],
    ['image-2025-03-14-09-05-07.png', false],
    ['Image-2025-03-14-09-05-07.png.tmp', false],
  ])('the file name %s is recognised as the name of a capture: %s', (name, isOwn) =>
    expect(isOwnCaptureName(name)).toBe(isOwn),
  );

  test.each([
    ['jpeg', 'Image-2025-03-04-09-05-07.jpg'],
    ['webm', 'Video-2025-03-04-09-05-07.webm'],
  ])('a new %s file is named %s', (format, name) => {
    // `Date` counts months from 0, so 2 is March and appears as `03`. The format `jpeg` gets the
    // extension `jpg`.
    expect(captureFileName(format, new Date(2025, 2, 4, 9, 5, 7))).toBe(name);
  });

  test('the file /a/bc is not inside the folder /a/b', () => {
    // Both refused paths begin with the text `/a/b`, so comparing plain text wouldn't be enough.
    // `/a/b/../c` must be resolved first, and is then `/a/c`.
    expect([isPathInside('/a/b', '/a/b/c'), isPathInside('/a/b', '/a/bc'), isPathInside('/a/b', '/a/b/../c')]).toEqual([
      true,
      false,
      false,
    ]);
    // A capture belongs to a save folder only when it lies directly in `screenshots`. The same
    // name one level deeper, in `old`, has no save folder.
    expect(saveRootFor(inHome('screenshots', 'Image-2025-03-14-09-05-07.png'))).not.toBeNull();
    expect(saveRootFor(inHome('screenshots', 'old', 'Image-2025-03-14-09-05-07.png'))).toBeNull();
  });
});

describe('saving captures', () => {
  test('captures that are saved in the same second get different names', async () => {
    // Only `Date` is faked, so timers still run while the files are written. Month 11 is December.
    vi.useFakeTimers({ now: new Date(2026, 11, 24, 8, 0, 0), toFake: ['Date'] });
    // The three saves overlap, so none of them can rely on the others having finished when it
    // picks its name.
    const saved = await Promise.all([saveImage(request), saveImage(request), saveImage(request)]);
    vi.useRealTimers();
    expect(saved.map(({ savedPath }) => basename(savedPath)).sort()).toEqual([
      'Image-2026-12-24-08-00-00-2.png',
      'Image-2026-12-24-08-00-00-3.png',
      'Image-2026-12-24-08-00-00.png',
    ]);
    expect(readdirSync(defaultSaveDir())).toHaveLength(3);
  });

  test('saving an edited capture again overwrites its file without changing the format', async () => {
    // The request asks for PNG but the file is called `.JPEG`. The extension of the replaced file
    // must win, otherwise its name and content would disagree.
    const replacePath = put(inHome('Dadizi', 'shot.JPEG'));
    const first = await saveImage({ ...request, annotations, replacePath });
    expect([first, isJpeg(replacePath)]).toEqual([{ savedPath: replacePath, editable: true }, true]);
    expect(JSON.parse(readFileSync(annotationsPathFor(replacePath), 'utf8'))).toEqual(annotations);
    // A save without annotations must also remove the annotations of the earlier save. They would
    // no longer belong to the image, and the next check finds only the image in the folder.
    expect(await saveImage({ ...request, replacePath })).toEqual({ savedPath: replacePath, editable: false });
    expect(readdirSync(defaultSaveDir())).toEqual(['shot.JPEG']);
    // The folder may be deleted while an editor is open. Saving then creates it again.
    rmSync(defaultSaveDir(), { recursive: true });
    expect(await saveImage({ ...request, replacePath })).toMatchObject({ savedPath: replacePath });
  });

  test('saving never overwrites a file that isn’t a capture', async () => {
    // In `screenshots` a file counts as a capture only if its name has the pattern, and
    // `holiday.png` doesn't. The image therefore goes to a new file in the default folder. In
    // `Dadizi`, the other tests replace files with free names such as `shot.png`.
    const replacePath = put(inHome('screenshots', 'holiday.png'), 'mine');
    const { savedPath } = await saveImage({ ...request, replacePath });
    expect(dirname(savedPath)).toBe(defaultSaveDir());
    expect(readFileSync(replacePath, 'utf8')).toBe('mine');
  });

  test('when saving fails, the old file stays and no incomplete file remains', async () => {
    const replacePath = inHome('Dadizi', 'shot.png');
    // A folder in place of the file makes writing fail, like a full disk.
    put(join(replacePath, 'inside'));
    await expect(saveImage({ ...request, replacePath })).rejects.toThrow();
    // `AAAA` is valid base64 for three zero bytes, but these are no image, so the failure comes
    // from decoding and not from a missing string.
    await expect(saveImage({ ...request, dataUrl: 'data:image/png;base64,AAAA' })).rejects.toThrow(
      'Saved image data is empty',
    );
    await expect(saveVideo({ buffer: new Uint8Array(), format: 'webm', filenameTemplate: '' })).rejects.toThrow(
      'Saved video data is empty',
    );
    // The only entry is the folder that this test made itself, so the three failed saves left
    // neither a new nor a temporary file.
    expect(readdirSync(defaultSaveDir())).toEqual(['shot.png']);
  });

  test('a save keeps the old image if the annotations can’t be written', async () => {
    const replacePath = put(inHome('Dadizi', 'shot.png'), 'unmarked');
    // A folder in place of the annotations file makes only that write fail, while the image itself
    // could be written.
    put(join(annotationsPathFor(replacePath), 'inside'));
    await expect(saveImage({ ...request, annotations, replacePath })).rejects.toThrow();
    expect(readFileSync(replacePath, 'utf8')).toBe('unmarked');
    // The two entries are the old image and the blocking folder. A forgotten temporary file would
    // be a third.
    expect(readdirSync(defaultSaveDir())).toHaveLength(2);
  });

  test('saving moves an unsaved recording instead of copying it', async () => {
    const sourcePath = await stageRecording(new Uint8Array([1, 2]), 'video/webm');
    // A rename keeps the inode number and a copy gets a new one, so this number tells moving from
    // copying.
    const { ino } = statSync(sourcePath);
    const { savedPath } = await saveVideo({ sourcePath, format: 'webm', filenameTemplate: '' });
    expect([statSync(savedPath).ino, existsSync(sourcePath)]).toEqual([ino, false]);
    // A recording that is already saved must be copied, not moved, because the user would
    // otherwise lose the first file. The last check reads both files and would throw if the first
    // were gone.
    const copy = await saveVideo({ sourcePath: savedPath, format: 'webm', filenameTemplate: '' });
    expect(readFileSync(copy.savedPath)).toEqual(Buffer.from([1, 2]));
    expect(statSync(copy.savedPath).ino).not.toBe(statSync(savedPath).ino);
  });
});

test('lists the captures of all capture folders, newest first', async () => {
  // Nothing has been saved yet, so the list must be empty instead of failing.
  expect(await listSavedCaptures()).toEqual([]);
  // `utimesSync` takes seconds: 300 becomes the `savedAt` of 00:05:00 on 1 January 1970 that is
  // expected below.
  const at = (path: string, seconds: number) => utimesSync(path, seconds, seconds);
  const { savedPath } = await saveImage({ ...request, annotations });
  at(savedPath, 300);
  const video = put(inHome('Dadizi', 'V.webm'));
  at(video, 400);
  // Only the second name may be listed. `a.gif` doesn't have the name of a capture, and `.txt` is
  // neither an image nor a video.
  for (const name of ['a.gif', 'Image-2025-03-14-09-05-07.gif', 'Video-2025-03-14-09-05-07.txt']) {
    at(put(inHome('screenshots', name)), 200);
  }
  await setRecorderIndexEntry(defaultSaveDir(), video, { recordingId: 7, url: 'https://x/7' });
  await setRecorderIndexEntry(defaultSaveDir(), savedPath, { recordingId: 8, url: '', uploadedAt: 'yesterday' });
  await saveVideoThumbnail({ videoPath: video, dataUrl: imageOf(50, 840) });
  // The new time makes the first thumbnail outdated. Saving another one must remove it, so that
  // only `V.webm.500000.jpg` remains at the end.
  at(video, 500);
  await saveVideoThumbnail({ videoPath: video, dataUrl: imageOf(50, 840) });

  const list = await listSavedCaptures();
  expect(list.map((capture) => capture.savedPath)).toEqual([
    video,
    savedPath,
    inHome('screenshots', 'Image-2025-03-14-09-05-07.gif'),
  ]);
  // The id joins the file time in milliseconds and the file name: 500 seconds give
  // `500000-V.webm`.
  expect(list[0]).toMatchObject({ id: '500000-V.webm', kind: 'video', sizeBytes: 1, cloud: { recordingId: 7 } });
  expect(list[1]).toMatchObject({ kind: 'image', editable: true, savedAt: '1970-01-01T00:05:00.000Z' });
  // An entry in the index isn't enough to get `cloud`: this image has one too, but it must not be
  // used.
  expect(list[1]).not.toHaveProperty('cloud');
  const widths = list.map(({ thumbnailDataUrl: url }) => url && nativeImage.createFromDataURL(url).getSize().width);
  // The video thumbnail shrinks from 840 to 420 pixels, and the image, only 2 pixels wide, is
  // enlarged to 420. The GIF holds a single letter and can't be decoded, so it has no thumbnail.
  expect(widths).toEqual([420, 420, undefined]);
  expect(readdirSync(join(home, 'clip-thumbnails')).filter((name) => name.endsWith('.jpg'))).toEqual([
    'V.webm.500000.jpg',
  ]);
});

test('if a thumbnail can’t be made, no file is saved for it, so that the app can try again after a restart', async () => {
  const { savedPath } = await saveImage(request);
  const { mtimeMs } = statSync(savedPath);
  // The image has only 4 pixels, so `shrinkImage` opens it with `nativeImage` and meets this
  // error.
  const open = vi.spyOn(nativeImage, 'createFromPath').mockImplementation(() => {
    throw new Error('the disk is full');
  });
  expect((await listSavedCaptures())[0]).not.toHaveProperty('thumbnailDataUrl');
  open.mockRestore();
  // An empty file would mean that the capture isn't an image, so the app would never make its thumbnail.
  expect(existsSync(thumbnailPath(savedPath, mtimeMs, 'png'))).toBe(false);
});

test.runIf(findFfmpeg())('shrinks a large photo in another process, and rotates it upright', async () => {
  const path = join(home, 'photo.jpg');
  // 4000 x 3000 are 12 million pixels, twice the limit of 6 million above which `shrinkImage` uses
  // ffmpeg.
  await runFfmpeg(['-v', 'error', '-f', 'lavfi', '-i', 'color=red:size=4000x3000', '-frames:v', '1', path]);
  const photo = readFileSync(path);
  // EXIF data of a photo that must be rotated by 90 degrees.
  const note = Buffer.from('ffe1002245786966000049492a0008000000010012010300010000000600000000000000', 'hex');
  // The EXIF block goes right behind the first two bytes, the start marker of a JPEG, where
  // readers expect it.
  writeFileSync(path, Buffer.concat([photo.subarray(0, 2), note, photo.subarray(2)]));
  const opened = vi.spyOn(nativeImage, 'createFromPath');
  const png = await shrinkImage(path, 300);
  // A PNG stores its width at byte 16 and its height at byte 20. Upright, the photo is 3000 x
  // 4000, so a width of 300 gives a height of 400. Without the rotation the height would be 225.
  expect([png.readUInt32BE(16), png.readUInt32BE(20)]).toEqual([300, 400]);
  // The host must not decode the photo itself, not even in addition to ffmpeg.
  expect(opened).not.toHaveBeenCalled();
});

// A toast needs the main window. It is chosen when the app was in front and no other editor is
// open, or when notifications aren't available. Otherwise a notification is used, and with neither
// a main window nor notifications the result is null.
test.each([
  [true, false, true, true, 'toast'],
  [true, false, false, true, 'notification'],
  [true, true, true, true, 'notification'],
  [false, false, true, true, 'notification'],
  [false, false, true, false, 'toast'],
  [true, true, false, false, null],
] as const)(
  'with app in front: %s, other editors open: %s, main window open: %s and notifications available: %s, a saved capture is announced by: %s',
  (...facts) => {
    const [beganOnScreen, otherEditorsOpen, hasMainWindow, canNotify, channel] = facts;
    expect(noticeChannel({ beganOnScreen, otherEditorsOpen, hasMainWindow, canNotify })).toBe(channel);
  },
);
