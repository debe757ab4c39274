import { existsSync, mkdirSync, readdirSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { app } from 'electron';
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
  const names = existsSync(records) ? readdirSync(records) : [];
  return [
    join(profile, 'Local Storage', 'leveldb'),
    join(profile, 'Session Storage'),
    ...names.filter((name) => name.endsWith('.leveldb')).map((name) => join(records, name)),
  ];
}

/** Only while no browser runs: before the first window opens, and once the last has gone. */
export function eraseDeleted(): void {
  if (!existsSync(markPath())) return;
  let isDone = true;
  for (const folder of databaseFolders()) {
    try {
      rewriteDatabase(folder);
    } catch (error) {
      // Tried again after the next run.
      isDone = false;
      hostLog.warn(`[eraseDeleted] ${folder}:`, (error as Error).message);
    }
  }
  if (isDone) rmSync(markPath(), { force: true });
}
