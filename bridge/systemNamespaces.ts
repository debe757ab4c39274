/*
 * Builds the bridge's shell, clipboard, file, app, path and system namespaces. Work is passed to
 * the host through `requestHost`, `callHost` or `invokeHost`, while facts such as the app version
 * are read from `hostFacts`. Clipboard content, files and names of app paths are checked here
 * first, and refused input is logged instead of thrown. Files take one extra step: their paths are
 * reported to the host before the page receives them.
 */
import { webUtils } from 'electron';
import { ALLOWED_APP_PATH_NAMES, type AppPathName, type BridgeApi, type PathParts } from '../common/bridgeApi';
import { callHost, hostFacts, requestHost } from './hostServices';
import { invokeHost } from './invokeHost';
import { safeCall, safeLogError } from './safeCall';

const done = async () => {};

export const shellNamespace: BridgeApi['shell'] = {
  openExternal: (address) => requestHost('shell.openExternal', done, address),
  openPath: (path) => requestHost('shell.openPath', async () => '', path),
  showItemInFolder(path) {
    // The method returns nothing, so the page can't handle a rejection. Without this `catch`, a
    // failure would be an unhandled rejection.
    requestHost('shell.showItemInFolder', done, path).catch((error) => safeLogError('shell.showItemInFolder', error));
  },
};

export const clipboardNamespace: BridgeApi['clipboard'] = {
  async writeText(text) {
    if (typeof text !== 'string') return safeLogError('clipboard.writeText', 'refused non-string text');
    await safeCall('clipboard.writeText', () => invokeHost('clipboard:writeText', text), done);
  },
  async write(content) {
    // With `?? {}`, null content reaches the check below and is refused there, instead of throwing
    // while it is destructured.
    const { text, html } = content ?? {};
    if (typeof text !== 'string' || typeof html !== 'string') {
      return safeLogError('clipboard.write', 'refused non-string text or html');
    }
    // Sends a new object, so other properties of `content` don't reach the host.
    await safeCall('clipboard.write', () => invokeHost('clipboard:write', { text, html }), done);
  },
};

type ReadPaths = (files: File[]) => string[];
/**
 * Our implementation of Electron in `desktop/` can return the paths of many files at once. Electron itself needs a call
 * for each file.
 */
const { getPathsForFiles: readPaths = (files) => files.map((file) => webUtils.getPathForFile(file)) } =
  webUtils as typeof webUtils & { getPathsForFiles?: ReadPaths };

/**
 * Returns the paths of files that the user has chosen or dropped. Also reports them to the host, which then lets the
 * page access these files.
 */
function givenPaths(files: File[]): string[] {
  const paths = readPaths(files);
  // A file that isn't on disk has an empty path. For '/a/x.png' and '', the host is told only of
  // the first, but both are returned, so that each path keeps the index of its file.
  const given = paths.filter(Boolean);
  if (given.length > 0) callHost('files.given', undefined, ...given);
  return paths;
}

const isFile = (file: unknown) => typeof file === 'object' && file !== null;

export const webUtilsNamespace: BridgeApi['webUtils'] = {
  getPathForFile(file) {
    if (isFile(file))
      return safeCall(
        'webUtils.getPathForFile',
        () => givenPaths([file])[0] ?? '',
        () => '',
      );
    safeLogError('webUtils.getPathForFile', 'refused non-File');
    return '';
  },
  getPathsForFiles(files) {
    // An empty array passes this check and gives an empty result. If the call fails, the fallback
    // has one empty string for each file, so that indexes still match.
    if (Array.isArray(files) && files.every(isFile))
      return safeCall(
        'webUtils.getPathsForFiles',
        () => givenPaths(files),
        () => files.map(() => ''),
      );
    safeLogError('webUtils.getPathsForFiles', 'refused non-Files');
    return [];
  },
};

export const appNamespace: BridgeApi['app'] = {
  getVersion: () => hostFacts.appVersion,
  getName: () => hostFacts.appName,
  getPath(name) {
    // Only listed names are looked up, so an unknown one gives an empty string and a log entry
    // instead of undefined.
    if (ALLOWED_APP_PATH_NAMES.includes(name as AppPathName)) return hostFacts.appPaths[name as AppPathName];
    safeLogError('app.getPath', `refused name: ${name}`);
    return '';
  },
};

const noParts: PathParts = { root: '', dir: '', base: '', ext: '', name: '' };

export const pathsNamespace: BridgeApi['paths'] = {
  homedir: () => hostFacts.appPaths.home,
  join: (...segments) => callHost('paths.join', '', ...segments),
  basename: (path, suffix) => callHost('paths.basename', '', path, suffix),
  extname: (path) => callHost('paths.extname', '', path),
  dirname: (path) => callHost('paths.dirname', '', path),
  parse: (path) => callHost('paths.parse', noParts, path),
};

export const osNamespace: BridgeApi['os'] = {
  type: () => hostFacts.osType,
  cpus: () => hostFacts.cpus,
  totalmem: () => hostFacts.totalMemory,
  machine: () => hostFacts.machine,
  userInfo: () => ({ username: hostFacts.username }),
  tmpdir: () => hostFacts.appPaths.temp,
};
