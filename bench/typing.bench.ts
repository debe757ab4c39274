import { it, onTestFinished } from 'vitest';
import { openBuiltPage } from './openBuiltPage';

it('measures how long a typed letter takes to appear', async () => {
  // Without these Chromium switches, the measured time would include waiting for the next screen refresh.
  const switches = ['--disable-frame-rate-limit', '--disable-gpu-vsync'];
  const { page, close } = await openBuiltPage('./typing/page.tsx', () => '{}', { switches });
  onTestFinished(close);
  const lines = await page.evaluate(() => measureTyping(9));
  for (const line of lines) console.log(line);
});
