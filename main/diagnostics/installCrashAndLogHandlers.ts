/*
 * Answers the page requests for crash reporter values, crash dumps and logs. Sizes and times from
 * the page are replaced by defaults unless they are positive numbers, and the collecting work runs
 * in `orElse`, which logs a failure and answers with an empty result.
 */
import { z } from 'zod';
import { DAY_MS } from '../../common/durations';
import { hostLog } from '../hostLog';
import { handlePageRequest } from '../ipc/pageMessages';
import { crashDumpArchive, crashQuery, recentCrashDumpCount, SIZE_CAP } from './crashDumps';
import { logBundle } from './logBundle';
import { logTail } from './logTail';

const anything = z.tuple([z.unknown()]);
/**
 * NaN, zero, negative numbers and other types give the fallback.
 */
const positiveOr = (value: unknown, fallback: number) => (typeof value === 'number' && value > 0 ? value : fallback);

/** Returns `fallback` on an error, because a problem report must be sent even without its attachments. */
async function orElse<Result>(channel: string, fallback: Result, work: () => Promise<Result>): Promise<Result> {
  try {
    // Without `await`, a rejection would pass this `catch` and reach the page.
    return await work();
  } catch (error) {
    hostLog.error(`[ipc] ${channel} `, error);
    return fallback;
  }
}

export function installCrashAndLogHandlers(): void {
  // Not wrapped in `orElse`, so an unknown word is an error for the caller.
  handlePageRequest('get-crash', z.tuple([z.string()]), (_event, word) => crashQuery(word));
  handlePageRequest('get-crash-dump-archive', z.tuple([z.unknown(), z.unknown()]), (_event, cap, since) =>
    orElse('get-crash-dump-archive', { count: 0 }, () =>
      crashDumpArchive(positiveOr(cap, SIZE_CAP), positiveOr(since, 0)),
    ),
  );
  handlePageRequest('get-recent-crash-dump-count', anything, (_event, span) =>
    orElse('get-recent-crash-dump-count', { count: 0 }, async () => ({
      count: await recentCrashDumpCount(positiveOr(span, DAY_MS)),
    })),
  );
  // The page can lower the limit but not raise it: 10,000,000 becomes 8,388,608, and 1,000 stays.
  handlePageRequest('get-log-bundle', anything, (_event, cap) =>
    orElse('get-log-bundle', {}, () => logBundle(Math.min(positiveOr(cap, SIZE_CAP), SIZE_CAP))),
  );
  handlePageRequest('get-log-tail', anything, (_event, cap) =>
    orElse('get-log-tail', { filename: '', text: '' }, () => logTail(Math.min(positiveOr(cap, SIZE_CAP), SIZE_CAP))),
  );
}
