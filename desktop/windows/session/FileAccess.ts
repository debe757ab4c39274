import { sep } from 'node:path';
import { fileURLToPath } from 'node:url';

/**
 * Decides which files pages can read. Chromium lets `file:` pages read either all files or not even their own modules.
 * So they may read all, and this class limits them to the folders of the app and of its opened pages, and to single
 * files. The limit also applies to frames and images, because a page can read their content.
 */
export class FileAccess {
  private readonly folders = new Set<string>();
  private readonly files = new Set<string>();

  allow(folder: string): void {
    this.folders.add(folder.endsWith(sep) ? folder : folder + sep);
  }

  /** For single files that the host lets a page show. */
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
