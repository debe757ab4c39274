/*
 * Checks how panels share a small window with the chat or note next to them, and what this means
 * for focus and unread messages. The tests set a window size, open or close panels, and then look
 * at positions on the screen, the focused element and the tenant's unread count. Typing is split
 * into two halves around each change, so a complete sentence in one field proves that both the
 * draft and the focus were kept. In narrow windows a panel covers the chat, and covered messages
 * must not count as read.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { companies } from '../tenant/seed';
import { openChat } from './clickRow';
import { startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

const [acme] = companies as [(typeof companies)[0]];
const notes = Array.from({ length: 30 }, (_, at) => ({ title: `Note ${at}`, ago: `${at + 1}d` }));
const withNotepad = { ...acme, apps: { ...acme.apps, ai_notepad: true }, notebooks: [], notes };
const withAskAi = { ...acme, apps: { ...acme.apps, ask_ai: true } };

async function edgesOf(element: Locator) {
  // An element without a box gives zeros, which a polling caller simply sees as a value that
  // doesn't match yet. Only `left` and `right` are rounded, since they are compared with exact
  // numbers.
  const { x, y, width, height } = (await element.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  return { left: Math.round(x), right: Math.round(x + width), top: y, bottom: y + height };
}

it('in a narrow window, panels leave enough space for typing in a chat or a note', async () => {
  const tenant = await newTenant([withNotepad]);
  const { page } = await startClient(tenant);
  await signIn(page, tenant);
  await page.getByText('product-launch').click();
  const box = page.getByRole('main').getByRole('textbox');
  await box.waitFor();
  const handle = page.getByLabel('Resize the left panel');
  // Widens the list as far as possible while the window is still large. This is the width of 500px
  // that must stay saved below.
  await handle.press('End');
  await page.setViewportSize({ width: 800, height: 600 });
  // Returns the right edge and the width of the conversation. `[800, 340]` means that it reaches
  // the edge of the 800 pixel window and starts at 460, so nothing is pushed out of view.
  const conversation = async () => {
    const { left, right } = await edgesOf(page.getByRole('main'));
    return [right, right - left];
  };
  await expect.poll(conversation).toEqual([800, 340]);

  // In a narrow window, the chat list is narrower than its saved width. Clicking its resize handle, or trying to widen
  // the list, must not change the saved width.
  await handle.press('ArrowRight');
  const { left } = await edgesOf(handle);
  // Goes 3 pixels into the handle, so that pressing and releasing without a movement is a plain
  // click on it.
  await page.mouse.move(left + 3, 300);
  await page.mouse.down();
  await page.mouse.up();
  expect(await page.evaluate(() => localStorage.getItem('chatNavigationPanelSize'))).toBe('500px');
  await page.mouse.down();
  // Dragging from `left + 3` to `left - 37` moves the handle 40 pixels to the left, so the
  // conversation grows from 340 to 380. Making the list narrower does work in a small window.
  await page.mouse.move(left - 37, 300);
  await page.mouse.up();
  await expect.poll(conversation).toEqual([800, 380]);

  await page.setViewportSize({ width: 960, height: 760 });
  await page.getByTestId('nav-notepad').click();
  // The list loads more notes when its end is near, even if the user hasn't scrolled.
  await expect.poll(() => page.getByTestId('notepad-list').evaluate((list) => list.scrollHeight)).toBeGreaterThan(1000);
  await page.getByTestId('notepad-new-note').click();
  const note = page.getByTestId('notepad-note');
  await note.getByRole('textbox', { name: 'Note' }).waitFor();
  // Enough lines to push the cursor towards the bottom of the note, where the Ask AI panel would
  // cover it.
  for (let line = 1; line <= 25; line++) {
    await page.keyboard.insertText(`Line ${line}`);
    await page.keyboard.press('Enter');
  }
  await page.keyboard.type('What I am writing');
  await note.getByRole('button', { name: 'More actions' }).click();
  await page.getByRole('menuitem', { name: 'Ask AI about this note' }).click();
  const panel = await edgesOf(page.getByTestId('notepad-ask-ai'));
  const words = await edgesOf(note.getByText('What I am writing'));
  // The last line must be inside the window and end above the panel, so the note has to scroll
  // when the panel opens.
  expect(words.top).toBeGreaterThan(0);
  expect(words.bottom).toBeLessThanOrEqual(panel.top);
});

/** True when the messages are visible and the message box has the keyboard focus. */
const isBeforeTheEyes = (page: Page) =>
  page.locator('#scrollbarchatitem').evaluate((list) => {
    // Looks up the topmost element in the middle of the list. If a panel covers the list, that
    // element belongs to the panel, even though the list is still on the page and counts as
    // visible.
    const { left, top, width, height } = list.getBoundingClientRect();
    const isInFront = list.contains(document.elementFromPoint(left + width / 2, top + height / 2));
    return isInFront && document.activeElement?.id === 'editableDiv';
  });

