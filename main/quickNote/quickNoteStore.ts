/*
 * Loads and writes the JSON file with the settings of the quick note window and its unsaved notes.
 * A missing file gives an empty store, a read error gives an empty store marked `isUnread`, and
 * text that can't be parsed is moved aside. Writing doesn't check `isUnread`, so callers must do
 * that first.
 */
import { readFileSync, renameSync } from 'node:fs';
import type { Rectangle } from 'electron';
import { replaceFileSync } from '../../common/host/replaceFile';
import { isRecord } from '../../common/isRecord';
import { type PendingQuickNote, readPendingQuickNote } from '../../common/quickNotes';
import { hostLog } from '../hostLog';

export const MOST_PENDING = 500;

export interface QuickNoteStore {
  keepOnScreen: boolean;
  bounds: Rectangle | null;
  /** Notes that the main window has not saved yet, oldest first. */
  pending: PendingQuickNote[];
  /** True while the file with earlier notes can't be read. These notes would be lost if the file were overwritten. */
  isUnread?: true;
}

const emptyStore = (): QuickNoteStore => ({ keepOnScreen: false, bounds: null, pending: [] });

function readBounds(value: unknown): Rectangle | null {
  if (!isRecord(value)) return null;
  const { x, y, width, height } = value;
  // Only finite numbers pass, so the string "100" becomes null. A position of 0 is valid and is
  // therefore compared with null, while a width or height of 0 voids the whole rectangle.
  const [left, top, wide, high] = [x, y, width, height].map((side) => (Number.isFinite(side) ? Number(side) : null));
  if (left == null || top == null || !wide || !high || wide < 0 || high < 0) return null;
  return { x: Math.round(left), y: Math.round(top), width: Math.round(wide), height: Math.round(high) };
}

function parseQuickNoteStore(text: string): QuickNoteStore {
  const value: unknown = JSON.parse(text);
  if (!isRecord(value)) return emptyStore();
  const { keepOnScreen, bounds, pending } = value;
  const notes = (Array.isArray(pending) ? pending : []).flatMap((entry) => {
    const note = readPendingQuickNote(entry, () => new Date().toISOString());
    return note ? [note] : [];
  });
  // Notes are stored oldest first, so the negative slice keeps the newest ones. Of 503 entries,
  // the first three are dropped.
  return { keepOnScreen: keepOnScreen === true, bounds: readBounds(bounds), pending: notes.slice(-MOST_PENDING) };
}

export function loadStore(path: string): QuickNoteStore {
  let text: string;
  try {
    text = readFileSync(path, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return emptyStore();
    hostLog.warn('[quickNote] the store could not be read for now', error);
    return { ...emptyStore(), isUnread: true };
  }
  try {
    const store = parseQuickNoteStore(text);
    if (store.pending.length > 0) {
      hostLog.info(`[quickNote] ${store.pending.length} quick note(s) waiting to be filed`);
    }
    return store;
  } catch {
    try {
      // The time in the new name keeps files that were moved aside earlier from being replaced.
      renameSync(path, `${path}.unreadable-${Date.now()}`);
    } catch {
      // If the damaged file can't be renamed, the next write replaces it.
    }
    hostLog.warn('[quickNote] the store could not be read — moved aside, starting empty');
    return emptyStore();
  }
}

export function writeQuickNoteStore(path: string, store: QuickNoteStore): void {
  try {
    replaceFileSync(path, JSON.stringify({ v: 1, ...store }));
  } catch (error) {
    // The error stops here, so callers go on with the store in memory, and their next write
    // contains everything again.
    hostLog.warn('[quickNote] could not write the store — held in memory until the next write', error);
  }
}
