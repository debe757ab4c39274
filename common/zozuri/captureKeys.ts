import type { ShortcutPlatform } from '../accelerators';

/** Work in the capture bar and in the note that a meeting is recorded into. */
export const captureAccelerators = { pause: 'CommandOrControl+Shift+P', stop: 'CommandOrControl+Return' } as const;

interface Press {
  key: string;
  metaKey: boolean;
  ctrlKey: boolean;
  altKey: boolean;
  shiftKey: boolean;
}

/** What a key press asks of the running capture; null when it is meant for something else. */
export function captureCommandOf(press: Press, platform: ShortcutPlatform): keyof typeof captureAccelerators | null {
  const [command, other] = platform === 'darwin' ? [press.metaKey, press.ctrlKey] : [press.ctrlKey, press.metaKey];
  if (!command || other || press.altKey) return null;
  if (press.shiftKey) return press.key.toLowerCase() === 'p' ? 'pause' : null;
  return press.key === 'Enter' ? 'stop' : null;
}
