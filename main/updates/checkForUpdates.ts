/*
 * Asks the update feed for a newer version and turns the answer into the next phase of the update
 * state. `checkForUpdates` reads the feed through `readFeed`, and `takeReading` then decides
 * whether to offer a download address, pause, wait for a password or start the download. Failures
 * end in `failUpdate`.
 */
import { messageOf } from '../../common/messageOf';
import { compareSemver } from '../../common/semver';
import { hostLog } from '../hostLog';
import { startDownload } from './startDownload';
import { type FeedEntry, feedAddress, fetchJson, pickFeedEntry, requiredVersionOf } from './updateFeed';
import { needsOwnership } from './updateFramework';
import { deferCheck, holdUpdateIfNeeded } from './updateHold';
import { isOnline, updaterHost } from './updaterHost';
import { failUpdate, getUpdateState, setUpdateState } from './updateState';

/** Address from which users can download the new version, on systems where they must install it themselves. */
let downloadAddress: string | null = null;
export const getUpdateAddress = (): string | null => downloadAddress;
export function setUpdateAddress(address: string | null): void {
  downloadAddress = address;
}

export interface FeedResult {
  entry: FeedEntry | null;
  requiredVersion: string | null;
}

/**
 * Returns the version that the update feed offers for this system. Also returns the minimum version if this app is
 * below it and the offered version isn't.
 */
export async function readFeed(): Promise<FeedResult> {
  const { channel, currentVersion } = getUpdateState();
  // Without a channel no request is made, and `takeReading` treats the empty result as up to date.
  if (!channel) return { entry: null, requiredVersion: null };
  const feed = await fetchJson(feedAddress(channel));
  const entry = pickFeedEntry(feed, updaterHost.platform, updaterHost.arch);
  return { entry, requiredVersion: requiredVersionOf(feed, entry, currentVersion) };
}

function takeReading({ entry, requiredVersion }: FeedResult): void {
  const { currentVersion, policy } = getUpdateState();
  const lastCheckedAt = Date.now();
  if (!entry) hostLog.warn(`[autoUpdater] the feed has no entry for ${updaterHost.platform}`);
  // Only a result of 1 continues, so a feed with the running version, or an older one, never
  // causes a downgrade.
  if (!entry || compareSemver(entry.version, currentVersion) !== 1) {
    hostLog.info(`[autoUpdater] up to date (running ${currentVersion}, feed ${entry?.version ?? '—'})`);
    setUpdateState({ phase: 'up-to-date', availableVersion: null, requiredVersion: null, lastCheckedAt });
    return;
  }
  const { version } = entry;
  const needed = requiredVersion ? ` — ${requiredVersion} or later is required` : '';
  hostLog.info(`[autoUpdater] ${version} is available (running ${currentVersion})${needed}`);
  const found = { requiredVersion, lastCheckedAt };
  // The order matters: a user who installs by hand needs only the address, and a held update must
  // not ask for a password yet.
  if (policy === 'download') {
    setUpdateAddress(entry.address);
    setUpdateState({ ...found, phase: 'available', availableVersion: version });
  } else if (holdUpdateIfNeeded()) {
    deferCheck();
    setUpdateState({ ...found, phase: 'paused' });
  } else if (needsOwnership()) {
    hostLog.info(`[autoUpdater] this user can't write the app — ${version} waits for "Allow updates"`);
    setUpdateState({ ...found, phase: 'needs-password', availableVersion: version, progress: null });
  } else startDownload(entry, found);
}

export async function checkForUpdates(): Promise<void> {
  // Clears the error and progress of an earlier attempt.
  setUpdateState({ phase: 'checking', error: null, progress: null });
  if (!isOnline()) {
    failUpdate('offline');
    return;
  }
  try {
    takeReading(await readFeed());
  } catch (error) {
    hostLog.warn('[autoUpdater] the update feed could not be read', messageOf(error));
    // Asks again, because the connection may have been lost during the request. The user then sees
    // `offline` instead of a server error.
    failUpdate(isOnline() ? 'server' : 'offline');
  }
}
