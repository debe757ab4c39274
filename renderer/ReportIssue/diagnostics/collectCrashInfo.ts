import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { log } from '../../foundation/log/log';
import { uniqueTexts } from '../../foundation/utils/files';
import { stringField } from '../reportHelpers';
import { diagnosticsByteLimit } from '../reportTables';
import { askHost, bytesOf } from './askHost';

const PAGE_CRASHES = 'renderProcessCrash';

export interface CrashInfo {
  /** How many dumps the host found, sent or not. */
  count: number;
  file: File | null;
  tooLarge: boolean;
  /** Why the page crashed, each reason once. */
  reasons: string[];
}

export const noCrashes: CrashInfo = { count: 0, file: null, tooLarge: false, reasons: [] };

function pageCrashReasons(): string[] {
  try {
    const crashes: unknown = JSON.parse(localStorage.getItem(PAGE_CRASHES) ?? '[]');
    return Array.isArray(crashes) ? uniqueTexts(...crashes.map((crash) => crash?.reason)) : [];
  } catch (error) {
    log.error('[ReportIssue/collectLogBundle]', 'could not read renderProcessCrash', error);
    return [];
  }
}

/** Once the support desk has them, the next report shall not tell them again. */
export const forgetPageCrashes = (): void => localStorage.removeItem(PAGE_CRASHES);

export async function collectCrashInfo(): Promise<CrashInfo> {
  if (!isDesktopBuild) return noCrashes;
  const failure = 'could not collect crash dumps';
  const answer = await askHost('get-crash-dump-archive', diagnosticsByteLimit, 'collectLogBundle', failure);
  const bytes = bytesOf(answer);
  const name = stringField(answer, 'filename') ?? 'crash-dumps.zip';
  return {
    count: typeof answer?.count === 'number' ? answer.count : 0,
    file: bytes && new File([bytes], name, { type: 'application/zip' }),
    tooLarge: answer?.tooLarge === true,
    reasons: pageCrashReasons(),
  };
}
