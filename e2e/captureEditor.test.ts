/*
 * Draws on images and videos in the capture editor and checks the files that come out. A test
 * opens the editor through `window.KV_API`, drags with the mouse in canvas coordinates, and saves,
 * which closes the editor. It then takes the path from the list of saved captures and decodes the
 * file, with pngjs for images and with `ffprobe` and `ffmpeg` for videos. Both programs must be
 * installed.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { PNG } from 'pngjs';
import { expect, it } from 'vitest';
import type { CapturedImage, ImageEditorRequest } from '../common/captureRecords';
import { type Client, sidePageOf, startClient } from './client';
import { newTenant } from './tenant';

/**
 * `newImage`, `pixelOf` and `openImage` all rely on this size, so they don't suit images of other
 * dimensions.
 */
const [width, height] = [400, 200];

/** Creates an image in which neighbouring pixels always differ, so that the test notices if the image is shifted. */
function newImage(): PNG {
  const image = new PNG({ width, height });
  for (let at = 0; at < image.data.length; at += 4) {
    const pixel = at / 4;
    // Pixel 1 becomes (7, 13, 29), and larger products wrap around at 256. The last value makes
    // the pixel opaque.
    image.data.set([(pixel * 7) % 256, (pixel * 13) % 256, (pixel * 29) % 256, 255], at);
  }
  return image;
}
/**
 * Returns red, green and blue without the opacity. For (150, 100), the pixel's index is 100 * 400
 * + 150 = 40150, so its bytes start at 160600.
 */
const pixelOf = ({ data }: PNG, x: number, y: number) => [
  ...data.subarray(4 * (y * width + x), 4 * (y * width + x) + 3),
];

const findEditor = (client: Client) => sidePageOf(client, 'clips-editor/');

async function openImage(client: Client, request: ImageEditorRequest): Promise<Page> {
  await client.page.evaluate((given) => window.KV_API?.screencapture.openImageEditor(given), request);
  const editor = await findEditor(client);
  // Waits until the canvas has exactly the image's size. Then one pixel on the screen is one pixel
  // of the image, and `drag` can use image coordinates.
  await expect.poll(() => editor.locator('canvas').boundingBox()).toMatchObject({ width, height });
  return editor;
}

async function drag(editor: Page, from: [number, number], to: [number, number]): Promise<void> {
  // Positions are relative to the canvas's top left corner, so the editor's toolbar doesn't
  // matter.
  const { x, y } = (await editor.locator('canvas').first().boundingBox()) ?? { x: 0, y: 0 };
  await editor.mouse.move(x + from[0], y + from[1]);
  await editor.mouse.down();
  await editor.mouse.move(x + to[0], y + to[1], { steps: 4 });
  await editor.mouse.up();
}

async function save(editor: Page): Promise<void> {
  // Starts waiting before the click, because the window could otherwise close unnoticed. Callers
  // read the file as soon as this function returns.
  const closed = editor.waitForEvent('close');
  await editor.getByRole('button', { name: 'Save Locally' }).click();
  await closed;
}

