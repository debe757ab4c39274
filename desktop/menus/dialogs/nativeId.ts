import type { BaseWindow } from 'electron';

/** Returns the window's ID on the X server. 0 if the window isn't open yet. */
export function nativeId(window: BaseWindow): number {
  return window.getNativeWindowHandle().readUInt32LE();
}
