import { sep } from 'node:path';
import { fileURLToPath } from 'node:url';

/**
 * Chromium lets `file:` pages read either every file or not even their own modules. They get the first, and this rule
 * takes it back: a page reaches only the folders of the application and of its opened pages, and
 * single files. What a page shows it can read as well: a frame with a folder's list, a picture on a canvas.
 */
export class FileAccess {
  private readonly folders = new Set<string>();
  private readonly files = new Set<string>();

  allow(folder: string): void {
    this.folders.add(folder.endsWith(sep) ? folder : folder + sep);
  }

  /** For what the host gives a page to show. */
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
