/*
 * Chooses what a request for a check does, from the policy and phase: nothing, a second reading of
 * the feed, a postponed check or a full one.
 */
import { hostLog } from '../hostLog';
import { checkForUpdates } from './checkForUpdates';
import { recheckFeed } from './recheckFeed';
import { deferCheck, holdUpdateIfNeeded } from './updateHold';
import { getUpdateState, setUpdateState } from './updateState';

export async function requestCheck(): Promise<void> {
  const { policy, phase } = getUpdateState();
  if (policy === 'off') return;
  // A full check is avoided in phase `ready`, so the downloaded update stays installable while the
  // feed is read.
  if (policy === 'managed' || phase === 'ready') await recheckFeed();
  else if (phase === 'checking' || phase === 'downloading') {
    hostLog.info(`[autoUpdater] check skipped — already ${phase}`);
  } else if (holdUpdateIfNeeded()) {
    hostLog.info('[autoUpdater] check held — a call or recording is in progress');
    deferCheck();
    // When the hold ends, `release` turns `paused` into `idle` before it runs the deferred check.
    setUpdateState({ phase: 'paused' });
  } else await checkForUpdates();
}
