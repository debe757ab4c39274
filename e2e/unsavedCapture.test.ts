/*
 * Draws on a capture without saving it, and checks that the editor comes back with the drawing,
 * once after a kill and once after a sign-out. After the kill, a new client gets the same
 * installation and opens the editor by itself. After the sign-out, the same client keeps running
 * and the user signs in again.
 */
import { readdirSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { type Client, newInstallation, sidePageOf, startClient } from './client';
import { enterPassword, signIn } from './signIn';
import { newTenant } from './tenant';

const findEditor = (client: Client) => sidePageOf(client, 'clips-editor/');

/**
 * The "Clear" button is enabled only when there is something to clear, so it tells whether the
 * capture has annotations.
 */
const marksOf = (editor: Page) => editor.getByRole('button', { name: 'Clear' }).isEnabled();

/**
 * Opens the editor with an empty image of 400 by 200 pixels, draws one stroke, and returns the
 * editor's page once the stroke is registered.
 */
async function drawOnCapture(client: Client): Promise<Page> {
  await client.page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 400, height: 200 });
    const image = { dataUrl: canvas.toDataURL(), width: 400, height: 200, capturedAt: new Date().toISOString() };
    return window.KV_API?.screencapture.openImageEditor({ image, format: 'png', filenameTemplate: 'image' });
  });
  const editor = await findEditor(client);
  const { x, y } = (await editor.locator('canvas').boundingBox()) ?? { x: 0, y: 0 };
  await editor.mouse.move(x + 50, y + 50);
  await editor.mouse.down();
  // Moves in four steps of 25 pixels to the right and 12.5 down, so the editor gets positions in
  // between as it would from a hand.
  await editor.mouse.move(x + 150, y + 100, { steps: 4 });
  await editor.mouse.up();
  await expect.poll(() => marksOf(editor)).toBe(true);
  return editor;
}

it('restores an unsaved capture with its annotations after the client was killed', async () => {
  const [tenant, computer] = [await newTenant(), newInstallation()];
  const first = await startClient(tenant, computer);
  await signIn(first.page, tenant);
  await drawOnCapture(first);
  // Waits until the annotations were saved, which happens after a short delay.
  const files = () => readdirSync(computer.folder, { recursive: true, encoding: 'utf8' });
  await expect.poll(() => files().some((name) => name.endsWith('.draft.json'))).toBe(true);
  const ended = new Promise((resolve) => first.program.once('exit', resolve));
  first.program.kill('SIGKILL');
  await ended;

  // Nobody signs in or opens a capture here, so the editor must appear because of the stored
  // draft.
  const again = await findEditor(await startClient(tenant, computer));
  await expect.poll(() => marksOf(again)).toBe(true);
  // The editor closes as a result of the click, so the wait has to begin before it.
  const closed = again.waitForEvent('close');
  await again.getByRole('button', { name: 'Save Locally' }).click();
  await closed;
});

it('closes an unsaved capture at sign-out, and restores it when the same user signs in again', async () => {
  const tenant = await newTenant();
  const client = await startClient(tenant);
  const { page } = client;
  await signIn(page, tenant);
  // Waits for the event from before the sign-out, which is what closes the editor.
  const putAway = (await drawOnCapture(client)).waitForEvent('close');
  await page.getByTestId('nav-account').click();
  await page.getByRole('button', { name: 'Sign out' }).click();
  await putAway;

  await enterPassword(page, tenant.accounts[0]);
  const again = await findEditor(client);
  await expect.poll(() => marksOf(again)).toBe(true);
});
