import type { NativeImage } from 'electron';
import { nativeImage } from 'electron';

export function resolveDockIconPath(): string | null {
  return null;
}
export function windowIconPath(_resources: string): string {
  return '';
}
export function trayIconImage(_resources: string): NativeImage {
  return nativeImage.createEmpty();
}
export function overlayIconImage(_resources: string): NativeImage {
  return nativeImage.createEmpty();
}
