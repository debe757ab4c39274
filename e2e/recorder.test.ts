/*
 * Runs the app end to end against a tenant, first with a generated video and then with a generated
 * screenshot. Both tests write their capture into the installation's `Pictures/Dadizi` folder
 * before the client starts, then upload it through the recorder page. The video test goes on to
 * share the recording in a chat and measure its playback there. The screenshot test blurs an area
 * in the editor, then compares the pixels that a second client receives with those that the first
 * client still has. `annotate` serves both clients by opening the editor and decoding the image
 * beneath its annotations.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { PNG } from 'pngjs';
import { expect, it, vi } from 'vitest';
import { clickRow } from './clickRow';
import { type Client, newInstallation, sidePageOf, startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

it('uploads a local video to the library, sends it to a chat and plays it there', async () => {
  const installation = newInstallation();
  const captures = join(installation.folder, 'Pictures/Dadizi');
  mkdirSync(captures, { recursive: true });
  // A three-second test picture at 15 frames per second, with a tone of the same length. The
  // duration check at the end of the test relies on these three seconds.
  const sources = ['-f', 'lavfi', '-i', 'testsrc2=s=320x180:d=3:r=15', '-f', 'lavfi', '-i', 'sine=d=3'];
  const coding = ['-c:v', 'libvpx', '-quality', 'realtime', '-cpu-used', '16', '-c:a', 'libopus'];
  execFileSync('ffmpeg', ['-v', 'error', ...sources, ...coding, join(captures, 'Tent.webm')]);

  const tenant = await newTenant();
  const { page } = await startClient(tenant, installation);
  await signIn(page, tenant);
  await page.getByTestId('nav-recorder').click();
  await page.getByRole('button', { name: 'Not uploaded' }).click();
  await page.getByRole('button', { name: 'More', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Upload', exact: true }).click();
  await page.getByRole('button', { name: 'All recordings' }).click();
  const more = page.getByRole('button', { name: 'More', exact: true });
  await more.click();
  await page.getByRole('menuitem', { name: 'Edit details' }).click();
  // Waits until the title field has the focus, because the key press below goes to whichever
  // element is focused.
  await page.getByLabel('Title').and(page.locator(':focus')).waitFor();
  // The typed character leaves an unsaved change, so Escape leads to the "Discard changes" button.
  // Afterwards the focus must be back on the "More" button.
  await page.keyboard.press('!', { delay: 100 });
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Discard changes' }).click();
  await more.and(page.locator(':focus')).waitFor();
  await page.getByRole('button', { name: /^View: / }).click();

  const viewer = page.getByRole('dialog');
  // The toast "Link copied" must not cover the buttons, even while the mouse keeps it open.
  await viewer.getByRole('button', { name: 'Copy link' }).click();
  await page.getByText('Link copied').waitFor();
  await viewer.getByRole('button', { name: 'Send to chat' }).click();
  await page.getByRole('option', { name: 'product-launch' }).click();
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await page.getByText('Sent to 1 conversation.').waitFor();
  await page.keyboard.press('Escape');

  await page.getByTestId('nav-chats').click();
  await page.getByText('product-launch').first().click();
  await clickRow(page.getByRole('button', { name: 'Play', exact: true }));
  const player = page.locator('video');
  // A position past half a second shows that the video really plays, not merely that the player
  // has appeared.
  await expect.poll(() => player.evaluate((video: HTMLVideoElement) => video.currentTime)).toBeGreaterThan(0.5);
  // With 0 digits, `toBeCloseTo` accepts a difference below 0.5, so container rounding does not
  // fail the test.
  expect(await player.evaluate((video: HTMLVideoElement) => video.duration)).toBeCloseTo(3, 0);
});

/** An image that looks like a screenshot of a password: black shapes on white. */
const PASSWORD = new PNG({ width: 600, height: 300 });
// Each pixel takes four bytes, so a row takes 600 * 4 = 2400. For example, `at` = 2404 is pixel
// 601, which gives x = 1 and y = 1. The three colour bytes become 0 inside a shape and 255
// elsewhere, and the fourth byte keeps the pixel opaque. The shapes fill columns 51 to 79 of every
// 80, up to x = 399, in rows 61 to 159.
for (let at = 0; at < PASSWORD.data.length; at += 4) {
  const [x, y] = [(at / 4) % 600, Math.floor(at / 2400)];
  PASSWORD.data.fill(x % 80 > 50 && y > 60 && y < 160 && x < 400 ? 0 : 255, at, at + 3).fill(255, at + 3, at + 4);
}

