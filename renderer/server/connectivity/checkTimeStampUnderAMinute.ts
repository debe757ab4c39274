import { MINUTE_MS } from '../../../common/durations';
import { log } from '../../foundation/log/log';

/** True when the server keeps failing: at least four failures in all, the latest three of them within one minute. */
export function checkTimeStampUnderAMinute(times: readonly number[]): boolean {
  if (times.length <= 3) return false;
  const since = Math.max(...times) - MINUTE_MS;
  const recent = times.filter((time) => time >= since).sort((a, b) => a - b);
  const first = recent.findIndex((time, index) => (recent[index + 2] ?? Number.POSITIVE_INFINITY) - time < MINUTE_MS);
  if (first < 0) return false;
  const close = recent.slice(first, first + 3).join(', ');
  log.info(
    `[common helper checkTimeStampUnderAMinute] Three timestamps within one minute of each other in the last minute: ${close}`,
  );
  return true;
}
