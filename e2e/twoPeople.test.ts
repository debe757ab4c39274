import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { openChat } from './clickRow';
import { startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

/** An image with one red pixel. */
const IMAGE = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8DwHwAFBQIAX8jx0gAAAABJRU5ErkJggg==';

const write = async (page: Page, text: string) => {
  await page.locator('#editableDiv').click();
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
};

/**
 * Stores the path of each uploaded file in `document.body.dataset.uploaded`. The path is empty when the file is
 * uploaded from memory.
 */
const watchUpload = (page: Page) =>
  page.evaluate(() => {
    const { send } = XMLHttpRequest.prototype;
    const { KV_API } = globalThis as unknown as { KV_API: { webUtils: { getPathForFile(file: unknown): string } } };
    XMLHttpRequest.prototype.send = function sendFile(body?: XMLHttpRequestBodyInit | null) {
      document.body.dataset.uploaded = KV_API.webUtils.getPathForFile(body);
      send.call(this, body);
    };
  });

/**
 * Pastes an image of more than 1 MB, because a smaller image may be uploaded from memory. The test needs an upload from
 * a file.
 */
const pasteImage = (page: Page) =>
  page.locator('#editableDiv').evaluate((field, content) => {
    const bytes = Uint8Array.from(atob(content), (letter) => letter.charCodeAt(0));
    const clipboardData = new DataTransfer();
    clipboardData.items.add(new File([bytes, new Uint8Array(2 ** 20)], 'red.png', { type: 'image/png' }));
    field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  }, IMAGE);

/** Returns the messages that the test has sent, in the order in which they are shown. */
const said = async (page: Page) => {
  const texts = await page.locator('#scrollbarchatitem article').allInnerTexts();
  return texts.flatMap((text) => /\b(robin|lena) says \w+/.exec(text)?.[0] ?? []);
};

it('shows two users the same conversation, even after one was offline while the other edited a message', async () => {
  const tenant = await newTenant();
  const clients = await Promise.all([startClient(tenant), startClient(tenant)]);
  const [robin, lena] = clients.map(({ page }) => page) as [Page, Page];
  await Promise.all([signIn(robin, tenant), signIn(lena, tenant, tenant.accounts[1])]);
  await Promise.all([openChat(robin, 'Lena Fischer'), openChat(lena, 'Robin Hale')]);

  await watchUpload(robin);
  await pasteImage(robin);
  await robin.getByText('Number of Attachments: 1').waitFor();
  await write(robin, 'robin says look');
  const shownImage = lena.locator('article', { hasText: 'robin says look' }).locator('img[src^="blob:"]').first();
  await expect.poll(() => shownImage.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(1);
  expect(await robin.evaluate(() => document.body.dataset.uploaded)).toBeTruthy();

  const writeAll = async (page: Page, name: string) => {
    for (const word of ['one', 'two', 'three', 'four']) await write(page, `${name} says ${word}`);
  };
  await Promise.all([writeAll(robin, 'robin'), writeAll(lena, 'lena')]);
  await expect.poll(async () => (await said(lena)).length).toBe(9);
  await expect.poll(() => said(robin)).toEqual(await said(lena));

  await lena.context().setOffline(true);
  tenant.control.dropPushConnections();
  await write(robin, 'robin says five');
  // A message can only be edited after the server has received it, so ArrowUp is pressed until the editor opens.
  const editor = robin.locator('#inlineEditMessageDiv');
  await expect.poll(() => robin.keyboard.press('ArrowUp').then(() => editor.isVisible())).toBe(true);
  await robin.keyboard.press('Control+a');
  await robin.keyboard.type('robin says six');
  await robin.keyboard.press('Enter');
  await expect.poll(async () => (await said(robin)).at(-1)).toBe('robin says six');
  await expect.poll(() => robin.evaluate(() => document.activeElement?.id)).toBe('editableDiv');
  await lena.context().setOffline(false);
  await expect.poll(() => said(lena)).toEqual(await said(robin));
});
