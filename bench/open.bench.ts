/*
 * Records a CPU profile of opening conversations and writes a report on it to a text file. The
 * same call runs once before the profiler starts, so the profile shows code that has already run.
 */
import { writeFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, it } from 'vitest';
import { openBuiltPage } from './openBuiltPage';

let page: Page;
let close: () => Promise<void>;
beforeAll(async () => {
  ({ page, close } = await openBuiltPage('./conversation/page.tsx', () => '{}'));
});
afterAll(() => close());
it('open', async () => {
  const { under } = await import('/tmp/panelx/prof.mjs' as string);
  const cdp = await page.context().newCDPSession(page);
  console.log(await page.evaluate('conversation.opening(50)'));
  await cdp.send('Profiler.enable');
  // In microseconds, so 10,000 samples per second. It has to be set before the profiler starts.
  await cdp.send('Profiler.setSamplingInterval', { interval: 100 });
  await cdp.send('Profiler.start');
  console.log(await page.evaluate('conversation.opening(50)'));
  const { profile } = await cdp.send('Profiler.stop');
  writeFileSync('/tmp/panelx/open.txt', under(profile, 'open', 23, 0.5));
});
