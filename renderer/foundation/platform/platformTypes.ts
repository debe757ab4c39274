/**
 * Describes split paths, processors, images and the runtime environment. It holds only types, so
 * nothing of it remains at run time.
 */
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

export interface BridgeImage {
  /**
   * The result is an image again, so calls can be chained, as in `image.resize({ width: 100
   * }).toDataURL()`.
   */
  resize(size: { width?: number; height?: number; quality?: 'good' | 'better' | 'best' }): BridgeImage;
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
  /** What a problem report tells of the machine. */
  system?: { version: string; program: string; components: Record<string, string | undefined> };
}
