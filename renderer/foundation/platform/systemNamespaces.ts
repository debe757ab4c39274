/*
 * Wraps the system functions of the bridge so that they can also be called without one, when they
 * return an empty string, list or object, zero, null or nothing. The functions look the bridge up
 * for each call, so they work as soon as it is installed. Only `env` is a plain value, which is
 * set once when the module loads.
 */
import type { BridgeImage, CpuInfo, PathParts, PlatformEnv } from '../../../common/bridgeApi';
import { getBridge } from './getBridge';

export const shell = {
  // Because the function is `async`, callers get a promise even without a bridge, and an exception
  // thrown by the bridge becomes a rejection.
  openExternal: async (address: string): Promise<void> => getBridge()?.shell.openExternal(address),
  openPath: async (path: string): Promise<string> => getBridge()?.shell.openPath(path) ?? '',
  showItemInFolder: (path: string): void => getBridge()?.shell.showItemInFolder(path),
};

export const clipboard = {
  writeText: async (text: string): Promise<void> => getBridge()?.clipboard.writeText(text),
  write: async (content: { text: string; html: string }): Promise<void> => getBridge()?.clipboard.write(content),
};

export const webUtils = {
  getPathForFile: (file: File): string => getBridge()?.webUtils.getPathForFile(file) ?? '',
  // Without a bridge there is still one entry for each file, so that indexes match: two files give
  // `['', '']`.
  getPathsForFiles: (files: File[]): string[] => getBridge()?.webUtils.getPathsForFiles(files) ?? files.map(() => ''),
};

export const nativeImage = {
  // Null means that there is no bridge or that it returned no image, so callers must check before
  // they use the result.
  createFromPath: (path: string): BridgeImage | null => getBridge()?.nativeImage.createFromPath(path) ?? null,
  createFromDataURL: (address: string): BridgeImage | null =>
    getBridge()?.nativeImage.createFromDataURL(address) ?? null,
  createEmpty: (): BridgeImage | null => getBridge()?.nativeImage.createEmpty() ?? null,
};

export const app = {
  getVersion: (): string => getBridge()?.app.getVersion() ?? '',
  getName: (): string => getBridge()?.app.getName() ?? '',
  getPath: (name: string): string => getBridge()?.app.getPath(name) ?? '',
};

/**
 * The defaults for `paths.parse`, which make sure that each part is a string even without a
 * bridge.
 */
const noParts: PathParts = { root: '', dir: '', base: '', ext: '', name: '' };

export const paths = {
  homedir: (): string => getBridge()?.paths.homedir() ?? '',
  join: (...parts: string[]): string => getBridge()?.paths.join(...parts) ?? '',
  basename: (path: string, extension?: string): string => getBridge()?.paths.basename(path, extension) ?? '',
  extname: (path: string): string => getBridge()?.paths.extname(path) ?? '',
  dirname: (path: string): string => getBridge()?.paths.dirname(path) ?? '',
  // Parts from the bridge override the defaults. Spreading undefined adds nothing, so without a
  // bridge the defaults remain.
  parse: (path: string): PathParts => ({ ...noParts, ...getBridge()?.paths.parse(path) }),
};

export const os = {
  type: (): string => getBridge()?.os.type() ?? '',
  cpus: (): CpuInfo[] => getBridge()?.os.cpus() ?? [],
  totalmem: (): number => getBridge()?.os.totalmem() ?? 0,
  machine: (): string => getBridge()?.os.machine() ?? '',
  userInfo: (): { username: string } => getBridge()?.os.userInfo() ?? { username: '' },
  tmpdir: (): string => getBridge()?.os.tmpdir() ?? '',
};

export const machineId = {
  get: (): string => getBridge()?.machineId.get() ?? '',
  queryWindowsRegistry: async (): Promise<string | null> => getBridge()?.machineId.queryWindowsRegistry() ?? null,
};

/**
 * Derives the environment from the global `process` if there is one. Without it, as in a browser,
 * the platform is empty and all three system flags are false.
 */
function envWithoutBridge(): PlatformEnv {
  const runtime = (globalThis as { process?: { platform?: string; env?: Record<string, string | undefined> } }).process;
  // A `process` that doesn't name its platform counts as Linux. The empty string is only for a
  // missing `process`.
  const platform = runtime ? (runtime.platform ?? 'linux') : '';
  return {
    platform,
    isMac: platform === 'darwin',
    isWindows: platform === 'win32',
    isLinux: platform === 'linux',
    nodeEnv: runtime ? 'production' : '',
    buildEnv: runtime?.env?.ZEDER ?? '',
  };
}

/**
 * Evaluated once, so a bridge that is installed after this module has loaded doesn't change it.
 */
export const env: PlatformEnv = getBridge()?.env ?? envWithoutBridge();
