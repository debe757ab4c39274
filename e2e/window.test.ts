import { execFileSync } from 'node:child_process';
import { expect, it } from 'vitest';
import { startClient } from './client';
import { newTenant } from './tenant';

const shownWindows = (display: string): string =>
  execFileSync('xprop', ['-root', '_NET_CLIENT_LIST'], { env: { ...process.env, DISPLAY: display }, encoding: 'utf8' });

it('hides when it is closed, comes back at the next start, and ends with everything it started', async () => {
  const client = await startClient(await newTenant());
  const isVisible = () => client.page.evaluate(() => document.visibilityState === 'visible');
  await client.page.evaluate(() => window.KV?.api?.ipc.send('window-close-button-click'));
  await expect.poll(isVisible).toBe(false);
  await client.startAgain();
  await expect.poll(isVisible).toBe(true);
  expect(shownWindows(client.display)).toContain('0x');
  await client.quit();
  expect(client.program.exitCode).toBe(0);
});

it('brings a lost page back', async () => {
  const client = await startClient(await newTenant());
  await client.page.getByLabel('Work email').waitFor();
  await client.page.goto('chrome://crash').catch(() => {});
  const page = await client.findPage();
  await page.getByLabel('Work email').waitFor();
});

it('answers a page only on the channels that it has', async () => {
  const { page } = await startClient(await newTenant());
  const ask = (channel: string) =>
    page.evaluate(async (name) => {
      try {
        return { answer: await window.KV?.api?.ipc.invoke(name) };
      } catch (failure) {
        return { refusal: String(failure) };
      }
    }, channel);
  expect(await ask('fs:read-anything')).toHaveProperty('refusal');
  expect(await ask('updates:get-state')).toHaveProperty('answer');
});
