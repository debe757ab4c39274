import { setTimeout as wait } from 'node:timers/promises';
import { app, type NativeImage, nativeImage } from 'electron';
import type { LibraryLog } from '../libraryLog';

type Request = [log: Pick<LibraryLog, 'info'>, dockIconPath: string | undefined, context?: string];

const LONGEST_SHOW_MS = 3000;

let isRunning = false;
/** The newest that came while another ran. */
let waiting: Request | null = null;
let icon: { path: string; image: NativeImage | null } | null = null;

/** macOS takes the application's icon out of the dock when a floating window shows or goes; this puts it back. */
export function reassertDockIcon(...request: Request): void {
  if (process.platform !== 'darwin' || !app.dock) return;
  if (isRunning) {
    waiting = request;
    return;
  }
  if (isIconVisible()) return;
  isRunning = true;
  void showIcon(...request).finally(() => {
    isRunning = false;
    const next = waiting;
    waiting = null;
    if (next) reassertDockIcon(...next);
  });
}

async function showIcon(...[log, dockIconPath, context = 'toast window']: Request): Promise<void> {
  try {
    app.setActivationPolicy('regular');
  } catch {
    // The dock may still take the icon.
  }
  const image = readIcon(dockIconPath);
  try {
    await Promise.race([app.dock?.show(), wait(LONGEST_SHOW_MS, undefined, { ref: false })]);
    if (image) app.dock?.setIcon(image);
    log.info(`[zozuri] re-asserted macOS dock icon after ${context}${image ? '' : ' (no host icon supplied)'}`);
  } catch {
    // A dock that can't be repaired is left as it is.
  }
}

function isIconVisible(): boolean {
  try {
    return app.dock?.isVisible() ?? true;
  } catch {
    return true;
  }
}

function readIcon(path: string | undefined): NativeImage | null {
  if (!path) return null;
  if (icon?.path !== path) icon = { path, image: readImage(path) };
  return icon.image;
}

function readImage(path: string): NativeImage | null {
  try {
    const image = nativeImage.createFromPath(path);
    return image.isEmpty() ? null : image;
  } catch {
    return null;
  }
}
