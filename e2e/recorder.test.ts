import { execFileSync } from 'node:child_process';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { newInstallation, startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

it('brings a clip from the device into the library, and from there into a chat, where it plays', async () => {
  const installation = newInstallation();
  const captures = join(installation.folder, 'Pictures/Dadizi');
  mkdirSync(captures, { recursive: true });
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
  await page.getByRole('button', { name: /^View: / }).click();

  const viewer = page.getByRole('dialog');
  await viewer.getByRole('button', { name: 'Send to chat' }).click();
  await page.getByRole('option', { name: 'product-launch' }).click();
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await page.getByText('Sent to 1 conversation.').waitFor();
  await page.keyboard.press('Escape');

  await page.getByTestId('nav-chats').click();
  await page.getByText('product-launch').first().click();
  await page.getByRole('button', { name: 'Play', exact: true }).click();
  const film = page.locator('video');
  await expect.poll(() => film.evaluate((video: HTMLVideoElement) => video.currentTime)).toBeGreaterThan(0.5);
  expect(await film.evaluate((video: HTMLVideoElement) => video.duration)).toBeCloseTo(3, 0);
});
