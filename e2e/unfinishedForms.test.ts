/*
 * Fills in a message edit and two dialogs without finishing them, kills the client, and checks
 * after a new start that the text is back. The second start uses the same installation, so the
 * text can only come from what was stored there. One dialog also has to survive a reload of the
 * page before the client is killed.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { companies } from '../tenant/seed';
import { clickRow } from './clickRow';
import { newInstallation, startClient } from './client';
import { persistentEntry } from './persistentEntry';
import { homePageOf, signIn } from './signIn';
import { newTenant } from './tenant';

const [acme] = companies as [(typeof companies)[0]];
const company = {
  ...acme,
  apps: { ...acme.apps, home: true },
  groups: [{ id: 31, name: 'Night shift', hint: '4 people' }],
  today: {
    focus: [],
    reviews: [],
    leave: [],
    recognitions: [],
    celebrations: [],
    leaveTypes: [{ name: 'Vacation', available: 12 }],
    recognize: { who: 'lena', daysSince: 40 },
  },
};

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/**
 * Opens the chat and edits the user's last message with ArrowUp. The message must contain "at
 * nine", which is also true of the restored text "at nine sharp". Waiting for it ensures that
 * there is a message to edit.
 */
async function editLast(page: Page) {
  await clickRow(page.locator('[data-chat-id]', { hasText: 'product-launch' }));
  await page.getByText('at nine').first().waitFor();
  await page.locator('#editableDiv').press('ArrowUp');
  const editor = page.locator('#inlineEditMessageDiv');
  await editor.waitFor();
  return editor;
}

it('restores an unfinished message edit and the forms of the Today page after the client was killed', async () => {
  const tenant = await newTenant([company]);
  const installation = newInstallation();
  const { page, program } = await startClient(tenant, installation);
  await signIn(page, tenant);
  // The mention is written as markup, so the test can tell at the end whether it survived the edit
  // or became plain text.
  const text = '@[Night shift](group:31) and @channel: at nine';
  tenant.control.sendMessage({ from: 'Robin Hale', to: 'product-launch', text });
  await editLast(page);
  // The edit is left open and not sent, so this text exists only in the client.
  await page.keyboard.type(' sharp');

  await page.getByTestId('nav-home').click();
  await button(page, 'Close your week').click();
  await button(page, 'Recognize').click();
  await page.getByRole('dialog').getByRole('textbox').fill('Thank you for the zips');
  // The page is reloaded while the dialog is open, so the dialog must already have stored its text.
  await page.evaluate(() => location.reload());
  await page.getByTestId('nav-home').click();
  await button(page, 'Request time off').click();
  await page.getByRole('dialog').getByRole('textbox', { name: 'Note (optional)' }).fill('A wedding');
  // SIGKILL leaves the client no chance to save anything, so the note must be stored before.
  await expect.poll(() => persistentEntry(page, 'today.leave:')).toContain('A wedding');
  // Listens before the kill, because an exit that happens earlier would be missed.
  const ended = new Promise((resolve) => program.once('exit', resolve));
  program.kill('SIGKILL');
  await ended;

  const { page: next } = await startClient(tenant, installation);
  await homePageOf(next);
  await next.getByTestId('nav-home').click();
  await button(next, 'Recognize').click();
  // The locator is evaluated anew at each use, so it also finds the text boxes of the dialog that
  // is opened next.
  const words = next.getByRole('dialog').getByRole('textbox');
  expect(await words.inputValue()).toBe('Thank you for the zips');
  await button(next, 'Cancel').click();
  await button(next, 'Request time off').click();
  expect(await words.last().inputValue()).toBe('A wedding');
  await button(next, 'Cancel').click();

  await next.getByTestId('nav-chats').click();
  const editor = await editLast(next);
  expect(await editor.innerText()).toContain('at nine sharp');
  // Starts waiting before Enter is pressed, so that the request can't be missed.
  const saving = next.waitForRequest((request) => request.method() === 'PUT' && request.url().includes('/messages/'));
  await next.keyboard.press('Enter');
  // The mention must be sent as the same markup as before, with only the typed word added.
  expect((await saving).postDataJSON()).toEqual({ body: `${text} sharp` });
});
