import { sep } from 'node:path';
import { fileURLToPath } from 'node:url';

/**
 * Limits pages to the folders and files that they may read. Chromium can't do this itself: it lets a page read either
 * all files or not even its own modules.
 */
export class FileAccess {
  private readonly folders = new Set<string>();
  private readonly files = new Set<string>();

  allow(folder: string): void {
    this.folders.add(folder.endsWith(sep) ? folder : folder + sep);
  }

  /** Lets pages read a single file, for example a video that the user edits. */
  allowFile(path: string): void {
    this.files.add(path);
  }

  allows(url: string): boolean {
    try {
      const path = fileURLToPath(url);
      return this.files.has(path) || [...this.folders].some((folder) => path.startsWith(folder));
    } catch {
      return false;
    }
  }
}
