/*
 * Follows one user through Ask AI in a single long session: asking, stopping an answer, losing the
 * connection, confirming a message and reloading the page. The test tenant has a single channel,
 * so the expected answers can be matched with its three messages. The steps build on each other,
 * because the first chat is opened again near the end to check that nothing was lost or mixed up.
 * The last part leaves Ask AI and tries the writing commands in the channel's message field.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { CompanySeed } from '../tenant/CompanySeed';
import { companies } from '../tenant/seed';
import { clickRow } from './clickRow';
import { startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

const [acme] = companies as [CompanySeed];
/**
 * Keeps the first company but replaces its rooms. The repeated phrases make two messages nearly
 * 200 characters long, and the words that the test looks for later, such as “says the guard”, are
 * at their very end.
 */
const withAskAi: CompanySeed = {
  ...acme,
  apps: { ...acme.apps, ask_ai: true },
  rooms: [
    {
      kind: 'channel',
      name: 'launch',
      members: ['robin', 'lena'],
      messages: [
        { from: 'lena', ago: '2d', text: 'The zeppelin lands on Tuesday.' },
        { from: 'robin', ago: '1d', text: `The tents are ${'still on their way, '.repeat(8)}says the carrier.` },
        { from: 'lena', ago: '1d', text: `No, the tents are ${'stored in hall four, '.repeat(8)}says the guard.` },
      ],
    },
  ],
};

const turnsOf = (page: Page) => page.getByTestId('ask-ai-turns');

/**
 * Returns as soon as the question is sent. Callers wait for the part of the answer that they need.
 */
async function ask(page: Page, question: string): Promise<void> {
  await page.getByLabel('Ask AI message').fill(question);
  await page.keyboard.press('Enter');
}

it('Ask AI keeps its answers when the user clicks “Stop”, loses the connection or reloads the page', async () => {
  const tenant = await newTenant([withAskAi]);
  const client = await startClient(tenant);
  // Replaced after the reload below, when the page is looked up again.
  let { page } = client;
  await signIn(page, tenant);
  await page.getByTestId('nav-ask-ai').click();
  await ask(page, 'When does the zeppelin land?');
  await turnsOf(page).getByText('lands on Tuesday').first().waitFor();
  await turnsOf(page).getByRole('button', { name: 'The zeppelin lands on Tuesday.' }).waitFor();

  await ask(page, 'A full report, please');
  await turnsOf(page).getByText('one by one').waitFor();
  // The list scrolls with the answer, even while the user types the next question.
  await turnsOf(page).getByText('3. launch').waitFor();
  // Typed without clicking first, because the message field still has the focus from the last
  // question.
  await page.keyboard.type('And');
  await turnsOf(page).getByText('5. launch').waitFor();
  // This button must be absent, as the list should have followed the answer to its end.
  expect(await page.getByRole('button', { name: 'Jump to latest' }).count()).toBe(0);
  await page.getByRole('button', { name: 'Stop', exact: true }).click();
  await page.getByRole('button', { name: 'Send', exact: true }).waitFor();
  expect(await turnsOf(page).innerText()).toContain('one by one');

  // The connection is lost during an answer, but the server still finishes the answer. "Retry" must load this answer
  // instead of asking the question again.
  await page.getByRole('button', { name: 'New chat' }).click();
  // Waits for the empty chat, so that the next question doesn't end up in the previous one.
  await page.getByText('Ask AI anything').waitFor();
  await ask(page, 'Where are the tents?');
  // Any of these texts shows that the answer has begun, which is the moment to cut the connection.
  await turnsOf(page)
    .getByText(/Searching your chats|Reading messages|This is what/)
    .first()
    .waitFor();
  await tenant.control.goDown({ kind: 'refused' });
  await page.getByText('Connection to Ask AI was lost.').waitFor();
  await tenant.control.comeBack();
  const questions = () => tenant.control.received({ path: '/api/v1/ask_ai/messages' }).length;
  // Counted just before “Retry”. An equal count afterwards proves that the question wasn't sent
  // again.
  const asked = questions();
  await page.getByRole('button', { name: 'Retry' }).click();
  await turnsOf(page).getByText('says the guard').first().waitFor();
  await turnsOf(page).getByText('says the carrier').first().waitFor();
  expect(questions()).toBe(asked);

  await ask(page, 'Send “We fly at nine” to launch');
  await turnsOf(page).getByText('Send “We fly at nine” to launch?').waitFor();
  // The reload comes before the user confirms, so the open request to send must survive it.
  await page.evaluate(() => location.reload());
  page = await client.findPage();
  const unread = () => tenant.control.unreadCount({ of: 'Lena Fischer', in: 'launch' });
  const before = unread();
  await page.getByTestId('nav-ask-ai').click();
  // A double click must still send the message only once, so Lena's unread count rises by exactly
  // one.
  await turnsOf(page).getByRole('button', { name: 'Send', exact: true }).dblclick();
  await turnsOf(page).getByText('I have sent it to launch.').waitFor();
  expect(unread()).toBe(before + 1);

  // The first chat is listed under its first question.
  await page.getByRole('button', { name: 'When does the zeppelin land?', exact: true }).click();
  await turnsOf(page).getByText('lands on Tuesday').first().waitFor();
  // The stopped answer is still there after the reload, and the questions from the second chat
  // haven't slipped in.
  expect(await turnsOf(page).innerText()).toContain('one by one');
  expect(await turnsOf(page).innerText()).not.toMatch(/Where are the tents|We fly at nine/);

  // The user can undo an improved text with the keyboard, and continue writing.
  await page.getByTestId('nav-chats').click();
  await clickRow(page.locator('[data-chat-id]', { hasText: 'launch' }));
  await page.keyboard.type('we has no tents');
  // Opens the menu, chooses the command and accepts the suggestion.
  for (const testId of ['composer-assist', 'assist-clarify', 'assist-apply']) await page.getByTestId(testId).click();
  const message = page.getByLabel('Message launch');
  // Only the capital letter shows that the improved text has replaced the typed one.
  await expect.poll(() => message.innerText()).toMatch(/^We has/);
  await page.keyboard.press('Control+z');
  await page.keyboard.type(' left');
  // A single undo must restore the typed text and leave the cursor at its end.
  expect(await message.innerText()).toBe('we has no tents left');

  // The text is too long for Ask AI to improve, but the menu with the writing commands must still open and close.
  await page.keyboard.insertText('long '.repeat(5000));
  await page.getByTestId('composer-assist').click();
  // Escape is sent to the focused element, so the menu must have the focus first.
  await page.locator('[role=menu]:focus').waitFor();
  await page.keyboard.press('Escape');
  await expect.poll(() => page.getByRole('menu').count()).toBe(0);
});
