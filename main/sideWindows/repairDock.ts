import { setTimeout as wait } from 'node:timers/promises';
import { app, type NativeImage, nativeImage } from 'electron';
import { resolveDockIconPath } from '../applicationIcons';
import { appendTraceLine } from '../diagnostics/windowRaiseTrace';

const LONGEST_SHOW_MS = 3000;

let isRepairing = false;
let isWantedAgain = false;
let icon: { path: string; image: NativeImage } | null = null;

/**
 * macOS can remove the app's icon from the dock when a floating window appears or disappears. This restores the icon.
 */
export function repairDock(): void {
  if (process.platform !== 'darwin' || !app.dock) return;
  if (isRepairing) {
    isWantedAgain = true;
    return;
  }
  if (isIconVisible()) return;
  appendTraceLine('[window-raise] dock-repair');
  quietly(() => app.setActivationPolicy('regular'));
  isRepairing = true;
  void showIcon().finally(() => {
    isRepairing = false;
    if (!isWantedAgain) return;
    isWantedAgain = false;
    repairDock();
  });
}

function isIconVisible(): boolean {
  try {
    return app.dock?.isVisible() ?? true;
  } catch {
    return true;
  }
}

async function showIcon(): Promise<void> {
  const image = dockIcon();
  try {
    await Promise.race([app.dock?.show(), wait(LONGEST_SHOW_MS, undefined, { ref: false })]);
  } catch {
    // If `show` fails, `setIcon` below may still bring the icon back.
  }
  if (image) quietly(() => app.dock?.setIcon(image));
}

function dockIcon(): NativeImage | null {
  const path = resolveDockIconPath();
  if (!path) return null;
  if (icon?.path !== path) icon = { path, image: nativeImage.createFromPath(path) };
  return icon.image.isEmpty() ? null : icon.image;
}

function quietly(work: () => void): void {
  try {
    work();
  } catch {
    // Errors are ignored, because the app also works without its dock icon.
  }
}
