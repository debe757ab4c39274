/*
 * Freezes the browser process with SIGSTOP, then checks that closing all windows still succeeds
 * and that ending the processes removes the frozen one.
 */
import { expect, it } from 'vitest';
import { windowLifecycle } from '../lifecycle';
import { browserOf, openPage, setUpTestWindows } from './fixtures/testWindows';

setUpTestWindows();

it('the user can quit the app even if the browser hangs', async () => {
  const browser = browserOf(await openPage());
  const { processInfo } = await browser.send('SystemInfo.getProcessInfo');
  const { id } = processInfo.find(({ type }) => type === 'browser') ?? {};
  process.kill(id as number, 'SIGSTOP');
  expect(await windowLifecycle()?.closeAll()).toBe(true);
  await windowLifecycle()?.endProcesses();
  // Signal 0 only tests whether the process exists, so ESRCH means that it is gone.
  expect(() => process.kill(id as number, 0)).toThrow('ESRCH');
});
