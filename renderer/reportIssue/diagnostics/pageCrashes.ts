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

/** The host tells after every load of the page what ended the one before; without a reason it was no crash. */
export function recordPageCrash(time: number, reason: string | null): void {
  if (!reason) return;
  localStorage.setItem(STORED, JSON.stringify([...readPageCrashes(), { time, reason }].slice(-CRASHES_KEPT)));
}

/** Why the page crashed, each reason once. */
export const pageCrashReasons = (): string[] => uniqueTexts(...readPageCrashes().map((crash) => crash?.reason));

/** Once the support desk has them, the next report shall not tell them again. */
export const forgetPageCrashes = (): void => localStorage.removeItem(STORED);
