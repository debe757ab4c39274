/*
 * Follows a finished meeting from its preview into a chat: the note is posted to a colleague,
 * reopened through the link in that chat, and then questioned through Ask AI. One page carries all
 * the steps, and most of them wait for what the step before has made visible. Two of the seeded
 * transcript lines are also the texts that the test looks for, so the seed and the assertions must
 * change together.
 */
import { expect, it } from 'vitest';
import { companies } from '../tenant/seed';
import { openChat } from './clickRow';
import { startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

const [acme] = companies as [(typeof companies)[0]];

const withMeeting = {
  ...acme,
  apps: { ...acme.apps, ai_notepad: true },
  notes: [
    {
      title: 'Budget',
      ago: '1d',
      members: { lena: 'viewer' as const },
      talk: [
        ['robin', 'We have to decide about the budget for the new office.'],
        ['lena', 'I will call the landlord tomorrow.'],
        ['robin', 'We agreed to open the office in April.'],
      ] as [string, string][],
    },
  ],
};

it('the notes of a meeting can be sent to a chat and opened there, and Ask AI answers questions about the meeting', async () => {
  const tenant = await newTenant([withMeeting]);
  const { page } = await startClient(tenant);
  await signIn(page, tenant);
  await page.getByTestId('nav-notepad').click();
  await page.getByText('Budget').first().click();
  await page.getByText('Preview and post').click();
  await page.getByRole('button', { name: 'Send to Lena Fischer' }).click();
  await page.getByText('Sent to chat').waitFor();
  // The offer to post the note must go away once it is sent. The count is polled because the offer
  // may vanish slightly later than the confirmation appears.
  await expect.poll(() => page.getByTestId('notepad-chat-offer').count()).toBe(0);

  await page.getByTestId('nav-chats').click();
  await openChat(page, 'Lena Fischer');
  await page.locator('article', { hasText: 'Budget' }).locator('a').first().click();
  const note = page.getByTestId('notepad-note');
  await note.getByText('We agreed to open the office in April.').first().waitFor();

  await page.getByRole('button', { name: 'More' }).last().click();
  await page.getByRole('menuitem', { name: 'Ask AI about this note' }).click();
  const panel = page.getByTestId('notepad-ask-ai');
  await panel.getByRole('textbox').fill('Who will call the landlord?');
  await page.keyboard.press('Enter');
  await panel.getByRole('button', { name: 'Show in the transcript: I will call the landlord tomorrow.' }).click();
  await note.getByPlaceholder('Search the transcript').waitFor();
  // An aside or section matches if it contains the search field, however deeply, so the last match
  // is the innermost one. Without this narrowing, the same sentence in the Ask AI panel could
  // satisfy the wait below.
  const said = note
    .locator('aside, section')
    .filter({ has: page.getByPlaceholder('Search the transcript') })
    .last();
  await said.getByText('I will call the landlord tomorrow.').waitFor();
});
