import type { ShortcutPlatform } from '../accelerators';

/** Shortcuts in the capture bar and in the note of the recorded meeting. */
export const captureAccelerators = { pause: 'CommandOrControl+Shift+P', stop: 'CommandOrControl+Return' } as const;

interface Press {
  key: string;
  metaKey: boolean;
  ctrlKey: boolean;
  altKey: boolean;
  shiftKey: boolean;
}

/** Returns the command for a key press. Null for keys without a command. */
export function captureCommandOf(press: Press, platform: ShortcutPlatform): keyof typeof captureAccelerators | null {
  const [command, other] = platform === 'darwin' ? [press.metaKey, press.ctrlKey] : [press.ctrlKey, press.metaKey];
  if (!command || other || press.altKey) return null;
  if (press.shiftKey) return press.key.toLowerCase() === 'p' ? 'pause' : null;
  return press.key === 'Enter' ? 'stop' : null;
}
