import type { Locator, Page } from 'playwright-core';

/** A row that moves by itself is clicked where people have seen it lie: so long they look before they click. */
const SEEING_MS = 700;

/** The middle of a row, once it lies still. */
export async function placeOfRow(row: Locator): Promise<{ x: number; y: number }> {
  const look = async () => {
    const { x = 0, y = 0, width = 0, height = 0 } = (await row.boundingBox()) ?? {};
    return { x: x + width / 2, y: y + height / 2 };
  };
  await row.scrollIntoViewIfNeeded();
  let place = await look();
  for (let since = Date.now(); Date.now() - since < SEEING_MS; await row.page().waitForTimeout(50)) {
    const now = await look();
    if (now.y !== place.y) since = Date.now();
    place = now;
  }
  return place;
}

/** Clicks a row of a list as a person does. */
export async function clickRow(row: Locator): Promise<void> {
  await placeOfRow(row);
  await row.click();
}

/** Opens a chat from the list. */
export const openChat = (page: Page, name: string): Promise<void> =>
  clickRow(page.locator('[data-chat-id]').filter({ has: page.getByText(name, { exact: true }) }));
