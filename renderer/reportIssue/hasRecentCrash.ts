/*
 * Asks the desktop host how many crash dumps fall within a day; a missing or non-numeric count
 * means no recent crash.
 */
import { DAY_MS } from '../../common/durations';
import { isDesktopBuild } from '../foundation/identity/buildKind';
import { askHost } from './diagnostics/askHost';

export async function hasRecentCrash(): Promise<boolean> {
  if (!isDesktopBuild) return false;
  const failure = 'could not count recent crash dumps';
  const response = await askHost('get-recent-crash-dump-count', DAY_MS, 'collectLogBundle', failure);
  return typeof response?.count === 'number' && response.count > 0;
}
