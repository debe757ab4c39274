/*
 * Sends launch arguments through the filter, the queue and the editors, with real files in a
 * temporary folder and an editor manager that only records its calls. The queue and its ready flag
 * are module state, so the order matters: files given before `flushQueuedFiles` wait, and files
 * given after it open at once.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { nativeImage } from '../../desktop/app/nativeImage';
import { temporaryFolder } from '../testing/temporaryFolder';
import { getEditorWindowManager } from './editor/editorWindows';
import { filesFromArguments, flushQueuedFiles, openFilesWhenReady } from './openedFiles';

vi.mock('electron', async () => ({
  ...(await import('../testing/fakeElectron')),
  nativeImage: (await import('../../desktop/app/nativeImage')).nativeImage,
}));

test('images and videos among the launch arguments open in editors when the app is ready', async () => {
  const manager = getEditorWindowManager();
  const opened: unknown[] = [];
  vi.spyOn(manager, 'openImage').mockImplementation(async ({ title, alreadySaved, savedPath }) => {
    opened.push([title, alreadySaved, savedPath]);
  });
  vi.spyOn(manager, 'openVideo').mockImplementation(async ({ name, path }) => {
    opened.push([name, path]);
  });
  const folder = temporaryFolder();
  const put = (name: string, content: string | Uint8Array) => writeFileSync(join(folder, name), content);
  put('shot.PNG', nativeImage.createFromBitmap(Buffer.alloc(4), { width: 1, height: 1 }).toPNG());
  put('notes.txt', '');
  put('broken.jpg', 'no picture');
  put('demo.mov', 'film');
  mkdirSync(join(folder, 'folder.png'));

  // Four of the seven drop out: a leading dash, an unknown kind, a folder with an image name and a
  // missing file. `broken.jpg` stays, because the filter doesn't look at contents.
  const given = ['--flag.png', 'notes.txt', 'folder.png', 'gone.png', 'broken.jpg', 'demo.mov', 'shot.PNG'];
  const files = filesFromArguments(given, folder);
  expect(files).toEqual(['broken.jpg', 'demo.mov', 'shot.PNG'].map((name) => join(folder, name)));
  openFilesWhenReady(files.slice(0, 2));
  expect(opened).toEqual([]);
  flushQueuedFiles();
  openFilesWhenReady(files.slice(2));
  // The files open without being awaited, so the test polls. `broken.jpg` is missing from the
  // result because `readImage` returns null for it.
  await vi.waitFor(() =>
    expect(opened).toEqual([
      ['demo.mov', join(folder, 'demo.mov')],
      ['shot.PNG', true, undefined],
    ]),
  );
});
