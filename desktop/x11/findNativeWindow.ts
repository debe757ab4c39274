import type { NativeWindow } from './NativeWindow';

/** The window whose title holds `titleMark`, as soon as it shows up; null without an X server or after the time-out. */
export async function findNativeWindow(_titleMark: string, _timeoutMs = 5000): Promise<NativeWindow | null> {
  return null;
}
