import { readFile, rename } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { z } from 'zod';
import type { WorkingCopy } from '../../../common/driveHostRecords';
import { isEditableName } from '../../../common/editableFiles';
import { replaceFileSync } from '../../../common/host/replaceFile';
import { hostLog } from '../../hostLog';

/** A working copy with some additional fields that only the host needs. */
export interface StoredCopy extends WorkingCopy {
  filePath: string;
  /** SHA-256 of the version `baseVersionId`. If the file has another hash, the user has changed it. */
  hash: string;
  /**
   * Time at which a newer version replaced this copy. The copy is kept until the user signs out or the computer
   * restarts, because a program may still have it open and save changes to it.
   */
  replacedAt?: number;
}

const storedCopySchema = z.object({
  id: z.string().regex(/^[\da-f-]{36}$/),
  driveId: z.string(),
  itemId: z.string(),
  name: z.string().refine(isEditableName),
  baseVersionId: z.string(),
  filePath: z.string().refine((path) => isEditableName(basename(path))),
  hash: z.string(),
  changed: z.boolean().catch(true),
  replacedAt: z.number().optional(),
  note: z.string().optional(),
});

export const isFileMissing = (error: unknown): boolean =>
  ['ENOENT', 'ENOTDIR'].includes((error as NodeJS.ErrnoException | null)?.code ?? '');

/** The list of an account's working copies, stored as a file in their folder. */
export class WorkingCopyIndex {
  private readonly path: string;

  constructor(private readonly folder: string) {
    this.path = join(folder, 'index.json');
  }

  /**
   * Returns the saved list of working copies. Entries with an unexpected path are dropped, because the app opens and
   * deletes the files in this list.
   */
  async read(): Promise<StoredCopy[]> {
    const text = await readFile(this.path, 'utf8').catch((error) => {
      if (isFileMissing(error)) return '[]';
      throw error;
    });
    let entries: unknown;
    try {
      entries = JSON.parse(text);
    } catch {
      entries = null;
    }
    if (!Array.isArray(entries)) {
      await this.setAside();
      return [];
    }
    return entries.flatMap((entry) => {
      const { data } = storedCopySchema.safeParse(entry);
      if (!data || data.filePath !== join(this.folder, data.id, basename(data.filePath))) return [];
      return [{ ...data, status: 'ready' as const, error: null }];
    });
  }

  /**
   * Renames a damaged list of working copies, because the next save would overwrite it. The files in the list are kept.
   */
  private async setAside(): Promise<void> {
    const aside = join(this.folder, `index-damaged-${Date.now()}.json`);
    await rename(this.path, aside);
    hostLog.error(`[Drive/copies] The list of working copies was damaged and is kept as ${aside}`);
  }

  async save(copies: readonly StoredCopy[]): Promise<void> {
    replaceFileSync(this.path, JSON.stringify(copies));
  }
}