it('annotations are saved exactly where the user has drawn them, and deleting them later restores the original image', async () => {
  const client = await startClient(await newTenant());
  const { page } = client;
  const original = newImage();
  const dataUrl = `data:image/png;base64,${PNG.sync.write(original).toString('base64')}`;
  const image = { dataUrl, width, height, capturedAt: new Date().toISOString(), scaleFactor: 1 };
  const editor = await openImage(client, { image, format: 'png', filenameTemplate: 'Marked' });
  // Makes sure that the editor shows the image unshifted before anything is drawn.
  const shown = PNG.sync.read(await editor.locator('canvas').screenshot());
  expect(pixelOf(shown, 150, 100)).toEqual(pixelOf(original, 150, 100));
  await editor.getByRole('button', { name: 'Rectangle' }).click();
  await drag(editor, [100, 50], [200, 150]);
  await editor.getByRole('button', { name: 'Text', exact: true }).click();
  await drag(editor, [250, 50], [390, 110]);
  await editor.keyboard.type('Still being typed');
  // The text hasn't been confirmed by a click elsewhere. Saving must include it all the same.
  await save(editor);

  const captures = await page.evaluate(() => window.KV_API?.screencapture.listSavedCaptures());
  const capture = captures?.[0];
  const path = capture?.savedPath ?? '';
  expect(capture).toMatchObject({ kind: 'image', editable: true });
  const marked = PNG.sync.read(readFileSync(path));
  // This point is on the left side of the rectangle, which runs from (100, 50) to (200, 150).
  expect(pixelOf(marked, 100, 100)).toEqual([0xe5, 0x38, 0x3b]);
  // This point is inside the text's box, which has a white background.
  expect(pixelOf(marked, 320, 100)).toEqual([255, 255, 255]);
  // The two corners show that the image hasn't moved, and (150, 100) shows that the rectangle
  // isn't filled.
  for (const [x, y] of [
    [0, 0],
    [150, 100],
    [399, 199],
  ] as const)
    expect(pixelOf(marked, x, y)).toEqual(pixelOf(original, x, y));

  const read = await page.evaluate((file) => window.KV_API?.screencapture.readImageFile({ path: file }), path);
  // Passing the saved path makes the second save replace the same file, which is read again at the
  // end.
  const again = await openImage(client, {
    image: read as CapturedImage,
    format: 'png',
    filenameTemplate: 'Marked',
    alreadySaved: true,
    savedPath: path,
  });
  await again.getByRole('button', { name: 'Select', exact: true }).click();
  // Selects backwards, from the bottom right to the top left. The area encloses the rectangle but
  // merely reaches the text's left edge at x = 250. Both must be deleted for the final comparison
  // to succeed.
  await drag(again, [250, 190], [90, 40]);
  await again.keyboard.press('Delete');
  await save(again);
  // Compares the decoded pixels, because the same image can be compressed into different bytes.
  expect(PNG.sync.read(readFileSync(path)).data.equals(original.data)).toBe(true);
  expect(existsSync(`${path}.annotations.json`)).toBe(false);
});

it('a drawn line has the intended width in the saved image, even when the window shows the image smaller', async () => {
  const client = await startClient(await newTenant());
  const size = { width: 2400, height: 1200 };
  const large = new PNG({ ...size });
  large.data.fill(255);
  const dataUrl = `data:image/png;base64,${PNG.sync.write(large).toString('base64')}`;
  const image = { ...size, dataUrl, capturedAt: new Date().toISOString(), scaleFactor: 1 };
  const request: ImageEditorRequest = { image, format: 'png', filenameTemplate: 'Large' };
  // `openImage` isn't usable here, since it waits for a canvas of 400 by 200.
  await client.page.evaluate((given) => window.KV_API?.screencapture.openImageEditor(given), request);
  const editor = await findEditor(client);
  await editor.locator('canvas[data-ready]').waitFor();
  await editor.getByRole('button', { name: 'Rectangle' }).click();
  // These are distances in the window. In the image, the rectangle is larger by the factor to
  // which the window shrinks it.
  await drag(editor, [100, 50], [300, 250]);
  await save(editor);
  const captures = await client.page.evaluate(() => window.KV_API?.screencapture.listSavedCaptures());
  const { data } = PNG.sync.read(readFileSync(captures?.[0]?.savedPath ?? ''));
  // Reads the blue values of row 300 in the left quarter of the image, columns 0 to 599, so that
  // the row crosses one side of the rectangle. Blue falls from 255 on white to 0x3b = 59 on the
  // line. A half-covered pixel has about 157 and counts as 98 / 196 = 0.5.
  const blues = Array.from({ length: size.width / 4 }, (_, x) => data[4 * (300 * size.width + x) + 2] ?? 255);
  // The line's edges may cover some pixels only partly, so this adds up how much of each pixel is covered.
  const strokeWidth = blues.reduce((sum, blue) => sum + (255 - blue) / (255 - 0x3b), 0);
  // With a precision of 0, the sum may differ from 6 by less than 0.5.
  expect(strokeWidth).toBeCloseTo(6, 0);
});

