/**
 * Starts an app on our implementation of the Electron API: `node launch.js <app folder> [arguments]`. The app's imports
 * of `electron` resolve to `desktop/index.ts`.
 */
import dns from 'node:dns';
import { readFileSync } from 'node:fs';
import { register } from 'node:module';
import { join, resolve } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { app, nativeTheme, screen } from './index';
import { connectX11 } from './x11/connectX11';

const layer = new URL('./index.js', import.meta.url).href;
const [, , folderArgument = '.', ...values] = process.argv;
const folder = resolve(folderArgument);

const hook = `export async function resolve(name, context, next) {
  return name === 'electron' ? { url: ${JSON.stringify(layer)}, shortCircuit: true } : next(name, context);
}`;
register(`data:text/javascript,${encodeURIComponent(hook)}`);

// The same order as in Electron: the program, the app's folder, then the arguments from the command line.
process.argv = [process.execPath, folder, ...values];
Object.assign(process, { resourcesPath: join(folder, 'resources') });
app.commandLine.addFrom(values);
app.openFolder(folder, fileURLToPath(import.meta.url));

// Resolves every name that ends in `.localhost` to this machine, as Chromium does for pages. Some systems don't do
// this.
const { lookup } = dns;
const lookupAsPages = (name: string, ...values: unknown[]) =>
  Reflect.apply(lookup, dns, [/\.localhost$/i.test(name) ? 'localhost' : name, ...values]);
Object.assign(dns, { lookup: lookupAsPages });

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => app.quitOnSignal());
process.on('uncaughtException', (error) => {
  // As in Electron, the app keeps running after an uncaught error. The error is logged here only if the app doesn't
  // listen for uncaught errors itself.
  if (process.listenerCount('uncaughtException') === 1) console.error('Uncaught Exception:', error);
});
// Keeps the process running without a window until the app quits.
setInterval(() => {}, 2 ** 30);

const themeIsKnown = nativeTheme.followSystem();
const screenIsKnown = screen.start();
// When the connection to the display is lost, the user can neither see the app nor quit it. So the app ends itself.
void connectX11().then((display) => display?.onClosed(() => app.exit(1)));
try {
  const { main = 'index.js' } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
  await import(pathToFileURL(join(folder, main)).href);
  // Waits for the desktop's theme, so that the first window opens in the right colours.
  await themeIsKnown;
  await screenIsKnown;
  await app.start();
} catch (error) {
  console.error('The application could not be loaded:', error);
  app.exit(1);
}
