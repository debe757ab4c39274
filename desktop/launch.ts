/**
 * Starts an application on this layer: `node launch.js <application folder> [arguments]`. The application imports
 * `electron`; here that name is the layer itself.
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

// As for any application started from its folder: the program, the folder, then what the person gave.
process.argv = [process.execPath, folder, ...values];
Object.assign(process, { resourcesPath: join(folder, 'resources') });
app.commandLine.addFrom(values);
app.openFolder(folder, fileURLToPath(import.meta.url));

// As for pages: names below `localhost` mean this machine, also where the system's resolver doesn't know them.
const { lookup } = dns;
const lookupAsPages = (name: string, ...values: unknown[]) =>
  Reflect.apply(lookup, dns, [/\.localhost$/i.test(name) ? 'localhost' : name, ...values]);
Object.assign(dns, { lookup: lookupAsPages });

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => app.quitOnSignal());
process.on('uncaughtException', (error) => {
  // An application with a listener of its own deals with it there. Either way it goes on.
  if (process.listenerCount('uncaughtException') === 1) console.error('Uncaught Exception:', error);
});
// The application goes on without a window, until it is quit.
setInterval(() => {}, 2 ** 30);

const themeIsKnown = nativeTheme.followSystem();
const screenIsKnown = screen.start();
// Without its display nobody can see the application any more, or quit it.
void connectX11().then((display) => display?.onClosed(() => app.exit(1)));
try {
  const { main = 'index.js' } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
  await import(pathToFileURL(join(folder, main)).href);
  // The first window opens in the right colours.
  await themeIsKnown;
  await screenIsKnown;
  await app.start();
} catch (error) {
  console.error('The application could not be loaded:', error);
  app.exit(1);
}
