import type { BaseWindow } from 'electron';

/** The X server's number of a window; 0 for one that is not there yet. */
export function nativeId(window: BaseWindow): number {
  return window.getNativeWindowHandle().readUInt32LE();
}
