import type { Page } from 'playwright-core';

const STEPS = {
  once: ['down', 'up'],
  twice: ['down', 'up', 'down', 'up'],
  held: ['down', 'down', 'down', 'up'],
} as const;

/** Presses a key once or twice, or holds it. Like a real user, this doesn't wait for the page between two presses. */
export async function pressKey(page: Page, key: string, way: keyof typeof STEPS): Promise<void> {
  const done: Promise<void>[] = [];
  for (const step of STEPS[way]) {
    done.push(page.keyboard[step](key));
    await page.waitForTimeout(40);
  }
  await Promise.all(done);
}
