/*
 * Asks the host for a count of crash dumps, passing one day in milliseconds. Without the desktop
 * build or a numeric count it says no.
 */
import { isDesktopBuild } from '../foundation/identity/buildKind';
import { askHost } from './diagnostics/askHost';

const DAY_MS = 86_400_000;

export async function hasRecentCrash(): Promise<boolean> {
  if (!isDesktopBuild) return false;
  const failure = 'could not count recent crash dumps';
  const answer = await askHost('get-recent-crash-dump-count', DAY_MS, 'collectLogBundle', failure);
  return typeof answer?.count === 'number' && answer.count > 0;
}
