import { log } from '../../foundation/log/log';
import { uniqueTexts } from '../../foundation/utils/uniqueTexts';

const STORED = 'renderProcessCrash';
const CRASHES_KEPT = 20;

interface PageCrash {
  time: number;
  reason: string;
}

function readPageCrashes(): PageCrash[] {
  try {
    const crashes: unknown = JSON.parse(localStorage.getItem(STORED) ?? '[]');
    return Array.isArray(crashes) ? crashes : [];
  } catch (error) {
    log.error('[ReportIssue/collectLogBundle]', 'could not read renderProcessCrash', error);
    return [];
  }
}

/** Called by the host after each load of the page. The reason is null if the previous page had not crashed. */
export function recordPageCrash(time: number, reason: string | null): void {
  if (!reason) return;
  localStorage.setItem(STORED, JSON.stringify([...readPageCrashes(), { time, reason }].slice(-CRASHES_KEPT)));
}

/** Returns the reasons of recent page crashes, without duplicates. */
export const pageCrashReasons = (): string[] => uniqueTexts(...readPageCrashes().map((crash) => crash?.reason));

/** Called after the crashes were reported, so that they are not reported again. */
export const forgetPageCrashes = (): void => localStorage.removeItem(STORED);
