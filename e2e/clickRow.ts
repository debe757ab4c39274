import type { Locator, Page } from 'playwright-core';

/** Milliseconds after which a click no longer opens the chat that was below the mouse before the list changed. */
const SEEING_MS = 300;

/** Moves the mouse to a row, waits until the row has stopped moving, and returns the row's centre. */
export async function findRowCentre(row: Locator): Promise<{ x: number; y: number }> {
  await row.hover();
  const seen = await row.boundingBox();
  await row.page().waitForTimeout(SEEING_MS);
  const { x = 0, y = 0, width = 0, height = 0 } = (await row.boundingBox()) ?? {};
  return y === (seen?.y ?? 0) ? { x: x + width / 2, y: y + height / 2 } : findRowCentre(row);
}

/** Waits until a row has stopped moving, as a user would, and clicks it. */
export async function clickRow(row: Locator): Promise<void> {
  await findRowCentre(row);
  await row.click();
}

export const openChat = (page: Page, name: string): Promise<void> =>
  clickRow(page.locator('[data-chat-id]').filter({ has: page.getByText(name, { exact: true }) }));
