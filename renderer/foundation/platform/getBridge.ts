import type { ScreencaptureNamespace, ZozuriNamespace } from '../../../common/bridgeFallbacks';
import { KV } from '../KV';
import type { BridgeImage, CpuInfo, PathParts, PlatformEnv } from './platformTypes';

type Send = (...parts: unknown[]) => void;

/** What the host gives the page, as far as the page uses it. Only `platform` and the file logger call it. */
export interface Bridge {
  shell: {
    openExternal(address: string): Promise<void>;
    openPath(path: string): Promise<string>;
    showItemInFolder(path: string): void;
  };
  clipboard: { writeText(text: string): Promise<void>; write(content: { text: string; html: string }): Promise<void> };
  webUtils: { getPathForFile(file: File): string };
  nativeImage: {
    createFromPath(path: string): BridgeImage | null;
    createFromDataURL(address: string): BridgeImage | null;
    createEmpty(): BridgeImage | null;
  };
  app: { getVersion(): string; getName(): string; getPath(name: string): string };
  paths: {
    homedir(): string;
    join(...parts: string[]): string;
    basename(path: string, extension?: string): string;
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
  log: { error: Send; warn: Send; info: Send; debug: Send; getLogFilePath(): string };
  machineId: { get(): string; queryWindowsRegistry(): Promise<string | null> };
  ipc: {
    send(channel: string, ...values: unknown[]): void;
    on(channel: string, handler: IpcHandler): () => void;
    invoke(channel: string, ...values: unknown[]): Promise<unknown>;
    removeListener(channel: string, handler: IpcHandler): void;
  };
  env: PlatformEnv;
  zozuri: ZozuriNamespace;
  screencapture: ScreencaptureNamespace;
}

// biome-ignore lint/suspicious/noExplicitAny: what an event carries is checked by its listener
export type IpcHandler = (...values: any[]) => void;

/** Looked up at every call, so that a bridge installed late is still found; absent in the browser build. */
export function getBridge(): Bridge | undefined {
  return KV.api ?? (globalThis as { KV_API?: Bridge }).KV_API;
}
