import { existsSync } from 'node:fs';
import { join, parse } from 'node:path';
import { twoDigits } from '../../../common/formatElapsed';

const ownName = /^(?:Image|Video)-\d{4}(?:-\d{2}){5}(?:-\d+)?\.[A-Za-z\d]+$/;

/** Whether the client gave the file its name; only such files count in the folder that other programs use too. */
export function isOwnCaptureName(name: string): boolean {
  return ownName.test(name);
}

/** The name tells the kind and the local time. */
export function captureFileName(format: string, time = new Date()): string {
  const prefix = format === 'webm' || format === 'mp4' ? 'Video' : 'Image';
  const parts = [time.getMonth() + 1, time.getDate(), time.getHours(), time.getMinutes(), time.getSeconds()];
  const stamp = [String(time.getFullYear()).padStart(4, '0'), ...parts.map(twoDigits)].join('-');
  return `${prefix}-${stamp}.${format === 'jpeg' ? 'jpg' : format}`;
}

/** Where a file of this name may go in the folder: a name that is taken gets the next free number. */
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
