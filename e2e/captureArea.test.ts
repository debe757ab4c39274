/*
 * Checks screen captures through `window.KV_API`, which the tests call inside the client's page. A
 * capture opens further windows, which appear as pages of the same browser context, so the tests
 * poll the context until the expected title turns up. For an area capture, a known image is drawn
 * on the screen, selected with the mouse and compared value by value with the result. The other
 * test clicks the controls of a recording and of a scrolling capture.
 */
import type { Page } from 'playwright-core';
import { expect, it, vi } from 'vitest';
import type { CapturedImage } from '../common/captureRecords';
import { startClient } from './client';
import { newTenant } from './tenant';

/** Shows an image in which every pixel has a different colour. Returns its position on the screen. */
function showTestImage(page: Page) {
  // This function runs inside the page and can't see the test's variables, so sizes and positions
  // are written out here.
  return page.evaluate(async () => {
    const canvas = Object.assign(document.createElement('canvas'), { id: 'testImage', width: 90, height: 60 });
    canvas.style.cssText = 'position: fixed; left: 200px; top: 150px; z-index: 99999';
    const drawing = canvas.getContext('2d') as CanvasRenderingContext2D;
    for (let x = 0; x < 90; x++) {
      for (let y = 0; y < 60; y++) {
        // Red and green alone identify the pixel, because x * 2 reaches at most 178 and y * 4 at
        // most 236, so neither is cut off. The pixel at (10, 5) becomes rgb(20 20 50).
        drawing.fillStyle = `rgb(${x * 2} ${y * 4} ${(x * y) % 256})`;
        drawing.fillRect(x, y, 1, 1);
      }
    }
    document.body.append(canvas);
    // Waits a few frames, until the image is visible on the screen.
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    // Adds the canvas's place in the page to the window's place on the screen. This is right only
    // if the page begins at the window's corner, without a frame.
    return { x: window.screenX + 200, y: window.screenY + 150 };
  });
}

/** Returns the number of colour values in which a capture differs from the test image. */
function differingPixels(page: Page, still: CapturedImage) {
  return page.evaluate(async ({ dataUrl, width, height }) => {
    const image = new Image();
    image.src = dataUrl;
    await image.decode();
    const canvas = Object.assign(document.createElement('canvas'), { width, height });
    const drawing = canvas.getContext('2d') as CanvasRenderingContext2D;
    drawing.drawImage(image, 0, 0);
    const original = (document.getElementById('testImage') as HTMLCanvasElement).getContext('2d');
    // Reads the same area from both canvases, with the capture's size.
    const [found, expected] = [drawing, original].map((each) => each?.getImageData(0, 0, width, height).data ?? []);
    // Each pixel has four values, so a single wrong pixel can count up to four times.
    return [...(expected ?? [])].filter((value, index) => value !== found?.[index]).length;
  }, still);
}

it('an area capture contains exactly the selected pixels, as they were when the capture began', async () => {
  const { page } = await startClient(await newTenant());
  // Waits until the window is visible, because it opens outside the screen and is then moved.
  await expect.poll(() => page.evaluate(() => Math.max(window.screenX, window.screenY))).toBeLessThan(500);
  const { x, y } = await showTestImage(page);
  const capture = () =>
    page.evaluate(() => window.KV_API?.screencapture.captureAreaInteractive({}) as Promise<CapturedImage | null>);
  const overlay = async () => {
    let found: Page | undefined;
    await expect
      .poll(async () => {
        for (const each of page.context().pages()) {
          // A window may close while its title is being read. It then counts as untitled, and the
          // search goes on.
          if ((await each.title().catch(() => '')) === 'Area Capture Overlay') found = each;
        }
        // The overlay counts as ready when its still image is no longer hidden. Until a window is
        // found, the poll continues.
        return found && (await found.evaluate(() => !document.getElementById('still')?.hidden));
      })
      .toBe(true);
    return found as Page;
  };

  // Isn't awaited here, because the promise settles only when the selection below has ended.
  const still = capture();
  const { mouse } = await overlay();
  // Hides the image after the capture has begun. The result can match it only if the pixels were
  // taken before.
  await page.evaluate(() => document.getElementById('testImage')?.style.setProperty('visibility', 'hidden'));
  // Drags from the bottom right to the top left, so the selection must also work backwards. The
  // screen position serves as the position in the overlay, which therefore has to begin at the
  // screen's corner.
  await mouse.move(x + 90, y + 60);
  await mouse.down();
  await mouse.move(x + 20, y + 30);
  await mouse.move(x, y);
  await mouse.up();
  const captured = (await still) as CapturedImage;
  expect(captured).toMatchObject({ width: 90, height: 60, scaleFactor: 1 });
  expect(await differingPixels(page, captured)).toBe(0);

  const none = capture();
  // The overlay may close before the Escape key is released. The resulting error is ignored.
  await (await overlay()).keyboard.press('Escape').catch(() => {});
  expect(await none).toBeNull();
});

it('after a click on a control of a capture, the space key does not press the control again, and a second click does not hit the window below', async () => {
  const { page } = await startClient(await newTenant());
  const windowTitled = (title: string) =>
    vi.waitFor(
      async () => {
        const pages = page.context().pages();
        // Titles keep the order of `pages`, so the index of the title also finds the page. A
        // failure in here leads to another attempt, for up to 30 seconds.
        const titles = await Promise.all(pages.map((each) => each.title()));
        expect(titles).toContain(title);
        return pages[titles.indexOf(title)] as Page;
      },
      { timeout: 30_000 },
    );
  // Fails if the window has closed before the second click. The mouse button is held for 100 ms in each click.
  const doubleClick = (from: Page, name: string) => from.getByRole('button', { name }).dblclick({ delay: 100 });
  await page.evaluate(() => window.KV_API?.screencapture.showRecordingOverlay({ mode: 'fullscreen', autoStart: true }));
  const recording = await windowTitled('Recording controls');
  await recording.getByRole('button', { name: 'Pause' }).click();
  await recording.getByRole('button', { name: 'Resume' }).click();
  await recording.keyboard.press('Space');
  // If "Resume" had kept the focus, the space key would have paused the recording, and the button
  // would now be called "Resume" again.
  expect(await recording.getByRole('button', { name: 'Pause' }).isVisible()).toBe(true);
  await doubleClick(recording, 'Stop');

  await page.evaluate(() => {
    // The lookups below find the buttons by these labels.
    const labels = { title: 'Scrolling capture', start: 'Start', stop: 'Stop', cancel: 'Cancel' };
    const status = { phase: 'ready', text: 'Press Start' } as const;
    return window.KV_API?.screencapture.beginScrollCapture({ target: 'window', labels, status });
  });
  const scrolling = await windowTitled('Scrolling capture');
  await scrolling.getByRole('button', { name: 'Start' }).click();
  // Without a focused button, the space key has nothing to press.
  expect(await scrolling.locator('button:focus').count()).toBe(0);
  await doubleClick(scrolling, 'Cancel');
});
