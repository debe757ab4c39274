import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { clickRow } from './clickRow';
import { newInstallation, startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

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
      const isThere = content.includes(word) || content.includes(Buffer.from(word, 'utf16le'));
      if (isThere) found.push(`${what} in ${path.slice(folder.length)}`);
    }
  }
  return found;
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

  await page.getByTestId('nav-account').click();
  await page.getByRole('button', { name: 'Sign out' }).click();
  await page.getByText('Not your company?').waitFor();

  await expect.poll(() => whereIs({ message: 'zebrafish' }, installation.folder)).toEqual([]);
  await quit();
  expect(whereIs({ message: 'zebrafish' }, installation.folder)).toEqual([]);

  // Settings that don't belong to a user, such as the appearance, are kept after the sign-out.
  const next = await startClient(tenant, installation);
  await next.page.getByText('Not your company?').waitFor();
  expect(await next.page.evaluate(() => localStorage.getItem('appearance'))).toBe('dark');
});
