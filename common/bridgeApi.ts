import type { ScreencaptureNamespace, ZozuriNamespace } from './bridgeFallbacks';

export interface PathParts {
  root: string;
  dir: string;
  base: string;
  ext: string;
  name: string;
}

export interface CpuInfo {
  model: string;
  speed: number;
}

export interface ImageSize {
  width?: number;
  height?: number;
  quality?: 'good' | 'better' | 'best';
}

export interface BridgeImage {
  resize(size: ImageSize): BridgeImage;
  /** In PNG format. */
  toDataURL(): string;
  isEmpty(): boolean;
  getSize(): { width: number; height: number };
}

export interface PlatformEnv {
  platform: string;
  isMac: boolean;
  isWindows: boolean;
  isLinux: boolean;
  nodeEnv: string;
  /** "qa" marks the QA build. */
  buildEnv: string;
  /** Details about the computer for problem reports. */
  system?: { version: string; program: string; components: Record<string, string | undefined> };
}

export const ALLOWED_APP_PATH_NAMES = [
  'home',
  'userData',
  'temp',
  'downloads',
  'desktop',
  'documents',
  'logs',
] as const;
export type AppPathName = (typeof ALLOWED_APP_PATH_NAMES)[number];

// biome-ignore lint/suspicious/noExplicitAny: each listener checks the values itself
export type IpcHandler = (...values: any[]) => void;
type Write = (...parts: unknown[]) => void;

export interface AudioCaptureNamespace {
  getStatus(): Promise<{
    supported: boolean;
    permission: string;
    meetingDetected: boolean;
    detectedApp: string | null;
  }>;
  requestPermission(kind?: unknown): Promise<string>;
  start(options?: { meetingId?: unknown; source?: string }): Promise<{ ok: boolean }>;
  stop(): Promise<{ ok: boolean; durationSec: number }>;
  openLiveNote(note?: unknown): void;
  onMeetingDetected(handler: IpcHandler): () => void;
  onLevel(handler: IpcHandler): () => void;
  onError(handler: IpcHandler): () => void;
}

/** The host's API for the main page and the note windows. */
export interface BridgeApi {
  shell: {
    openExternal(address: string): Promise<void>;
    /** Returns the system's error message, or an empty text when the file was opened. */
    openPath(path: string): Promise<string>;
    showItemInFolder(path: string): void;
  };
  clipboard: {
    writeText(text: string): Promise<void>;
    write(content: { text: string; html: string }): Promise<void>;
  };
  webUtils: {
    /** Empty for a file that isn't on the disk. */
    getPathForFile(file: File): string;
    /** Returns the paths in the order of the files. One call for many files is much faster than one call for each. */
    getPathsForFiles(files: File[]): string[];
  };
  nativeImage: {
    createFromPath(path: string): BridgeImage | null;
    createFromDataURL(address: string): BridgeImage | null;
    createEmpty(): BridgeImage | null;
  };
  app: { getVersion(): string; getName(): string; getPath(name: string): string };
  /** Path functions with the rules of the operating system. */
  paths: {
    homedir(): string;
    join(...segments: string[]): string;
    basename(path: string, suffix?: string): string;
    extname(path: string): string;
    dirname(path: string): string;
    parse(path: string): PathParts;
  };
  os: {
    type(): string;
    cpus(): CpuInfo[];
    totalmem(): number;
    machine(): string;
    userInfo(): { username: string };
    tmpdir(): string;
  };
  /** Access to files in the app-data and downloads folders only. */
  fs: {
    readFile(path: string, encoding?: string): Promise<string | Uint8Array>;
    writeFile(path: string, data: string | Uint8Array): Promise<void>;
    exists(path: string): Promise<boolean>;
    readdir(path: string): Promise<string[]>;
    unlink(path: string): Promise<void>;
    mkdir(path: string, options?: { recursive?: boolean }): Promise<void>;
  };
  log: {
    info: Write;
    warn: Write;
    error: Write;
    debug: Write;
    getLogFilePath(): string;
    getFileSize(): number;
    emptyFile(): void;
  };
  plist: { parse(xml: string): unknown; build(value: object): string };
  machineId: { get(): string; queryWindowsRegistry(): Promise<string | null> };
  /** Sends and receives messages, but only on the channels in `ALLOWED_CHANNELS`. */
  ipc: {
    send(channel: string, ...values: unknown[]): void;
    on(channel: string, handler: IpcHandler): () => void;
    invoke(channel: string, ...values: unknown[]): Promise<unknown>;
    removeListener(channel: string, handler: IpcHandler): void;
  };
  env: PlatformEnv;
  audioCapture: AudioCaptureNamespace;
  zozuri: ZozuriNamespace;
  screencapture: ScreencaptureNamespace;
}
