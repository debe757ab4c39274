import { it, onTestFinished } from 'vitest';
import { openBuiltPage } from './openBuiltPage';

it('measures how long the calendar takes to show a month', async () => {
  // Without these Chromium switches, the measured time would include waiting for the next screen refresh.
  const switches = ['--disable-frame-rate-limit', '--disable-gpu-vsync'];
  const { page, close } = await openBuiltPage('./calendar/page.tsx', () => '{}', { switches });
  onTestFinished(close);
  const lines = await page.evaluate(() => measureCalendar(25));
  for (const line of lines) console.log(line);
});
