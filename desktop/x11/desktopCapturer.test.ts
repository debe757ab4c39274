/*
 * Checks capture sources on a test X server by looking at single pixels. Two plain windows, orange
 * and blue, are placed so that blue hides part of orange. The screen image must show blue in the
 * overlap, while the orange window's own image must still be orange there. The display has to run
 * before `screen` and the test program start.
 */
import { beforeAll, expect, it } from 'vitest';
import type { NativeImage } from '../app/nativeImage';
import { desktopCapturer } from './desktopCapturer';
import { findNativeWindow } from './findNativeWindow';
import { screen } from './screen';
import { describeWithDisplay, eventually, startTestDisplay, startTestProgram, type TestProgram } from './testDisplay';

const ORANGE = '255,128,0,255';
const BLUE = '0,128,255,255';
const thumbnailSize = { width: 1000, height: 700 };

function colourAt(image: NativeImage | undefined, x: number, y: number): string | undefined {
  const { rgba, width = 0 } = image?.toPixels() ?? {};
  // Pixels are stored row by row with four bytes each. In an image 1000 wide, (350, 150) starts at
  // byte (150 * 1000 + 350) * 4 = 601,400.
  return rgba?.subarray((y * width + x) * 4, (y * width + x) * 4 + 4).join();
}

describeWithDisplay('capture sources', () => {
  let program: TestProgram;

  beforeAll(async () => {
    const display = await startTestDisplay();
    await screen.start();
    program = await startTestProgram(display.display);
    // The order matters: `above` is raised last and so ends up on top. The windows span x from 100
    // to 399 and from 200 to 499, so they overlap from 200 to 399.
    for (const [title, colour, x] of [['covered', 0xff8000, 100] as const, ['above', 0x0080ff, 200] as const]) {
      program.open(title, colour);
      const window = await findNativeWindow(title);
      window?.setBounds({ x, y: 100, width: 300, height: 300 });
      window?.moveTop();
      // The move takes effect asynchronously, so the next window waits until the new position is
      // reported.
      await eventually(() => expect(window?.state.bounds.x).toBe(x));
    }
    // Vitest runs the returned function after the tests. The program stops before the display it
    // is connected to.
    return async () => {
      program.stop();
      await display.stop();
    };
  });

  it('the capture sources contain an image of the screen', async () => {
    const { id } = screen.getPrimaryDisplay();
    await eventually(async () => {
      const [source] = await desktopCapturer.getSources({ types: ['screen'], thumbnailSize });
      expect(source).toMatchObject({ id: `screen:${id}:0`, display_id: String(id) });
      // On the screen, x = 150 belongs to `covered` alone, while x = 350 lies in the overlap,
      // where `above` is visible.
      expect([colourAt(source?.thumbnail, 150, 150), colourAt(source?.thumbnail, 350, 150)]).toEqual([ORANGE, BLUE]);
    });
  });

  it('the image of a window shows the whole window, even if another window covers it', async () => {
    const sources = await desktopCapturer.getSources({ types: ['window'], thumbnailSize });
    expect(sources.map(({ name }) => name)).toEqual(['above', 'covered']);
    // Here the point is relative to each window. In `covered` it is x = 350 on the screen, which
    // is hidden behind `above`.
    expect(sources.map(({ thumbnail }) => colourAt(thumbnail, 250, 50))).toEqual([BLUE, ORANGE]);
    const [small] = await desktopCapturer.getSources({ types: ['window'] });
    expect(small?.thumbnail.getSize()).toEqual({ width: 150, height: 150 });
  });

  it('the capture sources include the titles of older programs, which set only WM_NAME', async () => {
    const id = program.open('', 0);
    program.client.ChangeProperty(0, id, program.client.atoms.WM_NAME ?? 0, program.client.atoms.STRING ?? 0, 8, 'Old');
    await eventually(async () => {
      // Only the names matter here, so the thumbnails have no size.
      const sources = await desktopCapturer.getSources({ types: ['window'], thumbnailSize: { width: 0, height: 0 } });
      expect(sources.map(({ name }) => name)).toContain('Old');
    });
  });
});
