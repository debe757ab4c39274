import { statSync } from 'node:fs';
import { resolve } from 'node:path';
import { captureFileKindOf } from '../../common/captureFiles';
import { hostLog } from '../hostLog';
import { openWithFile } from './openWithFile';

/** Files that will open as soon as the app can open windows. */
let queue: string[] = [];
let isReady = false;

const isKnown = (path: string): boolean => captureFileKindOf(path) !== null;

function isFile(path: string): boolean {
  try {
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

/** Returns the images and videos among the launch arguments. Relative paths start at `workingFolder`. */
export function filesFromArguments(args: readonly string[], workingFolder = process.cwd()): string[] {
  return args
    .filter((argument) => typeof argument === 'string' && !argument.startsWith('-') && isKnown(argument))
    .map((argument) => resolve(workingFolder, argument))
    .filter(isFile);
}

export function openFilesWhenReady(paths: readonly string[]): void {
  const files = paths.filter(isKnown);
  if (files.length === 0) return;
  if (isReady) open(files);
  else {
    hostLog.info('[openWithFile] queued until ready', { count: files.length });
    queue.push(...files);
  }
}

/** Called when the app can open windows. Opens the files that were passed to it before. */
export function flushQueuedFiles(): void {
  isReady = true;
  if (queue.length === 0) return;
  const files = queue;
  queue = [];
  hostLog.info('[openWithFile] flushing queued files', { count: files.length });
  open(files);
}

function open(files: readonly string[]): void {
  for (const file of files) void openWithFile(file);
}
