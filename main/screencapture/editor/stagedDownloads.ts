import { existsSync, mkdirSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { type DownloadItem, session } from 'electron';
import { moveIntoPlace } from '../../../common/host/moveIntoPlace';
import { temporaryPathFor } from '../../../common/host/replaceFile';
import { isStagedVideoName } from '../../../common/stagedVideo';
import { hostLog } from '../../hostLog';
import { lastUserKey } from '../../signedInUserKey';
import { unsavedFolder } from './stageRecording';

/** Time limit for a download to start. A blocked download would otherwise never settle. */
const LONGEST_START_MS = 15_000;

interface Arrival {
  path: Promise<string>;
  begin: (item: DownloadItem) => void;
}

/** The user who made each recording, keyed by its path. The entry is removed when an editor opens the recording. */
const makers = new Map<string, string | null>();

/** Returns the user who made the recording. They may have signed out since. */
export function takeRecordingOwner(path = ''): string | null {
  const maker = makers.get(path) ?? lastUserKey();
  makers.delete(path);
  return maker;
}

/**
 * Recordings that pages send as downloads, keyed by file name. An entry is added when the download begins or when the
 * page asks for the path, whichever comes first.
 */
const arrivals = new Map<string, Arrival>();

function arrivalOf(name: string): Arrival {
  const known = arrivals.get(name);
  if (known) return known;
  const path = join(unsavedFolder(), name);
  makers.set(path, lastUserKey());
  let [resolve, reject] = [(_path: string) => {}, (_error: Error) => {}];
  const whole = new Promise<string>((done, fail) => {
    [resolve, reject] = [done, fail];
  });
  whole.catch(() => {});
  const timer = setTimeout(() => reject(new Error('The recording did not arrive')), LONGEST_START_MS);
  const begin = (item: DownloadItem) => {
    clearTimeout(timer);
    mkdirSync(dirname(path), { recursive: true });
    const temporary = temporaryPathFor(path);
    item.setSavePath(temporary);
    item.once('done', (_event, state) => {
      const bytes = item.getReceivedBytes();
      hostLog.info('[screencapture:editor] staged recording', { filePath: path, bytes, state });
      // Only a complete recording gets its final name, because files with that name reopen after a crash.
      if (state === 'completed') return moveIntoPlace(temporary, path).then(() => resolve(path), reject);
      rm(temporary, { force: true }).catch(() => {});
      reject(new Error(`The recording could not be written (${state})`));
    });
  };
  const arrival = { path: whole, begin };
  arrivals.set(name, arrival);
  return arrival;
}

/** Saves the recordings that pages send as downloads. They are stored with the unsaved work. */
export function receiveStagedVideos(): void {
  session.defaultSession.on('will-download', (_event, item) => {
    if (item.getURL().startsWith('blob:') && isStagedVideoName(item.getFilename())) {
      arrivalOf(item.getFilename()).begin(item);
    }
  });
}

/**
 * Returns a recording that the host already has from an earlier run, so that the page doesn't send it again. Null if
 * there is none.
 */
export function findStagedVideo(name: string): { path: string } | null {
  const path = join(unsavedFolder(), name);
  return existsSync(path) ? { path } : null;
}

/** Waits until the page has sent the recording, and returns the path of its file. */
export async function stagedVideo(name: string): Promise<{ path: string }> {
  try {
    return { path: await arrivalOf(name).path };
  } finally {
    arrivals.delete(name);
  }
}
