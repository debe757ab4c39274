import { createHash, randomUUID } from 'node:crypto';
import { constants, watch } from 'node:fs';
import { copyFile, lstat, mkdir, readdir, rm } from 'node:fs/promises';
import os from 'node:os';
import { basename, dirname, join } from 'node:path';
import type { WorkingCopy } from '../../../common/driveHostRecords';
import { isEditableName, isLockName } from '../../../common/editableFiles';
import { hostLog } from '../../hostLog';
import { hostTranslator } from '../../hostTranslator';
import { isPathInside } from '../../screencapture/saving/captureFolders';
import { downloadWorkingCopy } from './downloadWorkingCopy';
import { hashFile } from './hashFile';
import { isFileMissing, type StoredCopy, WorkingCopyIndex } from './workingCopyIndex';
import { workingFileName } from './workingFileName';

/** Milliseconds to wait before a changed file is checked, because programs save a file in several steps. */
const SETTLE_MS = 500;
const isStagedName = (name: string) => /^upload-[\da-f-]+\.part$/.test(name);
/** True for a file that can be the working copy, or a document that the user has saved beside it. */
const isDocument = (name: string) => isEditableName(name) && !isLockName(name);
/**
 * True when two file names are the same. File systems encode accented letters in two different ways, so the names must
 * be normalised before they are compared.
 */
const isSameName = (one: string, other: string) => one.normalize() === other.normalize();

/** A version of a drive file that can be downloaded. */
interface OfferedVersion {
  driveId: string;
  itemId: string;
  name: string;
  versionId: string;
  url: string;
  size: number;
}

/**
 * The temporary copy that is uploaded instead of the working copy itself, so that the user can keep editing the working
 * copy.
 */
export interface StagedFile {
  path: string;
  hash: string;
  size: number;
  mtimeMs: number;
}

/**
 * Finds the file of a working copy. Updates `filePath` if the user has renamed the file, for example in the title bar
 * of a program. A file with the original name takes precedence, because some programs rename the old file to a backup
 * when they save. Returns false for a folder or a link. Rejects when the file is missing.
 */
async function findFile(copy: StoredCopy): Promise<boolean> {
  const folder = dirname(copy.filePath);
  const names = (await readdir(folder)).filter(isDocument);
  const name = names.find((each) => isSameName(each, copy.name)) ?? (names.length === 1 ? names[0] : undefined);
  if (name) copy.filePath = join(folder, name);
  return (await lstat(folder)).isDirectory() && (await lstat(copy.filePath)).isFile();
}

/**
 * Deletes a working copy with its folder. If the user has saved documents under other names in this folder, they stay,
 * because programs suggest this folder for "Save As". The lock files then stay too. On Windows, those of open documents
 * can't be deleted.
 */
async function deleteFiles({ filePath }: StoredCopy): Promise<void> {
  const folder = dirname(filePath);
  const names = (await readdir(folder).catch(() => [])).filter((name) => !isLockName(name));
  const stays = (name: string) => isEditableName(name) && !isSameName(name, basename(filePath));
  const deleted = names.some(stays) ? names.filter((name) => !stays(name)).map((name) => join(folder, name)) : [folder];
  for (const path of deleted) await rm(path, { recursive: true, force: true });
}

/** The drive files that an account edits in programs on this computer. Each one has its own folder. */
export class WorkingCopyStore {
  private readonly folder: string;
  private readonly index: WorkingCopyIndex;
  private readonly watches = new Map<string, () => void>();
  private copies: StoredCopy[] = [];
  private isClosed = false;

  constructor(
    userData: string,
    accountKey: string,
    private readonly changed: () => void,
  ) {
    const account = createHash('sha256').update(accountKey).digest('hex');
    this.folder = join(userData, 'DriveWorkingCopies', account);
    this.index = new WorkingCopyIndex(this.folder);
  }

  async load(): Promise<void> {
    const listed = await this.index.read();
    const found = await Promise.all(listed.map((copy) => this.reopen(copy)));
    this.copies = found.filter((copy) => copy !== null);
    for (const copy of this.copies) this.observe(copy);
    const startOfComputer = Date.now() - os.uptime() * 1000;
    const isLeftBehind = ({ replacedAt }: StoredCopy) => replacedAt !== undefined && replacedAt < startOfComputer;
    for (const copy of this.copies.filter(isLeftBehind)) await this.discardUnused(copy);
    await this.persist();
    this.changed();
  }

