import type { FileFilter } from 'electron';

/**
 * Returns the `filters` of a save dialog for a file. With them, the dialog adds the extension if the user types a new
 * name without it. Otherwise, no program could open the saved file.
 */
export function fileTypeFilter(fileName: string): FileFilter[] {
  const extension = /[^.]\.([a-z\d]*[a-z][a-z\d]*)$/i.exec(fileName)?.[1];
  return extension ? [{ name: extension.toUpperCase(), extensions: [extension] }] : [];
}
