/*
 * Checks whether the chat stays fast as the store grows, by running the page's `conversation`
 * functions in a built page. It covers opening a chat, scrolling, arriving messages and memory,
 * mostly with a few and with many rooms. Opening is timed inside the page, which returns finished
 * lines. Scrolling and arriving messages are measured from outside through the DevTools protocol,
 * as busy time of the main thread. The comparison is plain HTML or the same client with less in
 * it.
 */
import type { CDPSession, Page } from 'playwright-core';
import { expect, it, onTestFinished } from 'vitest';
import { compare, formatMeasurement } from './compare';
import type { Conversation } from './conversation/page';
import { openBuiltPage } from './openBuiltPage';

declare global {
  /** Functions of the measured page. The benchmark calls them from outside the page. */
  var conversation: Conversation;
}

/**
 * Numbers of rooms. The test of arriving messages uses them as numbers of messages instead.
 */
const SIZES = [50, 5000];
const LOADED = 20_000;
/** Number of rows in the plain HTML page with which the client is compared. */
const PLAIN = 1000;
/**
 * In pixels per second. Scrolling 2 × 3000 pixels at this speed takes the two seconds.
 */
const SPEED = 3000;
const ARRIVING = 10;

/**
 * A test can call this more than once. Each page is closed when the test ends, even if it fails.
 */
async function openPage(): Promise<Page> {
  const { page, close } = await openBuiltPage('./conversation/page.tsx', () => '{}');
  onTestFinished(close);
  return page;
}

/** Returns a function that calls `work` and measures for how many milliseconds the page's main thread is busy. */
async function measureBusy(page: Page, work: (tools: CDPSession) => Promise<unknown>): Promise<() => Promise<number>> {
  const tools = await page.context().newCDPSession(page);
  // Has to be sent before `Performance.enable`. With `threadTicks`, the metrics count the time
  // that the thread really runs, not the time that it waits for a processor.
  await tools.send('Performance.setTimeDomain', { timeDomain: 'threadTicks' });
  await tools.send('Performance.enable');
  const busy = async () => {
    const { metrics } = await tools.send('Performance.getMetrics');
    // The value is a running total in seconds, so callers need the difference between two
    // readings.
    return (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? 0) * 1000;
  };
  return async () => {
    // Two pages are measured in turn, and browsers can slow down a page in the background.
    await page.bringToFront();
    const before = await busy();
    await work(tools);
    return (await busy()) - before;
  };
}

/** Measures how busy the main thread is while the page scrolls up for two seconds. */
const measureScrolling = (page: Page) =>
  measureBusy(page, (tools) =>
    tools.send('Input.synthesizeScrollGesture', {
      x: 700,
      y: 300,
      yDistance: 2 * SPEED,
      speed: SPEED,
      gestureSourceType: 'mouse',
      preventFling: true,
    }),
  );

it.each(SIZES)('measures how long a chat takes to open, with %s rooms in the store', async (rooms) => {
  const page = await openPage();
  for (const line of await page.evaluate((count) => conversation.opening(count), rooms)) console.log(line);
});

it.each(SIZES)(
  'measures how busy the page is while the user scrolls through a chat, with %s rooms in the store',
  async (rooms) => {
    const page = await openPage();
    await page.evaluate((count) => conversation.showHome(count), rooms);
    await page.evaluate((count) => conversation.loadMessages(1, count), LOADED);
    await page.evaluate(() => conversation.openChat(1));
    await page.waitForTimeout(2000);
    // Takes the HTML of the rows that the client has drawn. The plain page repeats them until it
    // has `PLAIN` rows.
    const rows = await page.evaluate(() => conversation.drawnRows());
    const plain = await openPage();
    // The function runs in the page and can't see the test's variables, so the values are passed
    // as arguments.
    await plain.evaluate(([html, count]) => conversation.showPlainScroller(html, count), [rows, PLAIN] as const);
    await plain.waitForTimeout(2000);

    const comparison = {
      name: `scroll ${LOADED.toLocaleString('en')} messages for two seconds, ${rooms.toLocaleString('en')} rooms`,
      unit: 'ms busy',
      floorName: 'plain scroller',
      measure: await measureScrolling(page),
      measureFloor: await measureScrolling(plain),
    };
    // Nothing scrolls back between the rounds. With the warm-up, each page moves up 8 × 6000 =
    // 48,000 pixels, so its content has to be high enough for that.
    for (const line of await compare([comparison], 7)) console.log(line);
  },
);

it('measures how busy the page is while messages arrive in the open chat', async () => {
  const [floorAt, at] = SIZES as [number, number];
  const pages: Page[] = [];
  // Both pages start with 50 rooms and 50 loaded messages and differ in how many more arrive. In
  // groups of 50 with a pause of 300 ms each, 5000 messages take at least 30 seconds, and 50 need
  // a single group.
  for (const count of [floorAt, at]) {
    const page = await openPage();
    await page.evaluate((rooms) => conversation.showHome(rooms), floorAt);
    await page.evaluate((loaded) => conversation.loadMessages(1, loaded), floorAt);
    await page.evaluate(() => conversation.openChat(1));
    await page.evaluate((messages) => conversation.arrive(1, messages, 50), count);
    pages.push(page);
  }
  const [floorPage, page] = pages as [Page, Page];
  const after = (count: number) => `after ${count.toLocaleString('en')} others`;
  const line = { floorName: after(floorAt) };
  // The messages arrive one by one with pauses of 300 ms, so a round lasts at least 3 seconds. The
  // pauses hardly matter, since just busy time counts.
  const work = (of: Page) => measureBusy(of, () => of.evaluate((count) => conversation.arrive(1, count), ARRIVING));
  const comparison = {
    ...line,
    name: `${ARRIVING} messages that arrive in the open chat, ${after(at)}`,
    unit: 'ms busy',
    measure: await work(page),
    measureFloor: await work(floorPage),
  };
  for (const told of await compare([comparison], 5)) console.log(told);
  const sampleOf = async (of: Page, unit: string) =>
    unit === 'rows' ? of.locator('article').count() : of.evaluate(() => conversation.heapAfter([]));
  for (const [name, unit] of [
    ['drawn', 'rows'],
    ['heap', 'MB'],
  ] as const) {
    const samples = [await sampleOf(page, unit)];
    const floorSamples = [await sampleOf(floorPage, unit)];
    console.log(formatMeasurement({ ...line, name: `${name} then`, unit, samples, floorSamples }));
  }
});

it.each(SIZES)(
  'measures how much memory the client uses after many chats were opened, with %s rooms in the store',
  async (rooms) => {
    const page = await openPage();
    await page.evaluate((count) => conversation.showHome(count), rooms);
    const heapAfter = (from: number) => {
      // Room IDs start at 1 and wrap around. With 5000 rooms, the calls open rooms 1 to 100 and
      // then 101 to 200. With 50 rooms, each call opens every room twice.
      const next = Array.from({ length: 100 }, (_, index) => ((from + index) % rooms) + 1);
      return page.evaluate((opened) => conversation.heapAfter(opened), next);
    };
    // Has to run before the second call, which continues in the same page and so measures the heap
    // after 200 chats.
    const floorSamples = [await heapAfter(0)];
    const samples = [await heapAfter(100)];
    const name = `heap after 200 chats, ${rooms.toLocaleString('en')} rooms`;
    console.log(formatMeasurement({ name, unit: 'MB', floorName: 'after 100', samples, floorSamples }));
    // Makes sure that the page still shows messages at the end, since the heap of an empty page
    // would say nothing.
    expect(await page.locator('article').count()).toBeGreaterThan(0);
  },
);
