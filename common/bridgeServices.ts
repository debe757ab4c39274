import type { AppPathName, CpuInfo, ImageSize, PlatformEnv } from './bridgeApi';

/** Between the main window's bridge, which is sandboxed, and the host, which does for it what a sandbox can't. */
export const bridgeServiceChannels = {
  /** Synchronous: an operation's name and its values; answers `{ value }`, or nothing when it failed. */
  call: 'bridge:call',
  /** The same, with a pending answer. */
  request: 'bridge:request',
  /** A level and the parts of one line. */
  log: 'bridge:log',
} as const;

/** Begins the value among the bridge's arguments that holds `HostFacts`: a page that had to ask would start later. */
export const HOST_FACTS_ARGUMENT = '--host-facts=';

/** What doesn't change while the application runs. */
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

/** How to come by an image: only its size or its finished picture crosses to the page, never the full-size one. */
export interface ImageRecipe {
  path?: string;
  dataUrl?: string;
  /** Applied in turn. */
  sizes: ImageSize[];
}