  /** Checks a working copy from an earlier run. Returns null when its file no longer exists. */
  private async reopen(copy: StoredCopy): Promise<StoredCopy | null> {
    try {
      if (!(await findFile(copy))) return null;
      const folder = dirname(copy.filePath);
      // Deletes temporary copies that are left over because the app ended during an upload.
      for (const name of (await readdir(folder)).filter(isStagedName)) await rm(join(folder, name), { force: true });
      return { ...copy, changed: (await hashFile(copy.filePath)) !== copy.hash };
    } catch (error) {
      if (isFileMissing(error)) return null;
      return { ...copy, changed: true, error: hostTranslator.__('drive_host_copy_unreadable') };
    }
  }

  /**
   * Returns the copies that the page shows. A copy that was replaced by a newer version is included only if it has
   * changes or an error.
   */
  snapshot = (): WorkingCopy[] =>
    this.copies
      .filter(({ replacedAt, changed, error }) => !replacedAt || changed || error)
      .map(({ filePath, hash, replacedAt, ...copy }) => copy);

  /**
   * Saves the list of copies. An error, such as a full disk, is only logged: the copies still exist, and the next
   * change writes the whole list again.
   */
  private persist = (): Promise<void> =>
    this.index.save(this.copies).catch((error) => hostLog.warn('[Drive/copies] Their list is not written', error));

  get(id: string): StoredCopy {
    const copy = this.copies.find((each) => each.id === id);
    if (copy && isPathInside(this.folder, copy.filePath) && isEditableName(copy.name)) return copy;
    throw new Error(hostTranslator.__('drive_host_copy_missing'));
  }

  /** True when deleting the copies would lose work of the user. */
  async holdsWork(): Promise<boolean> {
    for (const copy of this.copies) await this.inspect(copy);
    const inUse = await Promise.all(this.copies.map((copy) => this.isInUse(copy)));
    return inUse.includes(true);
  }

  /** True when the copy has changes, can't be read, or is open in a program that may have unsaved changes. */
  private async isInUse({ changed, error, filePath }: StoredCopy): Promise<boolean> {
    if (changed || error) return true;
    const names = await readdir(dirname(filePath)).catch(() => []);
    return names.some(isLockName);
  }

  /**
   * Returns the working copy of a file. Downloads the file if there is no copy, if the user has deleted or moved the
   * copy, or if it is outdated but neither changed nor open in a program.
   */
  async create(version: OfferedVersion, mostBytes: number): Promise<StoredCopy> {
    const { driveId, itemId, versionId } = version;
    if (!isEditableName(version.name)) throw new Error('This file type cannot be opened for local editing.');
    const existing = this.copies.find((copy) => copy.driveId === driveId && copy.itemId === itemId && !copy.replacedAt);
    if (!existing) return this.download(version, mostBytes);
    if (await findFile(existing).catch((error) => !isFileMissing(error))) {
      if (existing.baseVersionId === versionId || existing.status === 'uploading') return existing;
      await this.inspect(existing);
      if (await this.isInUse(existing)) {
        await this.mark(existing.id, 'conflict', hostTranslator.__('drive_host_copy_outdated'));
        return existing;
      }
    }
    const newest = await this.download(version, mostBytes);
    existing.replacedAt = Date.now();
    await this.persist();
    this.changed();
    return newest;
  }

  private async download(version: OfferedVersion, mostBytes: number): Promise<StoredCopy> {
    const { driveId, itemId, versionId, url, size } = version;
    const id = randomUUID();
    const name = workingFileName(this.folder, version.name);
    const filePath = join(this.folder, id, name);
    if (!isPathInside(this.folder, filePath) || !isEditableName(name)) throw new Error('Invalid document name.');
    try {
      await mkdir(dirname(filePath), { recursive: true, mode: 0o700 });
      await downloadWorkingCopy({ url, filePath, mostBytes, size });
      const hash = await hashFile(filePath);
      // If the user has signed out during the download, the copy must not be added any more.
      if (this.isClosed) throw new Error('The account changed.');
      const state = { changed: false, status: 'ready', error: null } as const;
      const copy: StoredCopy = { id, driveId, itemId, name, baseVersionId: versionId, filePath, hash, ...state };
      this.copies.push(copy);
      // Without an entry in the list of working copies, the next start would not find this copy.
      await this.index.save(this.copies);
      this.observe(copy);
      this.changed();
      return copy;
    } catch (error) {
      this.copies = this.copies.filter((copy) => copy.id !== id);
      await rm(dirname(filePath), { recursive: true, force: true });
      throw error;
    }
  }

