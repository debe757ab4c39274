import { sep } from 'node:path';
import { fileURLToPath } from 'node:url';

/**
 * Decides which files pages can read. Chromium lets a page from a file read either all files or not even its own
 * modules. So Chromium allows all files, and this class limits pages to the folders of the app and of the opened pages,
 * and to single files. The limit also applies to frames and images, because a page can read their content.
 */
export class FileAccess {
  private readonly folders = new Set<string>();
  private readonly files = new Set<string>();

  allow(folder: string): void {
    this.folders.add(folder.endsWith(sep) ? folder : folder + sep);
  }

  /** Lets pages read a single file, for example an image that the host wants to show. */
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
