import { existsSync } from 'node:fs';
import { join, parse } from 'node:path';

/**
 * Lower-case paths that the user has chosen for downloads that aren't complete yet. The save dialog doesn't warn the user
 * who chooses such a path for another file, because nothing exists there yet.
 */
const reserved = new Set<string>();

/** Returns the chosen path, or one such as "Plan (1).pdf" while another download is reserving the chosen path. */
export function reservePath(chosen: string): string {
  const { dir, name, ext } = parse(chosen);
  let path = chosen;
  for (let count = 1; reserved.has(path.toLowerCase()) || (path !== chosen && existsSync(path)); count++)
    path = join(dir, `${name} (${count})${ext}`);
  reserved.add(path.toLowerCase());
  return path;
}

/** Called when a download to this path has ended. */
export function releasePath(path: string): void {
  reserved.delete(path.toLowerCase());
}
