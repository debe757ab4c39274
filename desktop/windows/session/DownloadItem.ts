import { EventEmitter } from 'node:events';
import { existsSync } from 'node:fs';
import { copyFile, mkdir, rename, rm } from 'node:fs/promises';
import { dirname, join, parse } from 'node:path';
import type { Protocol } from 'devtools-protocol';

/**
 * A download of a page. Chromium first writes the file to a temporary folder. The complete file is then moved to its
 * destination.
 */
export class DownloadItem extends EventEmitter {
  private savePath = '';
  private receivedBytes = 0;

  constructor(
    private readonly start: Protocol.Browser.DownloadWillBeginEvent,
    private readonly downloadsFolder: string,
  ) {
    super();
  }

  getURL = (): string => this.start.url;
  getFilename = (): string => this.start.suggestedFilename;
  getReceivedBytes = (): number => this.receivedBytes;
  setSavePath(path: string): void {
    this.savePath = path;
  }

  async onProgress(progress: Protocol.Browser.DownloadProgressEvent, writtenFile: string): Promise<void> {
    this.receivedBytes = progress.receivedBytes;
    if (progress.state === 'inProgress') {
      this.emit('updated', {}, 'progressing');
      return;
    }
    let state = 'cancelled';
    if (progress.state === 'completed') {
      this.savePath ||= freePath(this.downloadsFolder, this.start.suggestedFilename);
      state = await move(writtenFile, this.savePath).then(
        () => 'completed',
        () => 'interrupted',
      );
    }
    await rm(writtenFile, { force: true });
    this.emit('done', {}, state);
  }
}

async function move(from: string, to: string): Promise<void> {
  await mkdir(dirname(to), { recursive: true });
  // If the destination is on another disk, the file can't be renamed, so it is copied.
  await rename(from, to).catch(() => copyFile(from, to));
}

function freePath(folder: string, fileName: string): string {
  const { name, ext } = parse(fileName);
  let path = join(folder, name + ext);
  for (let number = 1; existsSync(path); number++) path = join(folder, `${name} (${number})${ext}`);
  return path;
}
