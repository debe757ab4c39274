import { it, onTestFinished } from 'vitest';
import { compare } from './compare';
import { openBuiltPage } from './openBuiltPage';

const responses: Record<string, unknown> = {
  '/api/v1/ask_ai/cable_token': { cable_token: 'bench', websocket: { url: 'wss://localhost/cable' } },
  '/api/v1/ask_ai/messages': { conversation_id: 'bench' },
};

it('measures how busy the page is while an AI answer arrives', async () => {
  const { page, close } = await openBuiltPage('./answer/page.tsx', ({ pathname }) =>
    JSON.stringify(responses[pathname] ?? {}),
  );
  onTestFinished(close);
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable');
  /**
   * Returns how many seconds the main thread has been busy since `Performance.enable`, and the current time in seconds.
   */
  const read = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    const metricOf = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? Number.NaN;
    return { busy: metricOf('TaskDuration'), at: metricOf('Timestamp') };
  };
  /** Returns a function that measures how busy the page's main thread is while an AI answer arrives, in percent. */
  const busyShare = (what: 'streamAnswer' | 'appendText') => async () => {
    const before = await read();
    const length = await page.evaluate((name) => window.measured[name](), what);
    if (length < 15_000) throw new Error(`Only ${length} characters are on the page.`);
    const after = await read();
    return ((after.busy - before.busy) / (after.at - before.at)) * 100;
  };
  const comparison = {
    name: 'answer streaming, main thread busy',
    unit: '%',
    floorName: 'the same text appended to plain HTML',
    measure: busyShare('streamAnswer'),
    measureFloor: busyShare('appendText'),
  };
  for (const line of await compare([comparison], 2)) console.log(line);
});
