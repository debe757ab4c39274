import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { app } from 'electron';

const FOLDER = '_zozuriPanel';

/**
 * Returns the path of a page that the host provides for the meeting assistant. Its folder differs between development
 * and an installed app.
 */
export function resolveHostZozuriHtmlPath(fileName: string): string {
  const own = join(dirname(dirname(fileURLToPath(import.meta.url))), 'panel', fileName);
  try {
    const root = app.getAppPath();
    const folders = [join(root, 'dist'), root, join(root, 'src'), join(dirname(root), 'src')];
    const places = folders.map((folder) => join(folder, FOLDER, fileName));
    return places.find((path) => existsSync(path)) ?? own;
  } catch {
    return own;
  }
}
