import { sleep } from '../foundation/utils/timing';
import { captureWindowScreenshot } from './diagnostics/captureWindowScreenshot';
import { hasRecentCrash } from './hasRecentCrash';

const LONGEST_WAIT_MS = 1500;

const displayFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/** Returns `missing` if the host doesn't respond in time, so that the dialog opens nevertheless. */
const inTime = <Result>(result: Promise<Result>, missing: Result): Promise<Result> =>
  Promise.race([result, sleep(LONGEST_WAIT_MS).then(() => missing)]);

/** Takes a screenshot of the window before the dialog covers it, and checks for a recent crash. */
export async function prepareReport(): Promise<{ screenshot: File | null; recentCrash: boolean }> {
  // Waits until the open menu has disappeared, so that it isn't in the screenshot.
  await displayFrame();
  await displayFrame();
  const [screenshot, recentCrash] = await Promise.all([
    inTime(captureWindowScreenshot(), null),
    inTime(hasRecentCrash(), false),
  ]);
  return { screenshot, recentCrash };
}
