import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';

/**
 * The app's root folder, which contains `package.json`. It is found from the path of this file, so that modules can use
 * it without Electron.
 */
export const appRoot: string = findAppRoot(dirname(fileURLToPath(import.meta.url)));
export const resourcesFolder: string = join(appRoot, 'resources');
/** The build output: the host, the pages, the preload scripts and the environment file. */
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

/** The origin of the development server that serves the pages. Empty in a shipped build. */
export function devOrigins(): string[] {
  const address = process.env.RENDERER_DEV_URL;
  return address ? [new URL(address).origin] : [];
}
