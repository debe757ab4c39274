/*
 * Drives the quick note window through its global shortcut and checks what its text field keeps
 * and forgets. The window is reused between notes, so the field must be empty after Escape and its
 * undo history must not bring back earlier words. The main window finally shows that the first
 * note was saved.
 */
import { spawnSync } from 'node:child_process';
import { expect, it } from 'vitest';
import { companies } from '../tenant/seed';
import { sidePageOf, startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

const [acme] = companies as [(typeof companies)[0]];
const withNotepad = { ...acme, apps: { ...acme.apps, ai_notepad: true }, notes: [] };

it('saves a quick note, keeps a long text that is pasted into the title, and Ctrl+Z inserts no words of earlier notes', async () => {
  const tenant = await newTenant([withNotepad]);
  const client = await startClient(tenant);
  await signIn(client.page, tenant);
  // The hidden window of the quick note exists as soon as its shortcut works.
  const page = await sidePageOf(client, 'quick-note/');
  const body = page.locator('#body');
  const open = async () => {
    // The key press goes to the client's X display, because keys sent through the page would reach
    // only that page and not a shortcut of the whole system.
    spawnSync('xdotool', ['key', 'ctrl+alt+n'], { env: { ...process.env, DISPLAY: client.display } });
    await page.locator('#title:focus').waitFor();
    await body.focus();
  };
  await open();
  await page.keyboard.type('Secret');
  for (const key of ['Control+a', 'Backspace']) await page.keyboard.press(key);
  await page.keyboard.type('Milk');
  await page.keyboard.press('Escape');
  await expect.poll(() => body.inputValue()).toBe('');
  await open();
  // Checks after each single undo, since an earlier word might appear at one step and be gone at
  // the next.
  for (let step = 0; step < 3; step += 1) {
    await page.keyboard.press('Control+z');
    expect(await body.inputValue()).toBe('');
  }
  const long = 'A long text. '.repeat(30);
  await body.fill(long);
  // Cuts the 390 characters from the body, moves back to the title and pastes them there. The
  // whole text must end up in the body again.
  for (const key of ['Control+a', 'Control+x', 'Shift+Tab', 'Control+v']) await page.keyboard.press(key);
  expect(await body.inputValue()).toBe(long);
  await client.page.getByTestId('nav-notepad').click();
  await client.page.getByText('Milk').first().waitFor();
});
