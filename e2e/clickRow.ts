import type { Locator, Page } from 'playwright-core';

/** A row that has just moved is clicked where it lay before: so long nobody has seen the move. */
const SEEING_MS = 300;

/** The middle of a row, once it has lain still below the pointer: a hand that rested there already holds no row in its place. */
export async function placeOfRow(row: Locator): Promise<{ x: number; y: number }> {
  await row.hover();
  const seen = await row.boundingBox();
  await row.page().waitForTimeout(SEEING_MS);
  const { x = 0, y = 0, width = 0, height = 0 } = (await row.boundingBox()) ?? {};
  return y === (seen?.y ?? 0) ? { x: x + width / 2, y: y + height / 2 } : placeOfRow(row);
}

/** Clicks a row of a list as a person does. */
export async function clickRow(row: Locator): Promise<void> {
  await placeOfRow(row);
  await row.click();
}

/** Opens a chat from the list. */
export const openChat = (page: Page, name: string): Promise<void> =>
  clickRow(page.locator('[data-chat-id]').filter({ has: page.getByText(name, { exact: true }) }));
