import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';

/**
 * The application's root, the folder of `package.json`: above the built host as well as above its source. Found from this
 * file and not asked of the shell, so that modules which use it load without one.
 */
export const appRoot: string = findAppRoot(dirname(fileURLToPath(import.meta.url)));
export const resourcesFolder: string = join(appRoot, 'resources');
/** Where the built host lies, with the pages, the bridges and the environment file. */
export const hostFolder: string = join(appRoot, 'dist');

function findAppRoot(folder: string): string {
  const above = dirname(folder);
  return existsSync(join(folder, 'package.json')) || above === folder ? folder : findAppRoot(above);
}

export function splashPage(brandKey: string): string {
  return join(hostFolder, 'splash', `${brandKey}.html`);
}

export function mainPageUrl(): string {
  return process.env.RENDERER_DEV_URL || pathToFileURL(join(hostFolder, 'app.html')).href;
}

export function mainBridgePath(): string {
  return join(hostFolder, 'bridge', 'mainWindowBridge.js');
}

/** The origin of the page's development server; none in a shipped build. */
export function devOrigins(): string[] {
  const address = process.env.RENDERER_DEV_URL;
  return address ? [new URL(address).origin] : [];
}