it.each([
  ['clip.webm', 'libvpx', 'libopus'],
  ['clip.mp4', 'libx264', 'aac'],
])('drawing on %s saves a video that other programs can play', async (name, videoCodec, audioCodec) => {
  const client = await startClient(await newTenant());
  const { page, folder } = client;
  const captures = join(folder, 'Pictures/Dadizi');
  // `ffmpeg` doesn't create missing folders.
  mkdirSync(captures, { recursive: true });
  const path = join(captures, name);
  // Two seconds at 30 frames per second give 60 frames of one colour, together with a tone of the
  // same length.
  const sources = ['-f', 'lavfi', '-i', 'color=0x30c040:s=320x180:d=2:r=30', '-f', 'lavfi', '-i', 'sine=d=2'];
  execFileSync('ffmpeg', ['-v', 'error', ...sources, '-c:v', videoCodec, '-c:a', audioCodec, path]);
  const request = { path, filenameTemplate: 'Clip', mode: 'annotate' as const };
  await page.evaluate((given) => window.KV_API?.screencapture.openVideoEditor(given), request);
  const editor = await findEditor(client);
  await expect.poll(() => editor.locator('canvas').boundingBox()).toMatchObject({ width: 320, height: 180 });
  await editor.getByRole('button', { name: 'Rectangle' }).click();
  await drag(editor, [100, 50], [200, 150]);
  await save(editor);

  const listed = await page.evaluate(() => window.KV_API?.screencapture.listSavedCaptures());
  const saved = listed?.[0]?.savedPath ?? '';
  const asked = ['-count_packets', '-show_entries', 'stream=codec_name,nb_read_packets:format=duration'];
  // Prints one line for each stream and then one for the duration, such as "vp9,60", "opus," with
  // its packet count, and the seconds.
  const told = execFileSync('ffprobe', ['-v', 'error', ...asked, '-of', 'csv=p=0', saved]).toString();
  const [video, sound, duration] = told.split('\n');
  // The original video has 60 frames, and the saved video must contain all of them.
  expect([video, sound?.split(',')[0]]).toEqual(['vp9,60', 'opus']);
  expect(Number(duration)).toBeCloseTo(2, 1);
  // Decodes the sound itself instead of relying on the stated duration. Two seconds are 16000
  // samples of two bytes each.
  const samples = execFileSync('ffmpeg', ['-v', 'error', '-i', saved, '-ar', '8000', '-ac', '1', '-f', 's16le', '-']);
  expect(samples.length / 2 / 8000).toBeCloseTo(2, 1);
  const colourAt = (x: number, y: number) => {
    // Converts to RGB before cropping, because many videos store colour for blocks of pixels, and
    // a crop could then be rounded to such a block.
    const pixel = ['-frames:v', '1', '-vf', `format=rgb24,crop=1:1:${x}:${y}`, '-f', 'rawvideo', '-'];
    return [...execFileSync('ffmpeg', ['-v', 'error', '-ss', '1', '-i', saved, ...pixel])];
  };
  // Video compression changes colours slightly, so this compares red with blue. The line has 229 -
  // 59 = 170, and the background 48 - 64 = -16.
  const [red = 0, , blue = 0] = colourAt(100, 100);
  expect(red - blue).toBeGreaterThan(100);
  // The part of the video next to the drawing has not changed.
  for (const [at, colour] of colourAt(300, 20).entries())
    expect(Math.abs(colour - ([0x30, 0xc0, 0x40][at] ?? 0))).toBeLessThan(6);
});
