import type { CpuInfo, PlatformEnv } from '../../../common/bridgeApi';
import { getBridge } from './getBridge';

export const shell = {
  openExternal: async (address: string): Promise<void> => getBridge()?.shell.openExternal(address),
  showItemInFolder: (path: string): void => getBridge()?.shell.showItemInFolder(path),
};

export const clipboard = {
  writeText: async (text: string): Promise<void> => getBridge()?.clipboard.writeText(text),
  write: async (content: { text: string; html: string }): Promise<void> => getBridge()?.clipboard.write(content),
};

export const webUtils = {
  getPathForFile: (file: File): string => getBridge()?.webUtils.getPathForFile(file) ?? '',
  getPathsForFiles: (files: File[]): string[] => getBridge()?.webUtils.getPathsForFiles(files) ?? files.map(() => ''),
};

export const app = { getVersion: (): string => getBridge()?.app.getVersion() ?? '' };

export const paths = { homedir: (): string => getBridge()?.paths.homedir() ?? '' };

export const os = {
  type: (): string => getBridge()?.os.type() ?? '',
  cpus: (): CpuInfo[] => getBridge()?.os.cpus() ?? [],
  totalmem: (): number => getBridge()?.os.totalmem() ?? 0,
  machine: (): string => getBridge()?.os.machine() ?? '',
};

function envWithoutBridge(): PlatformEnv {
  const runtime = (globalThis as { process?: { platform?: string; env?: Record<string, string | undefined> } }).process;
  const platform = runtime ? (runtime.platform ?? 'linux') : '';
  return {
    platform,
    isMac: platform === 'darwin',
    isWindows: platform === 'win32',
    isLinux: platform === 'linux',
    buildEnv: runtime?.env?.ZEDER ?? '',
  };
}

/** Fixed when the page loads. */
export const env: PlatformEnv = getBridge()?.env ?? envWithoutBridge();
