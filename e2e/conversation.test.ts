import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { CompanySeed } from '../tenant/CompanySeed';
import { companies } from '../tenant/seed';
import { clickRow } from './clickRow';
import { newInstallation, startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

const MESSAGES = 160;
const UNREAD = 30;
const PINNED = 5;

/** A company with two rooms that have more messages than the server returns at once. */
function talkativeCompany(): CompanySeed {
  const [company] = companies as [CompanySeed];
  const members = Object.keys(company.people).slice(0, 3);
  const messages = Array.from({ length: MESSAGES }, (_, index) => ({
    from: members[1 + (index % 2)] ?? '',
    ago: `${MESSAGES - index}m`,
    pinned: index + 1 === PINNED,
    text: `Message ${index + 1}. ${'It goes on for a while. '.repeat(index % 7)}`,
  }));
  const channel = { kind: 'channel' as const, members, messages };
  return {
    ...company,
    rooms: [
      { ...channel, name: 'log', unread: UNREAD },
      { ...channel, name: 'other' },
      { ...channel, name: 'reports', messages: messages.map((message) => ({ ...message, from: members[1] ?? '' })) },
    ],
  };
}

/**
 * Returns the text of the first message that is completely visible, and its distance from the top of the list. The
 * author's photo and status are left out, because they may still be loading.
 */
const topMessage = (page: Page) =>
  page.evaluate(() => {
    const top = document.getElementById('scrollbarchatitem')?.getBoundingClientRect().top ?? 0;
    const rows = [...document.querySelectorAll('#scrollbarchatitem article')];
    const row = rows.find((each) => each.getBoundingClientRect().top >= top);
    const [text] = /(Message|Later|News) \d+\./.exec(row?.textContent ?? '') ?? [];
    return { text, below: Math.round((row?.getBoundingClientRect().top ?? 0) - top) };
  });

/** Reads a value repeatedly until it no longer changes. */
async function settled<Value>(page: Page, read: () => Promise<Value>): Promise<Value> {
  for (let last = await read(); ; ) {
    await page.waitForTimeout(300);
    const next = await read();
    if (JSON.stringify(next) === JSON.stringify(last)) return next;
    last = next;
  }
}

const restingMessage = (page: Page) => settled(page, () => topMessage(page));

/**
 * Returns the id of the first loaded message. The row's text can't be compared, because the author's status appears in
 * it later.
 */
const firstLoaded = (page: Page) => page.locator('#scrollbarchatitem article').first().getAttribute('id');

it('keeps the visible messages in place while older or newer ones are added', async () => {
  const tenant = await newTenant([talkativeCompany()]);
  const { page } = await startClient(tenant);
  await signIn(page, tenant);
  const openChat = (name: string) => clickRow(page.locator('[data-chat-id]', { hasText: name }));

  await openChat('log');
  await page.getByTestId('new-messages-line').waitFor();
  const landed = await restingMessage(page);
  expect(landed.text).toContain(`Message ${MESSAGES - UNREAD + 1}.`);

  const list = await page.locator('#scrollbarchatitem').boundingBox();
  await page.mouse.move((list?.x ?? 0) + 200, (list?.y ?? 0) + 200);
  const earlier = await settled(page, () => firstLoaded(page));
  // On a busy machine, the client may still be refreshing the newest messages, so two responses are held back.
  tenant.control.answerNext({ path: '/api/v1/chat/rooms/*/messages', isHeld: true, times: 2 });
  await page.mouse.wheel(0, -1100);
  await expect.poll(() => topMessage(page)).not.toEqual(landed);
  const reading = await restingMessage(page);
  expect(await firstLoaded(page)).toBe(earlier);
  // Lets the server send the older messages, which are added above the visible messages.
  tenant.control.forgetAnswers();
  tenant.control.releaseAnswers();
  await expect.poll(() => firstLoaded(page)).not.toBe(earlier);
  expect(await topMessage(page)).toEqual(reading);

  await openChat('other');
  await expect.poll(() => topMessage(page)).not.toEqual(reading);
  await openChat('log');
  await expect.poll(() => topMessage(page)).toEqual(reading);
  for (const app of ['nav-recorder', 'nav-chats']) await page.getByTestId(app).click();
  await expect.poll(() => topMessage(page)).toEqual(reading);

  tenant.control.sendMessage({ from: 'Lena Fischer', to: 'log', text: 'This is new.' });
  await page.getByText('New Message', { exact: true }).waitFor();
  expect(await topMessage(page)).toEqual(reading);
  // The user then still hasn't seen the new message.
  for (const app of ['nav-recorder', 'nav-chats']) await page.getByTestId(app).click();
  await expect.poll(() => topMessage(page)).toEqual(reading);
  expect(await page.locator('[data-chat-id]', { hasText: 'This is new.' }).textContent()).toMatch(/1$/);

  await page.getByRole('button', { name: 'Jump to latest message' }).click();
  await expect.poll(() => page.getByText('This is new.').last().isVisible()).toBe(true);
  tenant.control.sendMessage({ from: 'Lena Fischer', to: 'log', text: 'This is followed.' });
  await page.locator('article', { hasText: 'This is followed.' }).waitFor();
  const end = () =>
    page.locator('#scrollbarchatitem').evaluate((box) => box.scrollHeight - box.clientHeight - box.scrollTop);
  await expect.poll(end).toBeLessThan(2);

  // While the user is selecting text, the list doesn't follow new messages.
  await page.getByText('This is followed.').last().hover();
  await page.mouse.down();
  tenant.control.sendMessage({ from: 'Lena Fischer', to: 'log', text: 'This must wait.' });
  await page.locator('article', { hasText: 'This must wait.' }).waitFor();
  expect(await end()).toBeGreaterThan(2);
  await page.mouse.up();
  await expect.poll(end).toBeLessThan(2);

  // Messages that arrive while the user reads older ones aren't rendered, so their heights are only estimated.
  await page.mouse.wheel(0, -1100);
  await expect.poll(end).toBeGreaterThan(1000);
  for (let number = 1; number <= 30; number += 1) {
    tenant.control.sendMessage({ from: 'Lena Fischer', to: 'log', text: `${'A line.\n'.repeat(6)}${number}` });
  }
  await page.getByRole('button', { name: 'New Message', exact: true }).click();
  await expect.poll(end).toBeLessThan(2);
});

it('keeps the visible messages in place when older ones by the same author are added above', async () => {
  const tenant = await newTenant([talkativeCompany()]);
  const { page } = await startClient(tenant);
  await signIn(page, tenant);
  await clickRow(page.locator('[data-chat-id]', { hasText: 'reports' }));
  await page.locator('article', { hasText: `Message ${MESSAGES}.` }).hover();
  const earlier = await settled(page, () => firstLoaded(page));
  tenant.control.answerNext({ path: '/api/v1/chat/rooms/*/messages', isHeld: true, times: 2 });
  const scrollTop = await page.locator('#scrollbarchatitem').evaluate((box) => box.scrollTop);
  await page.mouse.wheel(0, 40 - scrollTop);
  const reading = await restingMessage(page);
  expect(await firstLoaded(page)).toBe(earlier);
  tenant.control.forgetAnswers();
  tenant.control.releaseAnswers();
  await expect.poll(() => firstLoaded(page)).not.toBe(earlier);
  expect(await restingMessage(page)).toEqual(reading);
});

it('after opening an old pinned message, the user can scroll down through all later messages', async () => {
  const tenant = await newTenant([talkativeCompany()]);
  const { page } = await startClient(tenant);
  await signIn(page, tenant);
  await clickRow(page.locator('[data-chat-id]', { hasText: 'other' }));
  await page.getByTestId('pinned-bar').click();
  await page.locator('#thread-panel-slot').getByText(`Message ${PINNED}.`).click();
  const pinned = page.locator('#scrollbarchatitem article', { hasText: `Message ${PINNED}.` });
  await expect.poll(() => pinned.isVisible()).toBe(true);
  await page.getByTestId('pinned-bar').click();

  const list = await page.locator('#scrollbarchatitem').boundingBox();
  await page.mouse.move((list?.x ?? 0) + 200, (list?.y ?? 0) + 200);
  const numbers = new Set<number>();
  const readOn = async () => {
    const texts = await page.locator('#scrollbarchatitem article').allTextContents();
    for (const text of texts) numbers.add(Number(/Message (\d+)\./.exec(text)?.[1]));
    await page.mouse.wheel(0, 500);
    return texts.at(-1);
  };
  await expect.poll(readOn).toContain(`Message ${MESSAGES}.`);
  const all = Array.from({ length: MESSAGES - PINNED + 1 }, (_, index) => PINNED + index);
  expect(all.filter((number) => !numbers.has(number))).toEqual([]);
});

it('after a restart, a chat opens at its end, or at the first new message if there are many new ones', async () => {
  const tenant = await newTenant([talkativeCompany()]);
  const installation = newInstallation();
  const first = await startClient(tenant, installation);
  await signIn(first.page, tenant);
  const openChat = (page: Page, name: string) => clickRow(page.locator('[data-chat-id]', { hasText: name }));
  await openChat(first.page, 'other');
  await first.page.locator('article', { hasText: `Message ${MESSAGES}.` }).waitFor();
  await first.quit();

  // Sends more messages than the server returns at once. The messages from Robin don't count as new, because he is the
  // user of this client.
  for (let index = 0; index < 60; index += 1) {
    tenant.control.sendMessage({ from: 'Robin Hale', to: 'other', text: `Later ${index}.` });
    tenant.control.sendMessage({ from: 'Lena Fischer', to: 'log', text: `News ${index}.` });
  }
  const { page } = await startClient(tenant, installation);
  await page.getByTestId('nav-account').waitFor();
  await openChat(page, 'other');
  await page.locator('article', { hasText: 'Later 59' }).waitFor();
  expect((await restingMessage(page)).text).toContain('Later');
  expect(await page.locator('article', { hasText: 'Later 59' }).isVisible()).toBe(true);

  await openChat(page, 'log');
  await page.getByTestId('new-messages-line').waitFor();
  expect((await restingMessage(page)).text).toContain(`Message ${MESSAGES - UNREAD + 1}.`);
});

it('shows new messages and marks them as read, even if loading them has failed once', async () => {
  const tenant = await newTenant([talkativeCompany()]);
  const installation = newInstallation();
  const { page, quit } = await startClient(tenant, installation);
  await signIn(page, tenant);
  const row = (text: string) => page.locator('#scrollbarchatitem article', { hasText: text });
  await clickRow(page.locator('[data-chat-id]', { hasText: 'other' }));
  await row(`Message ${MESSAGES}.`).waitFor();
  const path = '/api/v1/chat/rooms/*/messages';
  tenant.control.answerNext({ path, method: 'GET', status: 503, body: { error: { code: 'busy', message: 'Busy' } } });
  tenant.control.dropPushConnections();
  await expect.poll(() => tenant.control.received().some(({ status }) => status === 503)).toBe(true);
  tenant.control.sendMessage({ from: 'Lena Fischer', to: 'other', text: 'After the failure.' });
  await row('After the failure.').waitFor();
  // Waits until the client has loaded the messages successfully. Before that, it marks none as read, because some may
  // be missing.
  const lastReading = () =>
    tenant.control.received().findLast(({ path: asked }) => /rooms\/\d+\/messages$/.test(asked));
  await expect.poll(() => lastReading()?.status).toBe(200);

  // The client reports read messages at most once a minute, so the last ones are only reported when it quits or starts
  // again.
  for (const text of ['Read a little earlier.', 'Read right before the end.']) {
    tenant.control.sendMessage({ from: 'Lena Fischer', to: 'other', text });
    await row(text).waitFor();
    await settled(page, () => topMessage(page));
  }
  await quit();
  await startClient(tenant, installation);
  await expect.poll(() => tenant.control.unreadCount({ of: 'Robin Hale', in: 'other' })).toBe(0);
});
