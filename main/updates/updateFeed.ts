import { isPlainObject } from '../../common/isRecord';
import { compareSemver, parseSemver } from '../../common/semver';
import type { UpdateState } from '../../common/updateState';
import { hostNetwork } from '../network/hostNetwork';
import { updaterHost } from './updaterHost';

const READ_LIMIT_MS = 30_000;

type Fields = Record<string, unknown>;

const recordOf = (value: unknown): Fields => (isPlainObject(value) ? value : {});
const textOf = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');

export interface FeedEntry {
  version: string;
  /** Download address of the new version. Null on macOS, where Electron's own updater reads the feed. */
  address: string | null;
}

/** Downloads a JSON file. The time limit applies to the whole response, including its body. */
export async function fetchJson(address: string): Promise<unknown> {
  const response = await hostNetwork.fetch(address, {
    headers: { 'cache-control': 'no-cache' },
    signal: AbortSignal.timeout(READ_LIMIT_MS),
  });
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  return response.json();
}

const fileAddress = (name: string) => `${updaterHost.baseAddress.replace(/\/+$/, '')}/vuzirodez-desktop/${name}.json`;

export const feedAddress = (channel: NonNullable<UpdateState['channel']>): string =>
  fileAddress(`vuzirodez-desktop-${channel}`);
export const changelogAddress = (channel: NonNullable<UpdateState['channel']>): string =>
  fileAddress(`changelog-${channel}`);

const entryOf = (version: string, address: string | null): FeedEntry | null =>
  parseSemver(version) && address !== '' ? { version, address } : null;

/** Returns the version that the feed offers for this system. Null when there is none. */
export function pickFeedEntry(feed: unknown, platform: NodeJS.Platform, arch: string): FeedEntry | null {
  const { currentRelease, releases } = recordOf(feed);
  const release = recordOf(Array.isArray(releases) ? releases[0] : null);
  const addresses = recordOf(release.otherPlatforms);
  const released = textOf(currentRelease);
  switch (platform) {
    case 'darwin':
      return entryOf(textOf(recordOf(release.updateTo).version) || released, null);
    case 'win32': {
      const version = textOf(recordOf(release.otherPlatformOptions).windows_version) || released;
      const [plain, wide] = [textOf(addresses.windows), textOf(addresses.windows_64)];
      return entryOf(version, arch === 'x64' ? wide || plain : plain || wide);
    }
    case 'linux': {
      const address = textOf(addresses.linux);
      // The feed contains no version for Linux, so the version is read from the name of the installer file.
      return entryOf(/\d+\.\d+\.\d+/.exec(address.split('/').at(-1) ?? '')?.[0] ?? '', address);
    }
    default:
      return null;
  }
}

/** Returns the minimum version if this app is below it and the offered update isn't. Null otherwise. */
export function requiredVersionOf(feed: unknown, entry: FeedEntry | null, current: string): string | null {
  const minimum = textOf(recordOf(feed).minimumVersion);
  const isNeeded = compareSemver(current, minimum) === -1;
  const isReached = [0, 1].includes(compareSemver(entry?.version, minimum) ?? -1);
  return isNeeded && isReached ? minimum : null;
}
