import type { ScreencaptureNamespace, ZozuriNamespace } from './bridgeFallbacks';

export interface CpuInfo {
  model: string;
  speed: number;
}

export interface PlatformEnv {
  platform: string;
  isMac: boolean;
  isWindows: boolean;
  isLinux: boolean;
  /** "qa" marks the QA build. */
  buildEnv: string;
  /** What a problem report tells of the machine. */
  system?: { version: string; program: string; components: Record<string, string | undefined> };
}

// biome-ignore lint/suspicious/noExplicitAny: what an event carries is checked by its listener
export type IpcHandler = (...values: any[]) => void;
type Write = (...parts: unknown[]) => void;

/** All that the main page and the note windows see of the host. */
export interface BridgeApi {
  shell: {
    openExternal(address: string): Promise<void>;
    showItemInFolder(path: string): void;
  };
  clipboard: {
    writeText(text: string): Promise<void>;
    write(content: { text: string; html: string }): Promise<void>;
  };
  webUtils: {
    /** Empty for a file that lies nowhere on the disk. */
    getPathForFile(file: File): string;
    /** In the order of the files: for many, one question for all takes a fraction of the time. */
    getPathsForFiles(files: File[]): string[];
  };
  app: { getVersion(): string };
  paths: { homedir(): string };
  os: {
    type(): string;
    cpus(): CpuInfo[];
    totalmem(): number;
    machine(): string;
  };
  log: { info: Write; warn: Write; error: Write; debug: Write };
  /** The channels of `ALLOWED_CHANNELS`. */
  ipc: {
    send(channel: string, ...values: unknown[]): void;
    on(channel: string, handler: IpcHandler): () => void;
    invoke(channel: string, ...values: unknown[]): Promise<unknown>;
  };
  env: PlatformEnv;
  zozuri: ZozuriNamespace;
  screencapture: ScreencaptureNamespace;
}
