/*
 * Keeps the known version and the required version in step with the feed while an update is
 * already waiting. `recheckFeed` reads the feed, `follow` records the required version, and
 * `takeNewer` decides whether the waiting update gives way. Under the `managed` policy only the
 * state changes, and nothing is downloaded here. A failed read is logged and leaves the state as
 * it was.
 */
import { messageOf } from '../../common/messageOf';
import { compareSemver } from '../../common/semver';
import { hostLog } from '../hostLog';
import { type FeedResult, readFeed, setUpdateAddress } from './checkForUpdates';
import { restart } from './restartToUpdate';
import { isUpdateSimulated } from './simulateUpdate';
import { startDownload } from './startDownload';
import type { FeedEntry } from './updateFeed';
import { needsOwnership } from './updateFramework';
import { deferCheck, isUpdateHeld } from './updateHold';
import { isOnline, updaterHost } from './updaterHost';
import { getUpdateState, setUpdateState } from './updateState';

let isReading = false;

/** Replaces the update that isn't installed yet, if the update feed offers a newer one. */
function takeNewer(entry: FeedEntry): void {
  const { availableVersion, phase, policy } = getUpdateState();
  // Only a strictly higher version passes. With 1.4.0 waiting, a feed that offers 1.4.0 or 1.3.9
  // changes nothing.
  if (compareSemver(entry.version, availableVersion) !== 1) return;
  const tell = (what: string) =>
    hostLog.info(`[autoUpdater] ${entry.version} is out — ${what} in place of ${availableVersion}`);
  if (phase === 'available' || phase === 'needs-password') {
    tell('offered');
    // `openDownload` opens the stored address, so it must change together with the version shown.
    if (phase === 'available') setUpdateAddress(entry.address);
    setUpdateState({ availableVersion: entry.version, lastCheckedAt: Date.now() });
    return;
  }
  // A download would move the phase away from `ready`, so it must not begin during a restart that
  // is installing the current file.
  const isUntouched = !isUpdateSimulated() && !restart.isUnderWay;
  if (phase !== 'ready' || policy !== 'auto' || !isUntouched) return;
  // Feed entries for macOS have no address, so there the ownership of the app decides instead.
  const canDownload = updaterHost.platform === 'darwin' ? !needsOwnership() : entry.address !== null;
  // During a hold the ready update stays, and the newer one is looked for again when the hold
  // ends.
  if (isUpdateHeld()) deferCheck();
  else if (canDownload) {
    tell('downloading it');
    startDownload(entry);
  }
}

function follow({ entry, requiredVersion }: FeedResult): void {
  const { currentVersion, policy, requiredVersion: before } = getUpdateState();
  const isManaged = policy === 'managed';
  if (requiredVersion !== before) {
    hostLog.info(
      requiredVersion
        ? `[autoUpdater] ${requiredVersion} or later is now required (running ${currentVersion})`
        : '[autoUpdater] no version is required any more',
    );
  }
  if (isManaged) {
    // A managed app reports an available version only while one is required; otherwise the field
    // is cleared.
    const availableVersion = requiredVersion ? (entry?.version ?? null) : null;
    setUpdateState({ requiredVersion, availableVersion, lastCheckedAt: Date.now() });
  } else if (requiredVersion !== before) setUpdateState({ requiredVersion });
  if (!isManaged && entry) takeNewer(entry);
}

/**
 * Reads the update feed again, without interrupting an update that has begun. A waiting update is replaced by a newer
 * one.
 */
export async function recheckFeed(): Promise<void> {
  if (isReading || !getUpdateState().channel || !isOnline()) return;
  // Set before the first await, so that calls from the timers and the page can't read the feed at
  // the same time.
  isReading = true;
  try {
    follow(await readFeed());
  } catch (error) {
    hostLog.warn('[autoUpdater] the feed could not be read again', messageOf(error));
  } finally {
    isReading = false;
  }
}