/**
 * Opens the library's first screenshot in the editor. Returns the editor's page, and the image below the annotations.
 */
async function annotate(client: Client) {
  const { page } = client;
  // The app ignores a click on a card that has just moved, for example while the list is loading. So this clicks again.
  await vi.waitFor(
    async () => {
      await page.getByRole('button', { name: 'More', exact: true }).first().click();
      // The short timeout makes a missed menu fail quickly, so that `vi.waitFor` can start again
      // from the "More" button.
      await page.getByRole('menuitem', { name: 'Annotate', exact: true }).click({ timeout: 2000 });
    },
    { timeout: 30_000 },
  );
  const editor = await sidePageOf(client, 'clips-editor/');
  await editor.locator('canvas[data-ready]').waitFor();
  const payload = await editor.evaluate(() => window.clipsEditor?.getPayload());
  const dataUrl = payload?.kind === 'image' ? payload.image.dataUrl : '';
  return { editor, image: PNG.sync.read(Buffer.from(dataUrl.split(',')[1] ?? '', 'base64')) };
}

it('a blurred part of an uploaded screenshot stays hidden on other devices, and the local file is unchanged', async () => {
  const installation = newInstallation();
  const captures = join(installation.folder, 'Pictures/Dadizi');
  mkdirSync(captures, { recursive: true });
  const file = join(captures, 'Password.png');
  writeFileSync(file, PNG.sync.write(PASSWORD));
  const tenant = await newTenant();
  const mine = await startClient(tenant, installation);
  const { page } = mine;
  await signIn(page, tenant);
  await page.getByTestId('nav-recorder').click();
  await page.getByRole('button', { name: 'Not uploaded' }).click();
  await page.getByRole('button', { name: 'More', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Upload', exact: true }).click();
  await page.getByText('Everything on this device is in the cloud.').waitFor();
  await page.getByRole('button', { name: 'My recordings' }).click();

  const { editor } = await annotate(mine);
  await editor.getByRole('button', { name: 'Blur' }).click();
  const { x = 0, y = 0 } = (await editor.locator('canvas').first().boundingBox()) ?? {};
  await editor.mouse.move(x + 1, y + 50);
  await editor.mouse.down();
  await editor.mouse.move(x + 420, y + 170, { steps: 4 });
  await editor.mouse.up();
  // Starts listening before the click, since the editor might otherwise close before anyone waits
  // for it.
  const saved = editor.waitForEvent('close');
  await editor.getByRole('button', { name: 'Save', exact: true }).click();
  await saved;
  await page.getByRole('img', { name: 'Annotations can still be edited' }).waitFor();
  // Compares decoded pixels, so only a change to the picture itself counts.
  expect(PNG.sync.read(readFileSync(file)).data.equals(PASSWORD.data)).toBe(true);

  const elsewhere = await startClient(tenant);
  await signIn(elsewhere.page, tenant);
  await elsewhere.page.getByTestId('nav-recorder').click();
  await elsewhere.page.getByRole('button', { name: 'My recordings' }).click();
  const { image } = await annotate(elsewhere);
  expect(await elsewhere.page.getByTestId('capture-card').count()).toBe(1);
  // Reads the red byte of the first 400 pixels in row 110, which crosses the shapes. Unblurred,
  // column 51 would give 0. A missing pixel also counts as 0, so an image that is too small fails
  // the check.
  const greys = Array.from({ length: 400 }, (_, column) => image.data[4 * (110 * 600 + column)] ?? 0);
  // The letters of the password are black. They must stay hidden, so none of these pixels may be dark.
  expect(Math.min(...greys)).toBeGreaterThan(100);
  // The first client must still get the unblurred original as the base image, so that the
  // annotation stays editable there.
  const { image: own } = await annotate(mine);
  expect(own.data.equals(PASSWORD.data)).toBe(true);
});
