import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { app, type NativeImage, nativeImage } from 'electron';
import { hostFolder } from './startup/hostPaths';

/** Searches several folders, because the icon's place differs between a run from source and an installed app. */
export function resolveDockIconPath(): string | null {
  const folders = [...appFolders(), dirname(hostFolder), dirname(dirname(hostFolder))];
  return folders.map((folder) => join(folder, 'resources', '512x512.png')).find((path) => existsSync(path)) ?? null;
}

function appFolders(): string[] {
  try {
    return [app.getAppPath(), dirname(app.getAppPath())];
  } catch {
    return [];
  }
}

export function windowIconPath(resources: string, platform = process.platform): string {
  return join(resources, platform === 'win32' ? 'icon.ico' : '256x256.png');
}

export function trayIconImage(resources: string, platform = process.platform): NativeImage {
  const own = { darwin: 'trayTemplate.png', win32: 'icon.ico' }[platform as string];
  const image = own ? nativeImage.createFromPath(join(resources, own)) : null;
  if (image && !image.isEmpty()) {
    // A template image adapts to the colour of the macOS menu bar.
    if (platform === 'darwin') image.setTemplateImage(true);
    return image;
  }
  return nativeImage.createFromPath(join(resources, '16x16.png')).resize({ width: 16, height: 16 });
}

export function overlayIconImage(resources: string): NativeImage {
  return nativeImage.createFromPath(join(resources, 'win_new.ico'));
}