  async mark(id: string, status: WorkingCopy['status'], error: string | null): Promise<void> {
    Object.assign(this.get(id), { status, error });
    await this.persist();
    this.changed();
  }

  private observe(copy: StoredCopy): void {
    let timer: NodeJS.Timeout | undefined;
    const fail = (error: string) => {
      copy.error = error;
      this.changed();
    };
    const inspect = () => this.inspect(copy).catch(() => fail(hostTranslator.__('drive_host_copy_unreadable')));
    try {
      const watcher = watch(dirname(copy.filePath), (_event, name) => {
        if (name && !isDocument(name)) return;
        clearTimeout(timer);
        timer = setTimeout(inspect, SETTLE_MS);
      });
      watcher.on('error', () => fail(hostTranslator.__('drive_host_copy_unwatched')));
      this.watches.set(copy.id, () => {
        clearTimeout(timer);
        watcher.close();
      });
    } catch {
      fail(hostTranslator.__('drive_host_copy_unwatched'));
    }
  }

  private unwatch(id: string): void {
    this.watches.get(id)?.();
    this.watches.delete(id);
  }

  /** Checks whether the user has changed the working copy since its version was downloaded or uploaded. */
  private async inspect(copy: StoredCopy): Promise<void> {
    let found: Pick<WorkingCopy, 'error'> & Partial<WorkingCopy>;
    try {
      if (!(await findFile(copy))) throw new Error('not a file');
      const hash = await hashFile(copy.filePath);
      found = { changed: hash !== copy.hash, error: null };
    } catch {
      found = { error: hostTranslator.__('drive_host_copy_endangered') };
    }
    // If the copy was deleted or the user has signed out during the check, the result isn't needed any more.
    if (this.isClosed || !this.copies.includes(copy)) return;
    Object.assign(copy, found);
    await this.persist();
    this.changed();
  }

  async stage(copy: StoredCopy): Promise<StagedFile> {
    if (!(await findFile(copy).catch(() => false))) throw new Error(hostTranslator.__('drive_host_copy_unavailable'));
    const path = join(dirname(copy.filePath), `upload-${randomUUID()}.part`);
    try {
      await copyFile(copy.filePath, path, constants.COPYFILE_EXCL | constants.COPYFILE_FICLONE);
      const { size, mtimeMs } = await lstat(path);
      return { path, hash: await hashFile(path), size, mtimeMs };
    } catch (error) {
      await rm(path, { force: true });
      throw error;
    }
  }

  /**
   * Called when a working copy was uploaded as a new version. If the user has edited the copy during the upload, it
   * still counts as changed.
   */
  async finish(id: string, hash: string, versionId: string | null): Promise<void> {
    const copy = this.get(id);
    const baseVersionId = versionId ?? copy.baseVersionId;
    Object.assign(copy, { hash, status: 'ready', error: null, note: '', baseVersionId });
    try {
      copy.changed = (await hashFile(copy.filePath)) !== hash;
    } catch {
      copy.changed = true;
      copy.error = hostTranslator.__('drive_host_copy_file_gone');
    }
    await this.persist();
    this.changed();
  }

  async discard(id: string): Promise<void> {
    const copy = this.get(id);
    this.unwatch(id);
    try {
      await deleteFiles(copy);
    } catch (error) {
      this.observe(copy);
      throw error;
    }
    this.copies = this.copies.filter((each) => each !== copy);
    await this.persist();
    this.changed();
  }

  /**
   * Called on sign-out to delete the working copies. Without `discardAll`, copies that are changed, unreadable or open
   * in a program are kept for the next sign-in.
   */
  async signout(discardAll: boolean): Promise<void> {
    for (const copy of [...this.copies]) {
      await this.inspect(copy);
      if (discardAll) await this.discard(copy.id);
      else await this.discardUnused(copy);
    }
    this.close();
  }

  private async discardUnused(copy: StoredCopy): Promise<void> {
    if (await this.isInUse(copy)) return;
    // Deleting fails when a program has locked the file. The working copy is then kept.
    await this.discard(copy.id).catch((error) => hostLog.warn('[Drive/copies] A copy stays', error));
  }

  close(): void {
    this.isClosed = true;
    for (const id of [...this.watches.keys()]) this.unwatch(id);
  }
}
