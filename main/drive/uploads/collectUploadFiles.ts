import { lstat, readdir } from 'node:fs/promises';
import { basename, join, resolve } from 'node:path';
import { isLockName } from '../../../common/editableFiles';
import { hostTranslator } from '../../hostTranslator';

/** A local file to upload. If its size or modification time changes, the upload fails. */
export interface UploadFile {
  path: string;
  name: string;
  /** For example plans/2025/a.txt if the folder "plans" was chosen. Only the name if the file itself was chosen. */
  relativePath: string;
  size: number;
  mtimeMs: number;
}

/** Files that file managers create in folders. They are not uploaded. */
const SKIPPED_FILE_NAMES: readonly string[] = ['.ds_store', 'thumbs.db', 'desktop.ini'];

const MOST_FILES = 10_000;
const MOST_WAITING = 100_000;
const DEEPEST = 64;

interface Entry {
  path: string;
  relativePath: string;
  depth: number;
}

function refuse(relativePath: string): never {
  throw new Error(`${relativePath}: ${hostTranslator.__('drive_host_file_unreadable')}`);
}

const isSkipped = (name: string) => SKIPPED_FILE_NAMES.includes(name.toLowerCase()) || isLockName(name);

/** Returns the files at these paths and in all their subfolders. Symbolic links are skipped. */
export async function collectUploadFiles(paths: readonly string[], limit = MOST_FILES): Promise<UploadFile[]> {
  const files: UploadFile[] = [];
  const seen = new Set<string>();
  const waiting: Entry[] = paths
    .map((path) => ({ path: resolve(path), relativePath: basename(resolve(path)), depth: 0 }))
    .reverse();
  for (let entry = waiting.pop(); entry; entry = waiting.pop()) {
    const { path, relativePath, depth } = entry;
    const name = basename(path);
    if (seen.has(path) || isSkipped(name)) continue;
    seen.add(path);
    const facts = await lstat(path).catch(() => refuse(relativePath));
    if (facts.isDirectory()) {
      if (depth >= DEEPEST) throw new Error(hostTranslator.__('drive_host_folder_deep'));
      for (const child of (await readdir(path).catch(() => refuse(relativePath))).reverse())
        waiting.push({ path: join(path, child), relativePath: `${relativePath}/${child}`, depth: depth + 1 });
      if (waiting.length > MOST_WAITING) throw new Error(hostTranslator.__('drive_host_folder_large'));
    } else if (facts.isFile()) {
      // macOS can store "ü" as two characters. Searches wouldn't find such a name, and a file with the same name from
      // another computer wouldn't become a new version.
      const sent = { name: name.normalize(), relativePath: relativePath.normalize() };
      files.push({ path, ...sent, size: facts.size, mtimeMs: facts.mtimeMs });
      if (files.length > limit) throw new Error(hostTranslator.__('drive_host_too_many'));
    }
  }
  return files;
}
