import { it, onTestFinished } from 'vitest';
import { openBuiltPage } from './openBuiltPage';

it('notepad', async () => {
  // Waiting for the screen's next turn would hide what a letter took.
  const switches = ['--disable-frame-rate-limit', '--disable-gpu-vsync'];
  const { page, close } = await openBuiltPage('./notepad/page.tsx', () => '{}', { switches });
  onTestFinished(close);
  const lines = await page.evaluate(() => measureNotepad(11));
  for (const line of lines) console.log(line);
});
