/*
 * Traces the browser while conversations are opened, and prints its longer layout, style and HTML
 * parsing events. Conversations 1 to 9 are opened before tracing starts, 10 to 13 during it, and
 * then `floor` runs three times for comparison.
 */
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
  const cdp = await page.context().newCDPSession(page);
  await page.evaluate('conversation.showHome(50)');
  await page.evaluate('for (let i=1;i<=30;i++) conversation.load(i, 50)');
  for (let i = 1; i < 10; i++) {
    await page.evaluate(`conversation.open(${i})`);
    await page.evaluate('conversation.wait(300)');
  }
  const events: any[] = [];
  // Events arrive in several batches, so the listener is added before tracing starts.
  cdp.on('Tracing.dataCollected', ({ value }: any) => events.push(...value));
  await cdp.send('Tracing.start', {
    categories: 'devtools.timeline,disabled-by-default-devtools.timeline',
    transferMode: 'ReportEvents',
  } as never);
  for (let i = 10; i < 14; i++) {
    await page.evaluate(
      `performance.mark('open'); conversation.timeUntilLaidOut(document, () => conversation.open(${i}))`,
    );
    await page.evaluate('conversation.wait(400)');
  }
  // A function can't be returned from the page to Node, so it's kept in a global there and called
  // by name below.
  const floor = await page.evaluate('conversation.copyOfMessages().then((f) => { globalThis.floor = f; })');
  for (let i = 0; i < 3; i++) {
    await page.evaluate('floor()');
    await page.evaluate('conversation.wait(100)');
  }
  // Listening starts before `Tracing.end` is sent, so the event can't be missed. The last batches
  // arrive before it.
  const done = new Promise((r) => cdp.once('Tracing.tracingComplete', r));
  await cdp.send('Tracing.end');
  await done;
  // Durations are in microseconds: complete events (`X`) need more than 0.5 ms to stay, and others
  // stay regardless.
  const ph = events
    .filter(
      (e) =>
        [
          'Layout',
          'UpdateLayoutTree',
          'ParseHTML',
          'FunctionCall',
          'EvaluateScript',
          'Paint',
          'PrePaint',
          'MajorGC',
          'MinorGC',
        ].includes(e.name) &&
        (e.dur > 500 || e.ph !== 'X'),
    )
    .sort((a, b) => a.ts - b.ts);
  // Printed times are milliseconds since the earliest event that was kept.
  const t0 = ph[0].ts;
  for (const e of ph)
    if (['Layout', 'UpdateLayoutTree', 'ParseHTML'].includes(e.name) && e.dur > 800)
      console.log(
        'ev',
        ((e.ts - t0) / 1000).toFixed(0),
        e.name,
        (e.dur / 1000).toFixed(1),
        'cpu',
        ((e.tdur ?? 0) / 1000).toFixed(1),
        JSON.stringify(e.args).slice(0, 260),
      );
});
