import { existsSync, mkdirSync, readdirSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { app } from 'electron';
import { moveIntoPlaceSync } from '../../common/host/moveIntoPlace';
import { hostLog } from '../hostLog';
import { hostOnlyFolder } from '../hostOnlyFolder';
import { rewriteDatabase } from './rewriteDatabase';

/** This file stands there from a sign-out until the traces of the person have gone. */
const markPath = () => join(hostOnlyFolder(), 'erase-deleted');

/** What the page deletes of a person stays in the browser's files: these are written anew once the browser has ended. */
export function eraseDeletedLater(): void {
  mkdirSync(dirname(markPath()), { recursive: true });
  writeFileSync(markPath(), '');
}

/** The databases behind `localStorage`, `sessionStorage` and `indexedDB`. */
function databaseFolders(): string[] {
  const values = join(app.getPath('userData'), 'Local Storage');
  if (!existsSync(values)) return [];
  const profile = dirname(realpathSync(values));
  const records = join(profile, 'IndexedDB');
  const names = existsSync(records) ? readdirSync(records).map((name) => name.replace(/\.earlier$/, '')) : [];
  return [
    join(profile, 'Local Storage', 'leveldb'),
    join(profile, 'Session Storage'),
    ...[...new Set(names)].filter((name) => name.endsWith('.leveldb')).map((name) => join(records, name)),
  ];
}

/**
 * Former versions moved a database away, and the folder with its new files into its place, and may have been ended in between.
 * While the new files still wait, whatever stands in that place was begun by a browser that found nothing.
 */
function endFormerExchange(folder: string): void {
  const [earlier, fresh] = [`${folder}.earlier`, `${folder}.fresh`];
  if (existsSync(earlier) && (existsSync(fresh) || !existsSync(folder))) {
    rmSync(folder, { recursive: true, force: true });
    moveIntoPlaceSync(earlier, folder);
  }
  for (const rest of [fresh, earlier]) rmSync(rest, { recursive: true, force: true });
}

/** Only while no browser runs: before the first window opens, and once the last has gone. */
export function eraseDeleted(): void {
  if (!existsSync(markPath())) return;
  let isDone = true;
  const attempt = (folder: string, erase: () => void) => {
    try {
      erase();
    } catch (error) {
      // Tried again after the next run.
      isDone = false;
      hostLog.warn(`[eraseDeleted] ${folder}:`, (error as Error).message);
    }
  };
  for (const folder of databaseFolders()) {
    attempt(folder, () => {
      endFormerExchange(folder);
      rewriteDatabase(folder);
    });
  }
  // It was cleared at the sign-out, but answers that were on their way then came into it afterwards.
  const cache = join(app.getPath('userData'), 'Cache');
  if (existsSync(cache)) attempt(cache, () => rmSync(realpathSync(cache), { recursive: true, force: true }));
  if (isDone) rmSync(markPath(), { force: true });
}
