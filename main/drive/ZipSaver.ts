/*
 * Lets the user choose where a zip goes, downloads it there and can show it in the file manager.
 * `choose` keeps the path in memory and returns a random ID with the file's base name, so later
 * calls name the zip by ID and not by path. `save` works only with an ID that is still remembered,
 * reports its percentage through the callback given to the constructor, and can be stopped by
 * `cancel` while it runs.
 */
import { randomUUID } from 'node:crypto';
import { basename, join } from 'node:path';
import { app, type BrowserWindow, dialog, shell } from 'electron';
import type { ZipDestination } from '../../common/driveHostRecords';
import { isAllowedDriveUrl } from '../../common/isAllowedDriveUrl';
import { askOnce } from '../askOnce';
import { ChosenPath } from '../downloads/ChosenPath';
import { downloadToFile, type FileDownload } from '../downloads/downloadToFile';
import { fileTypeFilter } from '../downloads/fileTypeFilter';
import { hostLog } from '../hostLog';
import { redactForLog } from '../redactForLog';
import { safeFileName } from '../safeFileName';

const MOST_DESTINATIONS = 100;
/** Characters (bytes on Linux) of a name without its ".zip". File systems allow 255 in all. */
const LONGEST_NAME = 251;

/**
 * The cut to 251 characters leaves room for ".zip" within 255. A name such as "a.ZIP" already
 * counts as a zip and stays as it is.
 */
function zipFileName(name: unknown): string {
  const safe = safeFileName(name, LONGEST_NAME);
  return /\.zip$/i.test(safe) ? safe : `${safe}.zip`;
}

const reasonOf = (error: unknown) => redactForLog((error as Error | null)?.message ?? error);

export class ZipSaver {
  /**
   * The paths at which the user wants to save zip files, keyed by ID. When there are too many, the oldest path is
   * forgotten.
   */
  private readonly destinations = new Map<string, ChosenPath>();
  private readonly saving = new Map<string, FileDownload>();

  constructor(private readonly tellProgress: (id: string, percent: number) => void) {}

  isSaving = (): boolean => this.saving.size > 0;

  async choose(win: BrowserWindow, name: string): Promise<ZipDestination | null> {
    const chosen = await askOnce(name, () =>
      dialog.showSaveDialog(win, {
        defaultPath: join(app.getPath('downloads'), zipFileName(name)),
        filters: fileTypeFilter(zipFileName(name)),
        properties: ['createDirectory', 'showOverwriteConfirmation'],
      }),
    );
    if (!chosen || chosen.canceled || !chosen.filePath) return null;
    const { filePath } = chosen;
    const id = randomUUID();
    this.destinations.set(id, new ChosenPath(filePath));
    // A Map lists its keys in insertion order, so the oldest go first. IDs whose download is
    // running are passed over: with 101 entries and the first being saved, the second is deleted.
    for (const old of [...this.destinations.keys()]) {
      if (this.destinations.size <= MOST_DESTINATIONS) break;
      if (!this.saving.has(old)) this.destinations.delete(old);
    }
    return { id, name: basename(filePath) };
  }

  async save(id: string, url: string): Promise<{ saved: boolean }> {
    const destination = this.destinations.get(id);
    if (!destination) throw new Error('Choose where to save this zip first.');
    if (!isAllowedDriveUrl(url)) throw new Error('This download address is not allowed.');
    // No `await` separates this check from `saving.set`, so two calls with the same ID can't both
    // start a download.
    if (this.saving.has(id)) throw new Error('This zip is already being saved.');
    const download = downloadToFile({
      url,
      destination: destination.path,
      finalPath: destination.avoidNewFile,
      mayFollow: isAllowedDriveUrl,
      onProgress: (percent) => this.tellProgress(id, percent),
      onCleanupError: (error) => hostLog.error(`[Drive/zip] Temporary file cleanup: ${reasonOf(error)}`),
    });
    this.saving.set(id, download);
    try {
      const saved = await download.done;
      this.tellProgress(id, saved ? 100 : 0);
      if (saved) hostLog.info('[Drive/zip] Saved');
      return { saved };
    } catch (error) {
      this.tellProgress(id, 0);
      hostLog.error(`[Drive/zip] Save failed: ${reasonOf(error)}`);
      throw new Error('The zip could not be saved.');
    } finally {
      // Only the running download is dropped. The destination stays, so the same ID can be saved
      // again or revealed.
      this.saving.delete(id);
    }
  }

  cancel = (id: string): void => this.saving.get(id)?.cancel();

  reveal(id: string): void {
    const destination = this.destinations.get(id);
    if (!destination) throw new Error('This zip was not saved on this computer.');
    shell.showItemInFolder(destination.path);
  }

  /**
   * Entries in `saving` are removed by each `save` as it ends, so `isSaving` can stay true for a
   * moment after this.
   */
  clear(): void {
    for (const download of this.saving.values()) download.cancel();
    this.destinations.clear();
  }
}