it('new messages that are covered by a panel stay unread until the user opens the chat again', async () => {
  const tenant = await newTenant([withAskAi]);
  const { page } = await startClient(tenant);
  await page.setViewportSize({ width: 960, height: 1040 });
  await signIn(page, tenant);
  await openChat(page, 'product-launch');
  await expect.poll(() => isBeforeTheEyes(page)).toBe(true);
  const members = page.getByTitle('Show members');
  await members.press('Enter');
  await page.getByTestId('thread-panel-slot').getByRole('heading').first().waitFor();
  await page.keyboard.press('Escape');
  // After Escape, the focus must return to the button that opened the panel, for users who work
  // with the keyboard.
  await expect.poll(() => members.evaluate((button) => button === document.activeElement)).toBe(true);
  const question = page.getByLabel('Ask AI message');
  await page.getByTestId('header-ask-ai').click();
  await question.fill('Half a');

  const unread = () => tenant.control.unreadCount({ of: 'Robin Hale', in: 'product-launch' });
  // Starts from 0, so that the count of 1 further down can only come from the message sent next.
  await expect.poll(unread).toBe(0);
  tenant.control.sendMessage({ from: 'Noah Lindqvist', to: 'product-launch', text: 'Behind the panel.' });
  await page
    .locator('[data-chat-id="G101"]', { hasText: 'Behind the panel.' })
    .getByText('1', { exact: true })
    .waitFor();
  // Ask AI must have the keyboard focus again when the user returns from the recorder. Otherwise, text would be typed
  // into the chat behind it.
  await page.getByTestId('nav-recorder').click();
  await question.waitFor({ state: 'detached' });
  await page.getByTestId('nav-chats').click();
  await question.waitFor();
  await page.keyboard.type(' question');
  // The message is still unread although its chat is open behind the panel, and none of the
  // question was typed into the chat.
  expect([unread(), await page.locator('#editableDiv').innerText()]).toEqual([1, '']);
  expect(await question.inputValue()).toBe('Half a question');

  // This chat is already the current one, but choosing it again must bring it in front of Ask AI.
  // Only then is the message read.
  await openChat(page, 'product-launch');
  await expect.poll(() => isBeforeTheEyes(page)).toBe(true);
  await page.getByTestId('new-messages-line').waitFor();
  await expect.poll(unread).toBe(0);
  await page.getByTestId('header-ask-ai').click();
  expect(await question.inputValue()).toBe('Half a question');
  await openChat(page, 'design-reviews');
  await expect.poll(() => isBeforeTheEyes(page)).toBe(true);

  await openChat(page, 'product-launch');
  // Going to a pinned message must also uncover the chat and put the cursor in the message box.
  await page.getByTestId('pinned-bar').click();
  await page.getByTestId('pin-row-open').first().click();
  await expect.poll(() => isBeforeTheEyes(page)).toBe(true);

  // Closing Ask AI must return the keyboard focus to the unfinished reply in the thread.
  await page.setViewportSize({ width: 1296, height: 810 });
  await page.getByText('3 replies').click();
  // Because `:focus` is part of the selector, waiting for this locator means waiting until the
  // reply has the keyboard focus.
  const reply = page.locator('#threadReplyDiv:focus');
  await reply.waitFor();
  await page.keyboard.type('Half a');
  await page.getByTestId('header-ask-ai').click();
  await page.getByTitle('Close Ask AI').click();
  await reply.waitFor();
  await page.keyboard.type(' reply');
  expect(await reply.innerText()).toBe('Half a reply');
});

it('closing a panel shows the first new message, and returns the keyboard focus to the message box', async () => {
  const tenant = await newTenant();
  const { page } = await startClient(tenant);
  await page.setViewportSize({ width: 1296, height: 810 });
  await signIn(page, tenant);
  await openChat(page, 'product-launch');
  const panel = page.getByTestId('thread-panel-slot');
  const composer = page.locator('#editableDiv');
  await page.getByTitle('Show members').click();
  await panel.getByRole('heading').first().waitFor();
  await composer.click();
  await page.keyboard.type('I write');
  // The panel fits beside the chat at 1296 pixels, but would cover it at 960. As the user is
  // writing, the panel has to give way, without interrupting the text.
  await page.setViewportSize({ width: 960, height: 1040 });
  await panel.waitFor({ state: 'detached' });
  await page.keyboard.type(' on');
  expect(await composer.innerText()).toBe('I write on');

  const unread = () => tenant.control.unreadCount({ of: 'Robin Hale', in: 'product-launch' });
  await expect.poll(unread).toBe(0);
  await page.getByTitle('Show members').click();
  await panel.getByRole('heading').first().waitFor();
  // So many messages don't fit on the screen, so the first new one is only visible if the list
  // scrolls to it instead of to its end.
  for (let place = 1; place <= 40; place += 1) {
    tenant.control.sendMessage({ from: 'Noah Lindqvist', to: 'product-launch', text: `Behind the panel ${place}` });
  }
  await page.locator('[data-chat-id="G101"]').getByText('40', { exact: true }).waitFor();
  const close = panel.getByTitle('Close').first();
  await close.click();
  const list = await edgesOf(page.locator('#scrollbarchatitem'));
  const line = page.getByTestId('new-messages-line');
  // The line must come to rest 48 pixels below the top of the list. It's measured repeatedly
  // because the list may still be scrolling.
  await expect.poll(async () => Math.round((await edgesOf(line)).top - list.top)).toBe(48);
  // Showing the first new message must not mark all 40 as read, since the user hasn't got to the
  // later ones.
  expect(unread()).toBe(40);

  // The list of members must still be open when the user returns from the recorder.
  await page.getByTitle('Show members').click();
  await panel.getByRole('heading').first().waitFor();
  await page.getByTestId('nav-recorder').click();
  await panel.waitFor({ state: 'detached' });
  await page.getByTestId('nav-chats').click();
  // The click waits for the button, so it also proves that the panel has come back.
  await close.click();
  await page.locator('#editableDiv:focus').waitFor();
  await page.keyboard.type(' again');
  expect(await composer.innerText()).toBe('I write on again');
});
