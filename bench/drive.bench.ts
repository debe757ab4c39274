import { it, onTestFinished } from 'vitest';
import { openBuiltPage } from './openBuiltPage';

it('drive', async () => {
  // Waiting for the screen's next turn would hide what opening a folder took.
  const switches = ['--disable-frame-rate-limit', '--disable-gpu-vsync'];
  const { page, close } = await openBuiltPage('./drive/page.tsx', () => '{}', { switches });
  onTestFinished(close);
  const lines = await page.evaluate(() => measureDrive(5));
  for (const line of lines) console.log(line);
});
