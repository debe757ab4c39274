import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { stringField } from '../reportHelpers';
import { diagnosticsByteLimit } from '../reportTables';
import { askHost, bytesOf } from './askHost';
import { pageCrashReasons } from './pageCrashes';

interface CrashInfo {
  /** Number of crash dumps, including dumps that could not be attached. */
  count: number;
  file: File | null;
  tooLarge: boolean;
  reasons: string[];
}

export const noCrashes: CrashInfo = { count: 0, file: null, tooLarge: false, reasons: [] };

/**
 * Key in `localStorage` for the time of the last report with crash dumps. Dumps from before that time aren't sent
 * again.
 */
const HANDED_IN = 'crashDumpsHandedIn';
export const recordDumpsReported = (now = Date.now()): void => localStorage.setItem(HANDED_IN, String(now));

export async function collectCrashInfo(): Promise<CrashInfo> {
  if (!isDesktopBuild) return noCrashes;
  const failure = 'could not collect crash dumps';
  const limits = [diagnosticsByteLimit, Number(localStorage.getItem(HANDED_IN)) || 0];
  const response = await askHost('get-crash-dump-archive', limits, 'collectLogBundle', failure);
  const bytes = bytesOf(response);
  const name = stringField(response, 'filename') ?? 'crash-dumps.zip';
  return {
    count: typeof response?.count === 'number' ? response.count : 0,
    file: bytes && new File([bytes], name, { type: 'application/zip' }),
    tooLarge: response?.tooLarge === true,
    reasons: pageCrashReasons(),
  };
}
