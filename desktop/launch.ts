/**
 * Starts an application on this layer: `node launch.js <application folder> [arguments]`. The application imports
 * `electron`; here that name is the layer itself.
 */
import { readFileSync } from 'node:fs';
import { register } from 'node:module';
import { join, resolve } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { app } from './index';

const launcher = fileURLToPath(import.meta.url);
const layer = new URL('./index.js', import.meta.url).href;
const [, , folderArgument = '.', ...values] = process.argv;
const folder = resolve(folderArgument);

const hook = `export async function resolve(name, context, next) {
  return name === 'electron' ? { url: ${JSON.stringify(layer)}, shortCircuit: true } : next(name, context);
}`;
register(`data:text/javascript,${encodeURIComponent(hook)}`);

/** Switches that are Chromium's and not the application's. */
const chromiumSwitch = /^--(remote-debugging-port|ignore-certificate-errors-spki-list|host-resolver-rules|lang)=(.*)$/;
for (const value of values) {
  const match = chromiumSwitch.exec(value);
  if (match) app.commandLine.appendSwitch(match[1] as string, match[2]);
}

// As for any application started from its folder: the program, the folder, then what the person gave.
process.argv = [process.execPath, folder, ...values.filter((value) => !chromiumSwitch.test(value))];
process.env.DESKTOP_LAUNCHER = launcher;
Object.assign(process, { resourcesPath: join(folder, 'resources') });

app.openFolder(folder);
const { main } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
await import(pathToFileURL(join(folder, main)).href);
await app.start();
