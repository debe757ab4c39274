/*
 * Checks that what a user wrote leaves the disk at sign-out, by searching the bytes of the files
 * in the installation's folder. The tests poll the search, because files may change some time
 * after the action on the page. They first wait until the word is on the disk, since otherwise
 * finding nothing later would prove nothing.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { clickRow } from './clickRow';
import { newInstallation, startClient } from './client';
import { enterPassword, signIn } from './signIn';
import { newTenant } from './tenant';

/**
 * Yields paths one by one while it walks down the folders. Symbolic links are neither followed nor
 * yielded, because their entries count as neither folder nor file.
 */
function* filesBelow(folder: string): Generator<string> {
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    const path = join(folder, entry.name);
    if (entry.isDirectory()) yield* filesBelow(path);
    else if (entry.isFile()) yield path;
  }
}

/**
 * Returns which of the words occur in the files of a folder and its subfolders. Searches for them in UTF-8 and UTF-16.
 */
function whereIs(words: Record<string, string>, folder: string): string[] {
  const found: string[] = [];
  for (const path of filesBelow(folder)) {
    const content = readFileSync(path);
    for (const [what, word] of Object.entries(words)) {
      // A string is searched for as UTF-8. In UTF-16 each of these letters takes two bytes, so
      // "zebrafish" has 18 bytes instead of 9 and needs a search of its own.
      const isThere = content.includes(word) || content.includes(Buffer.from(word, 'utf16le'));
      // The folder is cut off the path: for the folder /tmp/a, a match in /tmp/a/b/c is listed as
      // "message in /b/c".
      if (isThere) found.push(`${what} in ${path.slice(folder.length)}`);
    }
  }
  return found;
}

async function signOut(page: Page): Promise<void> {
  await page.getByTestId('nav-account').click();
  await page.getByRole('button', { name: 'Sign out' }).click();
  await page.getByText('Not your company?').waitFor();
}

it('removes cached messages from the disk after a sign-out', async () => {
  const tenant = await newTenant();
  const installation = newInstallation();
  const { page, quit } = await startClient(tenant, installation);
  await signIn(page, tenant);
  await page.evaluate(() => localStorage.setItem('appearance', 'dark'));
  await clickRow(page.locator('[data-chat-id]').first());
  await page.locator('#editableDiv').click();
  await page.keyboard.type('zebrafish quokka');
  await page.keyboard.press('Enter');
  await page.locator('article', { hasText: 'zebrafish quokka' }).waitFor();
  await expect.poll(() => whereIs({ message: 'zebrafish' }, installation.folder)).not.toEqual([]);

  await signOut(page);

  await expect.poll(() => whereIs({ message: 'zebrafish' }, installation.folder)).toEqual([]);
  await quit();
  // Searches again after the client has quit, in case it wrote something while closing.
  expect(whereIs({ message: 'zebrafish' }, installation.folder)).toEqual([]);

  // Settings that don't belong to a user, such as the appearance, are kept after the sign-out.
  const next = await startClient(tenant, installation);
  await next.page.getByText('Not your company?').waitFor();
  expect(await next.page.evaluate(() => localStorage.getItem('appearance'))).toBe('dark');
});

it('removes a draft from the disk when the user deletes it after one sign-out and then signs out again', async () => {
  const tenant = await newTenant();
  const installation = newInstallation();
  const { page } = await startClient(tenant, installation);
  // Only matches in IndexedDB count here, so the word may occur in other files without affecting
  // the test.
  const places = () => whereIs({ draft: 'wombat' }, installation.folder).filter((place) => place.includes('IndexedDB'));
  const openChat = async () => {
    await clickRow(page.locator('[data-chat-id]').first());
    await page.locator('#editableDiv').click();
  };
  await signIn(page, tenant);
  await openChat();
  await page.keyboard.type('wombat');
  await expect.poll(places).not.toEqual([]);
  await signOut(page);

  // The first sign-out keeps the draft, which is why the editor shows it again after this sign-in.
  await enterPassword(page, tenant.accounts[0]);
  await openChat();
  await page.locator('#editableDiv', { hasText: 'wombat' }).waitFor();
  await page.keyboard.press('Control+A');
  await page.keyboard.press('Delete');
  // The locator includes the text, so it counts as detached as soon as the editor no longer
  // contains the word.
  await page.locator('#editableDiv', { hasText: 'wombat' }).waitFor({ state: 'detached' });
  await signOut(page);
  await expect.poll(places).toEqual([]);
});
