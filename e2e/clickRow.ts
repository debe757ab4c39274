import type { Locator, Page } from 'playwright-core';

/**
 * Milliseconds in which a user may not notice that a row has moved. The client then opens the chat that was there
 * before.
 */
const SEEING_MS = 300;

/**
 * Moves the mouse over a row, and returns its centre once the row has not moved for a while. The client doesn't keep
 * rows in place under a mouse that was already resting there.
 */
export async function placeOfRow(row: Locator): Promise<{ x: number; y: number }> {
  await row.hover();
  const seen = await row.boundingBox();
  await row.page().waitForTimeout(SEEING_MS);
  const { x = 0, y = 0, width = 0, height = 0 } = (await row.boundingBox()) ?? {};
  return y === (seen?.y ?? 0) ? { x: x + width / 2, y: y + height / 2 } : placeOfRow(row);
}

/** Clicks a row in a list like a user, who waits until it has stopped moving. */
export async function clickRow(row: Locator): Promise<void> {
  await placeOfRow(row);
  await row.click();
}

export const openChat = (page: Page, name: string): Promise<void> =>
  clickRow(page.locator('[data-chat-id]').filter({ has: page.getByText(name, { exact: true }) }));
