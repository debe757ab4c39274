import { sep } from 'node:path';
import { fileURLToPath } from 'node:url';

/** What a page may show of any file, but not read. */
const shownOnly = new Set(['Document', 'Image', 'Media', 'Font', 'Stylesheet', 'TextTrack']);

/**
 * Chromium lets `file:` pages read either every file or not even their own modules. They get the first, and this rule
 * takes it back: scripts, workers and requests reach only the folders of the application and of its opened pages.
 */
export class FileAccess {
  private readonly folders = new Set<string>();

  allow(folder: string): void {
    this.folders.add(folder.endsWith(sep) ? folder : folder + sep);
  }

  allows(url: string, resourceType: string): boolean {
    if (shownOnly.has(resourceType)) return true;
    try {
      const path = fileURLToPath(url);
      return [...this.folders].some((folder) => path.startsWith(folder));
    } catch {
      return false;
    }
  }
}
