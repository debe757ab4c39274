/*
 * Seeds a calendar entry that begins about now, waits for its toast window, and starts the
 * recording by clicking the title there. Speech is then played through a sound card of the test's
 * own until the transcript shows it. The title has to survive from the calendar through the
 * recording to the row in the list of notes.
 */
import { expect, it } from 'vitest';
import { companies } from '../tenant/seed';
import { newSoundCard, sayUntil } from './call';
import { newInstallation, sidePageOf, startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

const [acme] = companies as [(typeof companies)[0]];

/** Returns the nearest full minute, and a time zone in which it is noon, so that the meeting can't cross midnight. */
function soon() {
  // Adding half a minute and then cutting off the seconds rounds to the nearest minute. At
  // 15:41:40 UTC this gives 15:42, so behind is 3 and the result is 12:42 in Etc/GMT+3. In these
  // zone names, plus means behind UTC; at 09:05 UTC the zone is Etc/GMT-3.
  const start = new Date(Date.now() + 30_000);
  const behind = start.getUTCHours() - 12;
  return { at: `12:${start.toISOString().slice(14, 16)}`, zone: `Etc/GMT${behind < 0 ? '' : '+'}${behind}` };
}

it('announces a planned meeting once when it begins, and uses its title for the note', async () => {
  const planned = { title: 'Budget round', from: 'lena', with: ['robin'], ...soon(), minutes: 30 };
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
  // By now the recording has run for a while, so a toast window that is still open, or a second
  // one, would show up here.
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
