import { expect, it } from 'vitest';
import { companies } from '../tenant/seed';
import { newSoundCard, sayUntil } from './call';
import { newInstallation, sidePageOf, startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

const [acme] = companies as [(typeof companies)[0]];

/** A meeting that begins with a full minute: the next, or this one if it has hardly begun. */
const soon = () => new Date(Date.now() + 30_000).toISOString().slice(11, 16);

it('a planned meeting is announced when it begins, once, and gives its notes their title', async () => {
  const planned = { title: 'Budget round', from: 'lena', with: ['robin'], at: soon(), zone: 'UTC', minutes: 30 };
  const apps = { ...acme.apps, ai_notepad: true };
  const tenant = await newTenant([{ ...acme, apps, notebooks: [], notes: [], calendar: [planned] }]);
  const card = await newSoundCard();
  const client = await startClient(tenant, newInstallation(), card);
  const { page } = client;
  await signIn(page, tenant);

  const toast = await sidePageOf(client, 'zozuriToast');
  await toast.getByText('Budget round').click();
  const note = page.getByTestId('notepad-recording');
  await note.getByRole('heading', { name: 'Budget round' }).waitFor();
  await page.getByRole('button', { name: 'Transcript' }).click();
  await sayUntil(card, 'We have to decide about the budget.', () =>
    expect.poll(() => page.getByTestId('notepad-transcript').innerText(), { timeout: 8000 }).toMatch(/budget/i),
  );
  expect(
    page
      .context()
      .pages()
      .filter((each) => each.url().includes('zozuriToast')),
  ).toEqual([]);
  await note.getByRole('button', { name: 'Stop and write notes' }).click();
  await note.waitFor({ state: 'detached' });
  await expect
    .poll(() => page.locator('[data-note-row]').allInnerTexts())
    .toEqual([expect.stringContaining('Budget round')]);
});
