/*
 * Follows one call from its detection to the finished note. The other side's speech comes from
 * `startCall` and the user's own from `sayUntil`, and the transcript must label them `Others` and
 * `You`. Meanwhile the user types into the note, adds a line in the recording bar and goes on
 * typing during the save, and all of it must end up in a single note.
 */
import { expect, it } from 'vitest';
import { companies } from '../tenant/seed';
import { newSoundCard, sayUntil, startCall } from './call';
import { openChat } from './clickRow';
import { newInstallation, sidePageOf, startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

const [acme] = companies as [(typeof companies)[0]];
const withNotepad = { ...acme, apps: { ...acme.apps, ai_notepad: true }, notebooks: [], notes: [], events: [] };

it('detects a call, transcribes it live, and creates one note when it ends', async () => {
  const tenant = await newTenant([withNotepad]);
  const card = await newSoundCard();
  // The call is already running when the client starts, so the client has to notice a call whose
  // beginning it didn't see.
  const { hangUp } = await startCall(
    card,
    'Good morning everybody. We have to decide about the budget for the new office.',
  );
  const client = await startClient(tenant, newInstallation(), card);
  const { page } = client;
  await signIn(page, tenant);
  await openChat(page, 'product-launch');
  // Leaves the cursor in a message box, so the new note has to take the focus away from it.
  await page.keyboard.type('half a mess');

  const toast = await sidePageOf(client, 'zozuriToast');
  await toast.getByText('Take notes on this meeting?').click();
  await page.getByRole('button', { name: 'Stop and write notes' }).waitFor();
  // The new note has the keyboard focus, so the text is typed into it.
  await page.keyboard.type('Ask Noah about the lease');
  await page.getByRole('button', { name: 'Transcript' }).click();
  const transcript = page.getByTestId('notepad-transcript');
  await expect.poll(() => transcript.innerText()).toMatch(/Others[\s\S]*decide about the budget/);
  await sayUntil(card, 'I think that we should wait until the end of the month.', () =>
    expect.poll(() => transcript.innerText(), { timeout: 8000 }).toMatch(/You[\s\S]*until the end of the month/),
  );

  // When the window is minimized, a small recording bar appears.
  await page.evaluate(() => window.KV_API?.ipc.send('window-minimize-button-click'));
  const bar = await sidePageOf(client, 'capture-bar');
  await expect.poll(() => bar.locator('#time').innerText()).toMatch(/^\d+:\d\d$/);
  // The meter shows its level through a CSS property. A value above 0 means that sound is reaching
  // the recorder while the window is minimized.
  const level = () => bar.locator('#system').evaluate((meter) => Number(meter.style.getPropertyValue('--level')));
  await expect.poll(level).toBeGreaterThan(0);
  // This line is added while the sentence about the lease is unfinished. Text typed later must
  // still continue that sentence, with this line after it.
  await bar.getByLabel('Add a line').fill('Call the owner');
  await bar.keyboard.press('Enter');
  await bar.locator('#time').click();

  await hangUp();
  await page.getByText('Call ended — stop and write notes?').waitFor();
  // The button can be on the page more than once while the question is shown, hence `last()`. The
  // typing that follows has 50 characters at 60 ms each, so it goes on for about 3 seconds of the
  // saving.
  await page.getByRole('button', { name: 'Stop and write notes' }).last().click();
  // The user continues to type while the note is being saved.
  await page.keyboard.type(' for the new office, and when we can have the keys', { delay: 60 });
  await page.getByRole('button', { name: 'Stop and write notes' }).first().waitFor({ state: 'detached' });
  await expect.poll(() => transcript.innerText()).toMatch(/decide about the budget[\s\S]*until the end of the month/);
  // The typed text must be in the same note as the transcript.
  await expect
    .poll(() => page.getByTestId('notepad-note').innerText())
    .toMatch(/lease for the new office, and when we can have the keys[\s\S]*Call the owner/);
  // The detected call, the recording bar and the end of the call must not have created notes of
  // their own.
  expect(await page.getByTestId('notepad-list').getByRole('listitem').count()).toBe(1);
});
