import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { app } from 'electron';

const WORKLET = join('renderer', 'zozuriCaptureWorklet.js');

/**
 * Returns the URL of the script that records audio on a separate thread of the main page. Null when the script wasn't
 * built.
 */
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
