// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';
import { log } from './log/log';
import { monitorMemoryUsage } from './monitorMemoryUsage';
import { readUserAgent } from './readUserAgent';
import { formatUptime } from './systemInfo';

afterEach(() => vi.useRealTimers());

// The last case has a fraction, which is cut off, and a remainder of zero in every smaller unit.
// 172,800 seconds are exactly two days, but the hours still appear, because they are left out only
// below one hour in total.
test.each([
  [59, '0 minute, and 59 seconds'],
  [3725, '1 hour, 2 minutes, and 5 seconds'],
  [90_061, '1 day, 1 hour, 1 minute, and 1 second'],
  [172_800.9, '2 days, 0 hour, 0 minute, and 0 second'],
])('describes an uptime of %d seconds as "%s"', (seconds, text) => expect(formatUptime(seconds)).toBe(text));

// The first text names Chrome and Safari too, so Edge has to win over both. In the last two cases,
// a part that can't be read is an empty string, and the space comes from the template below.
test.each([
  ['(Windows NT 10.0; Win64) Chrome/130.0.0.0 Safari/537.36 Edg/130.0.2', 'Edge 130.0.2', 'Windows 10.0'],
  ['(Macintosh; Intel Mac OS X 10_15_7) Version/17.1 Safari/605.1', 'Safari 17.1', 'macOS 10.15.7'],
  ['(X11; Linux x86_64; rv:128.0) Gecko/20100101 Firefox/128.0', 'Firefox 128.0', 'Linux '],
  ['curl', ' ', ' '],
])('reads the browser and the operating system from %s', (text, browser, os) => {
  const read = readUserAgent(text);
  expect([`${read.browser.name} ${read.browser.version}`, `${read.os.name} ${read.os.version}`]).toEqual([browser, os]);
});

test('logs when the memory use is high or grows quickly, and stops when the memory use can no longer be read', () => {
  vi.useFakeTimers();
  const lines: string[] = [];
  vi.spyOn(log, 'info').mockImplementation((text) => lines.push(`info ${text}`));
  vi.spyOn(log, 'warn').mockImplementation((text) => lines.push(`warn ${text}`));
  const failure = vi.spyOn(log, 'error').mockImplementation(() => {});
  // In megabytes. The first reading has nothing to be compared with, and growth from 100 to 130
  // logs nothing, while growth from 130 to 161 does.
  const readings = [100, 130, 161, 1001];
  const memory = {
    get usedJSHeapSize() {
      const reading = readings.shift();
      // The fifth reading finds the list empty and throws, which stands for memory use that can no
      // longer be read.
      if (!reading) throw new Error('gone');
      return reading * 1024 * 1024;
    },
  };
  vi.stubGlobal('performance', { memory });
  monitorMemoryUsage();
  // The second call must not add a second monitor. The single logged error at the end checks this.
  monitorMemoryUsage();
  vi.advanceTimersByTime(300_000);
  expect(lines).toEqual([
    'info Heap Used: 161.00 MB (previous heap: 130.00 MB)',
    'warn Heap Used: 1001.00 MB (previous heap: 161.00 MB)',
  ]);
  expect(failure).toHaveBeenCalledOnce();
});
