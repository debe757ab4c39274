import { spawnSync } from 'node:child_process';
import { expect, it } from 'vitest';
import { startClient } from './client';
import { newTenant } from './tenant';

function isShown(display: string): boolean {
  const options = { env: { ...process.env, DISPLAY: display } };
  return spawnSync('xdotool', ['search', '--onlyvisible', '--name', '^Dadizi Desktop$'], options).status === 0;
}

it('closing the window hides the client, starting the client again shows the window, and quitting leaves no processes', async () => {
  const client = await startClient(await newTenant());
  await expect.poll(() => isShown(client.display)).toBe(true);
  await client.page.evaluate(() => window.KV?.api?.ipc.send('window-close-button-click'));
  await expect.poll(() => isShown(client.display)).toBe(false);
  await client.startAgain();
  await expect.poll(() => isShown(client.display)).toBe(true);
  await client.quit();
  expect(client.program.exitCode).toBe(0);
  expect(spawnSync('pgrep', ['-f', client.folder]).status).toBe(1);
});

it('the client reloads its page after the page has crashed', async () => {
  const client = await startClient(await newTenant());
  await client.page.getByLabel('Work email').waitFor();
  await client.page.goto('chrome://crash').catch(() => {});
  const page = await client.findPage();
  await page.getByLabel('Work email').waitFor();
});

it('a page can only send requests to the host on known IPC channels', async () => {
  const { page } = await startClient(await newTenant());
  await page.getByLabel('Work email').waitFor();
  const ask = (channel: string) =>
    page.evaluate(async (name) => {
      try {
        return { response: await window.KV?.api?.ipc.invoke(name) };
      } catch (failure) {
        return { refusal: String(failure) };
      }
    }, channel);
  expect(await ask('fs:read-anything')).toHaveProperty('refusal');
  expect(await ask('get-login-item-setting')).toHaveProperty('response');
});
