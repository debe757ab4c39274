import { EventEmitter } from 'node:events';
import { existsSync } from 'node:fs';
import { copyFile, mkdir, rename, rm } from 'node:fs/promises';
import { dirname, join, parse } from 'node:path';
import type { Protocol } from 'devtools-protocol';

type State = 'progressing' | 'completed' | 'cancelled' | 'interrupted';

/** A download of a page. Chromium writes it into a folder of ours; when complete it moves to where it belongs. */
export class DownloadItem extends EventEmitter {
  private state: State = 'progressing';
  private savePath = '';
  private receivedBytes = 0;
  private totalBytes = 0;
  private readonly startTime = Date.now() / 1000;

  constructor(
    private readonly start: Protocol.Browser.DownloadWillBeginEvent,
    private readonly downloadsFolder: string,
    private readonly stop: () => void,
  ) {
    super();
  }

  getURL = (): string => this.start.url;
  getURLChain = (): string[] => [this.start.url];
  getFilename = (): string => this.start.suggestedFilename;
  getState = (): State => this.state;
  getReceivedBytes = (): number => this.receivedBytes;
  getTotalBytes = (): number => this.totalBytes;
  getStartTime = (): number => this.startTime;
  getSavePath = (): string => this.savePath;
  setSavePath(path: string): void {
    this.savePath = path;
  }
  isPaused = (): boolean => false;
  canResume = (): boolean => false;
  cancel(): void {
    this.stop();
  }

  async onProgress(progress: Protocol.Browser.DownloadProgressEvent, writtenFile: string): Promise<void> {
    this.receivedBytes = progress.receivedBytes;
    this.totalBytes = progress.totalBytes;
    if (progress.state === 'inProgress') {
      this.emit('updated', {}, 'progressing');
      return;
    }
    if (progress.state === 'completed') {
      this.savePath ||= freePath(this.downloadsFolder, this.start.suggestedFilename);
      this.state = await move(writtenFile, this.savePath).then(
        () => 'completed' as const,
        () => 'interrupted' as const,
      );
    } else this.state = 'cancelled';
    await rm(writtenFile, { force: true });
    this.emit('done', {}, this.state);
  }
}

async function move(from: string, to: string): Promise<void> {
  await mkdir(dirname(to), { recursive: true });
  // Another disk can't be reached by renaming.
  await rename(from, to).catch(() => copyFile(from, to));
}

function freePath(folder: string, fileName: string): string {
  const { name, ext } = parse(fileName);
  let path = join(folder, name + ext);
  for (let number = 1; existsSync(path); number++) path = join(folder, `${name} (${number})${ext}`);
  return path;
}
