/*
 * Checks the Today page with approval requests and notes that the mock server creates. The first
 * test decides requests on the page and from outside, and compares the titles and the focus. The
 * other two measure positions, because they are about cards that overlap and rows that move under
 * the pointer.
 */
import { expect, it } from 'vitest';
import { companies } from '../tenant/seed';
import { clickRow } from './clickRow';
import { startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

const [acme] = companies as [(typeof companies)[0]];
const company = { ...acme, apps: { ...acme.apps, home: true } };

it('an approval request disappears from the Today page when it is decided there or in a chat', async () => {
  const tenant = await newTenant([company]);
  const { page } = await startClient(tenant);
  await signIn(page, tenant);
  // Opens the chat first. Otherwise, the client might not be informed when a request is decided in this chat.
  await clickRow(page.locator('[data-chat-id]', { hasText: 'Lena Fischer' }));
  const ask = (subject: string) => tenant.control.askApproval({ from: 'Lena Fischer', of: 'Robin Hale', subject }).card;
  // Keeps the card's number for each subject, so that a request can later be decided by the title
  // its row shows.
  const cards = new Map(['A kettle', 'A tent', 'A lamp'].map((subject) => [subject, ask(subject)]));
  await page.getByTestId('nav-home').click();
  const rows = page.getByTestId('today').locator('[data-roving-row^="request:"]');
  const titles = () => rows.evaluateAll((shown) => shown.map((row) => row.getAttribute('aria-label') ?? ''));
  await expect.poll(async () => (await titles()).length).toBe(3);
  // Takes the order from the page, so the test doesn't depend on how the three requests are
  // sorted.
  const [first = '', second = '', third = ''] = await titles();

  // The server approves the first request, but its response gets lost. If the user then presses the key again, this
  // must not approve the second request.
  const lost = { status: 502, isCarriedOut: true };
  tenant.control.answerNext({ path: '/api/v1/home/waiting_on_you/decide', method: 'POST', ...lost });
  await page.getByRole('group', { name: first }).focus();
  await page.keyboard.press('a');
  // The second press comes without waiting for the first decision. It must neither approve the
  // next request nor be counted for it.
  await page.keyboard.press('a');
  await expect.poll(titles).toEqual([second, third]);
  // The focus must move on to the next row when the decided one disappears, so that the keyboard
  // can still be used.
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute('aria-label'));
  await expect.poll(focused).toBe(second);

  // This decision doesn't come from the Today page, so the row can only disappear if the client is
  // told about it.
  tenant.control.decideCard({ card: cards.get(third) as number, by: 'Lena Fischer', verdict: 'approve' });
  await expect.poll(titles).toEqual([second]);
  ask('A rope');
  // A new request is shown above the older one.
  await expect.poll(titles).toEqual(['A rope', second]);
  // The lost answer must not leave an error on the page, because the approval was carried out.
  expect(await page.getByTestId('today').getByRole('alert').count()).toBe(0);
});

it('on Today, a note with a long title does not push its card over the schedule', async () => {
  // The phrase has 32 characters, so the title has 128.
  const notes = [{ title: 'Prices in the spring catalogue, '.repeat(4), ago: '1m' }];
  const apps = { ...company.apps, ai_notepad: true };
  const tenant = await newTenant([{ ...company, apps, notebooks: [], notes }]);
  const { page } = await startClient(tenant);
  await signIn(page, tenant);
  await page.getByTestId('nav-home').click();
  // Returns the horizontal position of one side of a card. The cards don't overlap if the right
  // side of the notes is further left than the left side of the schedule.
  const edge = (card: string, side: 'left' | 'right') =>
    page.getByRole('region', { name: card }).evaluate((shown, name) => shown.getBoundingClientRect()[name], side);
  expect(await edge('Your notes', 'right')).toBeLessThan(await edge('Schedule', 'left'));
});

it('no other request moves under the pointer when an approval fails, or when it shortens the Today page', async () => {
  const tenant = await newTenant([company]);
  const { page } = await startClient(tenant);
  await signIn(page, tenant);
  const subjects = Array.from({ length: 8 }, (_, place) => `Order ${place}`);
  for (const subject of subjects) tenant.control.askApproval({ from: 'Lena Fischer', of: 'Robin Hale', subject });
  await page.setViewportSize({ width: 1000, height: 550 });
  await page.getByTestId('nav-home').click();
  const rows = page.getByRole('group', { name: /^Order/ });
  await expect.poll(() => rows.count()).toBe(8);
  const topOf = (place: number) => rows.nth(place).evaluate((row) => row.getBoundingClientRect().top);
  // Gives up after one second and swallows the error, so that a poll can simply try again.
  const approve = (place: number) =>
    rows
      .nth(place)
      .getByRole('button', { name: 'Approve' })
      .click({ timeout: 1000 })
      .catch(() => null);

  // The poll below may click several times, so the error must be given for more than one request.
  tenant.control.answerNext({ path: '/api/v1/home/waiting_on_you/decide', status: 500, times: 99 });
  const first = await topOf(0);
  const alert = page.getByTestId('today').getByRole('alert');
  // Today ignores clicks while parts of it are still loading, so the first one may have no effect.
  await expect.poll(async () => (await alert.count()) || (await approve(0))).toBe(1);
  tenant.control.forgetAnswers();
  // The alert is visible now, but it must not have pushed the first request down.
  expect(await topOf(0)).toBe(first);

  // Scrolls down, where a page that gets shorter could shift the rows that remain.
  await page.getByRole('button', { name: 'Keyboard shortcuts' }).scrollIntoViewIfNeeded();
  const lastButOne = await topOf(6);
  // The last of eight rows has index 7. Once it is gone, another try finds no row at this index
  // and gives up, so no second request is approved by accident.
  await expect.poll(() => approve(7).then(() => rows.count())).toBe(7);
  expect(await topOf(6)).toBe(lastButOne);
});
