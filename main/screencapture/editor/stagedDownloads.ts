import { existsSync, mkdirSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { type DownloadItem, session } from 'electron';
import { moveIntoPlace } from '../../../common/host/moveIntoPlace';
import { temporaryPathFor } from '../../../common/host/replaceFile';
import { isStagedVideoName } from '../../../common/stagedVideo';
import { hostLog } from '../../hostLog';
import { lastPerson } from '../../signedInPerson';
import { unsavedFolder } from './stageRecording';

/** A page that was refused its download must not wait for ever. */
const LONGEST_START_MS = 15_000;

interface Arrival {
  path: Promise<string>;
  begin: (item: DownloadItem) => void;
}

/** Who made each recording that no editor has taken over yet. */
const makers = new Map<string, string | null>();

/** Who made a recording that was just handed over: somebody else may have signed in while it was on its way. */
export function takeMaker(path = ''): string | null {
  const maker = makers.get(path) ?? lastPerson();
  makers.delete(path);
  return maker;
}

/** The download and the page's question for it come by different ways, in either order. */
const arrivals = new Map<string, Arrival>();

function arrivalOf(name: string): Arrival {
  const known = arrivals.get(name);
  if (known) return known;
  const path = join(unsavedFolder(), name);
  makers.set(path, lastPerson());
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
      // Only a whole recording gets its own name: after a crash it opens from there.
      if (state === 'completed') return moveIntoPlace(temporary, path).then(() => resolve(path), reject);
      rm(temporary, { force: true }).catch(() => {});
      reject(new Error(`The recording could not be written (${state})`));
    });
  };
  const arrival = { path: whole, begin };
  arrivals.set(name, arrival);
  return arrival;
}

/** Puts recordings that pages hand over among the unsaved ones. */
export function receiveStagedVideos(): void {
  session.defaultSession.on('will-download', (_event, item) => {
    if (item.getURL().startsWith('blob:') && isStagedVideoName(item.getFilename())) {
      arrivalOf(item.getFilename()).begin(item);
    }
  });
}

/** A recording that an earlier run was handed; whoever left it there has its window again. */
export function leftVideo(name: string): { path: string } | null {
  const path = join(unsavedFolder(), name);
  return existsSync(path) ? { path } : null;
}

/** Where the recording of this name lies, once it is whole. */
export async function stagedVideo(name: string): Promise<{ path: string }> {
  try {
    return { path: await arrivalOf(name).path };
  } finally {
    arrivals.delete(name);
  }
}
