import type { CpuInfo, PlatformEnv } from './bridgeApi';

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
  homeFolder: string;
  osType: string;
  cpus: CpuInfo[];
  totalMemory: number;
  machine: string;
}
