import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { app } from 'electron';

const WORKLET = join('renderer', 'zozuriCaptureWorklet.js');

/** The script in which the main page hears sound apart from all else that it does; null where it isn't built. */
export function resolveCaptureWorkletUrl(): string | null {
  try {
    const library = dirname(dirname(fileURLToPath(import.meta.url)));
    const places = [join(app.getAppPath(), 'dist', WORKLET), join(library, WORKLET)];
    const found = places.find((path) => existsSync(path));
    return found ? pathToFileURL(found).href : null;
  } catch {
    return null;
  }
}
