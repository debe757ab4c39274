/*
 * Gathers what a report says about crashes: the host's archive of dumps with their count, and the
 * reasons that the page itself has noted. Outside the desktop build it asks nobody and gives the
 * shared empty result.
 */
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { stringField } from '../reportHelpers';
import { diagnosticsByteLimit } from '../reportTables';
import { askHost, bytesOf } from './askHost';
import { pageCrashReasons } from './pageCrashes';

export interface CrashInfo {
  /** How many dumps the host found, sent or not. */
  count: number;
  /**
   * Null when the answer held no bytes; `count` can be above zero even then.
   */
  file: File | null;
  tooLarge: boolean;
  reasons: string[];
}

export const noCrashes: CrashInfo = { count: 0, file: null, tooLarge: false, reasons: [] };

export async function collectCrashInfo(): Promise<CrashInfo> {
  if (!isDesktopBuild) return noCrashes;
  const failure = 'could not collect crash dumps';
  const answer = await askHost('get-crash-dump-archive', diagnosticsByteLimit, 'collectLogBundle', failure);
  const bytes = bytesOf(answer);
  const name = stringField(answer, 'filename') ?? 'crash-dumps.zip';
  // Each field is checked by itself, so a count that isn't a number reads as 0 and the rest still
  // stands.
  return {
    count: typeof answer?.count === 'number' ? answer.count : 0,
    file: bytes && new File([bytes], name, { type: 'application/zip' }),
    tooLarge: answer?.tooLarge === true,
    reasons: pageCrashReasons(),
  };
}
