/*
 * Checks that a meeting recording survives two abrupt ends: a killed client and a sign-out.
 * `record` leaves the recording running once the speech and the typed text are visible, the test
 * then interrupts it, and `findMeeting` looks for the result after the next start or sign-in. Both
 * clients use the same tenant and the same installation, so whatever the first one left behind is
 * available to the second.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { companies } from '../tenant/seed';
import { newSoundCard, sayUntil } from './call';
import { newInstallation, startClient } from './client';
import { enterPassword, signIn } from './signIn';
import { newTenant } from './tenant';

const [acme] = companies as [(typeof companies)[0]];
/**
 * Starts without any notes, so the number of rows equals the number of recorded meetings.
 */
const withNotepad = { ...acme, apps: { ...acme.apps, ai_notepad: true }, notebooks: [], notes: [], events: [] };

/** Records a meeting until both the speech and the typed text are in its note. */
async function record(page: Page, card: Record<string, string>, typed: string): Promise<void> {
  await page.getByTestId('nav-notepad').click();
  await page.getByRole('button', { name: 'Capture & import' }).click();
  await page.getByRole('menuitem', { name: 'Record meeting' }).click();
  await page.getByTestId('notepad-recording').getByRole('textbox', { name: 'Note' }).click();
  await page.keyboard.type(typed);
  await page.getByRole('button', { name: 'Transcript' }).click();
  // Speaks again if the words don't show up within 8 seconds. The pattern uses `[\s\S]` because
  // the speaker's label and the words may be on different lines, which `.` wouldn't cross.
  await sayUntil(card, 'We have to decide about the budget.', () =>
    expect
      .poll(() => page.getByTestId('notepad-transcript').innerText(), { timeout: 8000 })
      .toMatch(/You[\s\S]*budget/i),
  );
}

/**
 * Opens the newest meeting, and expects its note to contain the speech and the text `typed`. `count` is the expected
 * number of meetings.
 */
async function findMeeting(page: Page, typed: string, count: number): Promise<void> {
  await page.getByTestId('nav-notepad').click();
  const rows = page.locator('[data-note-row]');
  // Waits for the exact number first, because until then the first row could be an older meeting.
  await expect.poll(() => rows.count()).toBe(count);
  await expect.poll(() => rows.first().innerText()).toMatch(/budget/i);
  await rows.first().click();
  await expect.poll(() => page.getByTestId('notepad-note').innerText()).toContain(typed);
}

it('a recorded meeting is saved even if the client is killed or the user signs out during the recording', async () => {
  const [tenant, card, computer] = [await newTenant([withNotepad]), await newSoundCard(), newInstallation()];
  const first = await startClient(tenant, computer, card);
  await signIn(first.page, tenant);
  await record(first.page, card, 'Typed before the end');
  // Registered before the kill, so that the exit can't be missed. The next client must not start
  // while this one is still using the installation.
  const ended = new Promise((resolve) => first.program.once('exit', resolve));
  first.program.kill('SIGKILL');
  await ended;

  const { page } = await startClient(tenant, computer, card);
  await findMeeting(page, 'Typed before the end', 1);
  await record(page, card, 'Typed before the sign-out');
  await page.getByTestId('nav-account').click();
  // Signs out without stopping the recording. The count of 2 afterwards means that the meeting was
  // neither lost nor saved twice.
  await page.getByRole('button', { name: 'Sign out' }).click();
  await enterPassword(page, tenant.accounts[0]);
  await findMeeting(page, 'Typed before the sign-out', 2);
});
