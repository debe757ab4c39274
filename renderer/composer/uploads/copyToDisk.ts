import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { localPathOf } from '../attachments/makeAttachmentPreview';
import { createUuid } from '../createUuid';

type Failed = (failure: unknown) => void;

interface DiskFile extends FileSystemFileEntry {
  createWriter(done: (writer: DiskWriter) => void, failed: Failed): void;
  remove(done: () => void, failed: Failed): void;
}

interface DiskWriter {
  onwriteend: () => void;
  onerror: Failed;
  readonly error: unknown;
  write(content: Blob): void;
  /**
   * Stops writing. This also calls `onwriteend`, as if the copy were complete, so callers must check whether the upload
   * was cancelled.
   */
  abort(): void;
}

interface DiskFolder extends FileSystemDirectoryEntry {
  removeRecursively(done: () => void, failed: Failed): void;
}

/**
 * Chromium's older file system API. Unlike the files of the newer API, its files are uploaded from disk and not from
 * memory.
 */
type OpenDisk = (kind: 0, bytes: number, done: (disk: { root: DiskFolder }) => void, failed: Failed) => void;

const LARGEST_FROM_MEMORY = 1 << 18;
const create = { create: true };

let emptied: Promise<DiskFolder> | undefined;

/** Returns the folder for copied files, after deleting copies that a crash has left behind. */
async function emptyFolder(): Promise<DiskFolder> {
  const { webkitRequestFileSystem: open } = globalThis as unknown as { webkitRequestFileSystem: OpenDisk };
  const { root } = await new Promise<{ root: DiskFolder }>((done, failed) => open(0, 2 ** 30, done, failed));
  const folder = () =>
    new Promise<DiskFolder>((done, failed) =>
      root.getDirectory('uploads', create, (entry) => done(entry as DiskFolder), failed),
    );
  const earlier = await folder();
  await new Promise<void>((done, failed) => earlier.removeRecursively(done, failed));
  return folder();
}

/**
 * On Linux, uploading a large file from memory is slow or fails. A file that isn't on disk, for example a pasted one,
 * is therefore copied there first. Null when no copy is needed, or when copying fails.
 */
export async function copyToDisk(
  file: File,
  onStart: (writing: Pick<DiskWriter, 'abort'>) => void,
): Promise<{ file: File; drop: () => void } | null> {
  if (!platform.env.isLinux || file.size <= LARGEST_FROM_MEMORY || localPathOf(file)) return null;
  let drop = () => {};
  try {
    emptied ??= emptyFolder();
    const folder = await emptied;
    const entry = await new Promise<DiskFile>((done, failed) =>
      folder.getFile(createUuid(), create, (made) => done(made as DiskFile), failed),
    );
    drop = () =>
      entry.remove(
        () => {},
        () => {},
      );
    const writer = await new Promise<DiskWriter>((done, failed) => entry.createWriter(done, failed));
    await new Promise<void>((done, failed) => {
      writer.onerror = () => failed(writer.error);
      writer.onwriteend = done;
      writer.write(file);
      onStart(writer);
    });
    return { file: await new Promise<File>((done, failed) => entry.file(done, failed)), drop };
  } catch (failure) {
    // If copying fails, for example because the disk is full, the file is still uploaded from memory.
    log.error('[fileUpload/copyToDisk]', failure);
    drop();
    return null;
  }
}
