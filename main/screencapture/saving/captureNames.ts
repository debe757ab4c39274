import { existsSync } from 'node:fs';
import { join, parse } from 'node:path';
import { twoDigits } from '../../../common/formatElapsed';

const ownName = /^(?:Image|Video)-\d{4}(?:-\d{2}){5}(?:-\d+)?\.[A-Za-z\d]+$/;

/**
 * True when the file name has the form that this app gives to captures. In a folder that other programs use too, only
 * such files count as captures.
 */
export function isOwnCaptureName(name: string): boolean {
  return ownName.test(name);
}

/** For example Image-2025-03-04-09-05-07.png, in local time. */
export function captureFileName(format: string, time = new Date()): string {
  const prefix = format === 'webm' || format === 'mp4' ? 'Video' : 'Image';
  const parts = [time.getMonth() + 1, time.getDate(), time.getHours(), time.getMinutes(), time.getSeconds()];
  const stamp = [String(time.getFullYear()).padStart(4, '0'), ...parts.map(twoDigits)].join('-');
  return `${prefix}-${stamp}.${format === 'jpeg' ? 'jpg' : format}`;
}

/** Returns a free path in the folder. If the name is taken, a number is added. */
export function uniqueSavePath(
  folder: string,
  fileName: string,
  exists: (path: string) => boolean = existsSync,
): string {
  const { name, ext } = parse(fileName);
  let path = join(folder, fileName);
  for (let number = 2; exists(path); number += 1) path = join(folder, `${name}-${number}${ext}`);
  return path;
}
