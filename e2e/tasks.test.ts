/*
 * Follows tasks between a chat and the Today page. One task is made from a message while the
 * server's answer gets lost, and two more are sent by Lena. One of these is completed in the chat
 * and the other on Today, and each time the other place must show it.
 */
import type { Locator } from 'playwright-core';
import { expect, it } from 'vitest';
import { companies } from '../tenant/seed';
import { clickRow } from './clickRow';
import { startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

const [acme] = companies as [(typeof companies)[0]];
/**
 * Copies the seed instead of changing it, because the imported object is shared within this
 * module.
 */
const company = { ...acme, apps: { ...acme.apps, home: true, ai_notepad: true } };
const lenaToRobin = { from: 'Lena Fischer', to: 'Robin Hale' };

it('a double click creates only one task from a message, and a task that is completed in a chat or on the Today page is completed in both', async () => {
  const tenant = await newTenant([company]);
  const { page } = await startClient(tenant);
  await signIn(page, tenant);
  tenant.control.sendMessage({ ...lenaToRobin, text: '- Please order **more** rope' });
  for (const title of ['Order the heaters', 'Call the printer']) tenant.control.sendTask({ ...lenaToRobin, title });

  await clickRow(page.locator('[data-chat-id]', { hasText: 'Lena Fischer' }));
  await page.locator('[data-row-context-target]', { hasText: 'Please order more rope' }).hover();
  await page.locator('[data-row-menu-toggle]').click();
  await page.getByRole('menuitem', { name: 'Create a task' }).click();
  const [date, time] = ['date', 'time'].map((part) => page.locator(`#create-task-due-${part}`)) as [Locator, Locator];
  await date.fill('2026-12-30');
  await time.fill('14:00');
  await date.focus();
  // The digits are typed as month, day and year, so 01152027 becomes 2027-01-15. The time must
  // still be 14:00, which shows that no digit ended up in the next field.
  await page.keyboard.type('01152027');
  expect([await date.inputValue(), await time.inputValue()]).toEqual(['2027-01-15', '14:00']);
  // The server creates the task but answers with 502. Together with the double click, this gives
  // the client two occasions to create it twice.
  const lost = { status: 502, isCarriedOut: true };
  tenant.control.answerNext({ path: '/api/v1/tasks', method: 'POST', ...lost });
  await page.getByRole('button', { name: 'Create task' }).dblclick();
  await page.getByTestId('task-created-toast').waitFor();
  // The title is the text of the message without its list dash and asterisks.
  expect(tenant.control.tasksMade().map(({ title }) => title)).toEqual(['Please order more rope']);

  const card = (title: string) => page.getByTestId('notepad-task-card').filter({ hasText: title });
  const listed = page.getByTestId('today').getByRole('checkbox');
  await page.getByTestId('nav-home').click();
  // Today lists only Lena's two tasks and not the one made from the message.
  await expect.poll(() => listed.count()).toBe(2);
  await page.getByTestId('nav-chats').click();
  await card('Order the heaters').getByRole('button', { name: 'Mark done' }).click();
  await card('Order the heaters').getByText('Done', { exact: true }).waitFor();

  await page.getByTestId('nav-home').click();
  await expect.poll(() => listed.count()).toBe(1);
  // Only one checkbox is left here, so the locator is unambiguous.
  await clickRow(listed);
  await expect.poll(() => listed.count()).toBe(0);
  await page.getByTestId('nav-chats').click();
  await card('Call the printer').getByText('Done', { exact: true }).waitFor();
});
