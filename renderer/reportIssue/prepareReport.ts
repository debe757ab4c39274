import { sleep } from '../foundation/utils/timing';
import { captureWindowScreenshot } from './diagnostics/captureWindowScreenshot';
import { hasRecentCrash } from './hasRecentCrash';

const LONGEST_WAIT_MS = 1500;

const displayFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/** Nobody shall wait for the dialog because the host is slow. */
const inTime = <Answer>(answer: Promise<Answer>, missing: Answer): Promise<Answer> =>
  Promise.race([answer, sleep(LONGEST_WAIT_MS).then(() => missing)]);

/** Looks at the window before the dialog covers it. */
export async function prepareReport(): Promise<{ screenshot: File | null; recentCrash: boolean }> {
  // The menu that asked for the dialog goes away first.
  await displayFrame();
  await displayFrame();
  const [screenshot, recentCrash] = await Promise.all([
    inTime(captureWindowScreenshot(), null),
    inTime(hasRecentCrash(), false),
  ]);
  return { screenshot, recentCrash };
}
