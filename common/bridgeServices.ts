import type { AppPathName, CpuInfo, ImageSize, PlatformEnv } from './bridgeApi';

/**
 * Channels between the main window's bridge and the host. The bridge is sandboxed, so the host does for it what a
 * sandbox can't do, such as reading files.
 */
export const bridgeServiceChannels = {
  /** Synchronous call with an operation's name and its arguments. Returns `{ value }`, or nothing when it failed. */
  call: 'bridge:call',
  /** Like `call`, but asynchronous. */
  request: 'bridge:request',
  /** Sends one line for the log, as a log level and the parts of the text. */
  log: 'bridge:log',
} as const;

/**
 * Prefix of the command-line argument that contains `HostFacts`. Requesting them from the host would delay the page's
 * start.
 */
export const HOST_FACTS_ARGUMENT = '--host-facts=';

/** Values that don't change while the app runs. */
export interface HostFacts {
  env: PlatformEnv;
  appVersion: string;
  appName: string;
  appPaths: Record<AppPathName, string>;
  logFile: string;
  osType: string;
  cpus: CpuInfo[];
  totalMemory: number;
  machine: string;
  username: string;
}

/**
 * Tells the host how to load and resize an image. The page gets only the size or the final result, never the full-size
 * image.
 */
export interface ImageRecipe {
  path?: string;
  dataUrl?: string;
  /** The sizes that the page has passed to `resize`, in the order of these calls. */
  sizes: ImageSize[];
}
