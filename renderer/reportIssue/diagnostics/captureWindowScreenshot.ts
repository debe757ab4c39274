/*
 * Asks the host for a picture of the window and wraps it in a File, or returns null in a browser
 * tab or without image data.
 */
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { attachmentByteLimit } from '../reportTables';
import { askHost, bytesOf } from './askHost';

export async function captureWindowScreenshot(): Promise<File | null> {
  if (!isDesktopBuild) return null;
  const failure = 'could not capture the window';
  const response = await askHost('capture-window-screenshot', attachmentByteLimit, 'captureWindowScreenshot', failure);
  const bytes = bytesOf(response);
  if (!bytes) return null;
  // Any type other than JPEG, even a missing one, is labelled as PNG.
  return response?.type === 'image/jpeg'
    ? new File([bytes], 'window-screenshot.jpg', { type: 'image/jpeg' })
    : new File([bytes], 'window-screenshot.png', { type: 'image/png' });
}
