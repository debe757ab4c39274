import type { AppPathName, CpuInfo, ImageSize, PlatformEnv } from './bridgeApi';

/**
 * Channels through which the main window's bridge asks the host for things that its sandbox forbids, such as reading
 * files.
 */
export const bridgeServiceChannels = {
  /** Synchronous call with an operation's name and its arguments. Returns `{ value }`, or nothing when it failed. */
  call: 'bridge:call',
  /** Asynchronous call with an operation's name and its arguments. */
  request: 'bridge:request',
  /** Writes a line to the log. Sent with the log level and the text. */
  log: 'bridge:log',
} as const;

/**
 * Prefix of the command-line argument that contains `HostFacts`. Requesting them from the host would delay the page's
 * start.
 */
export const HOST_FACTS_ARGUMENT = '--host-facts=';

/** Facts about the app and the computer that don't change while the app runs. */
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
 * Tells the host how to load and resize an image, so that the full-size image isn't sent to the page only to be
 * resized.
 */
export interface ImageLoadRequest {
  path?: string;
  dataUrl?: string;
  /** The arguments of the page's `resize` calls, in order. */
  sizes: ImageSize[];
}
