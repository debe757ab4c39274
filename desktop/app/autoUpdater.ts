import { EventEmitter } from 'node:events';

/** The update framework is that of macOS and Windows; on Linux every check ends with an error event. */
class AutoUpdater extends EventEmitter {
  private feed = '';
  setFeedURL({ url }: { url: string }): void {
    this.feed = url;
  }
  getFeedURL = (): string => this.feed;
  checkForUpdates(): void {
    queueMicrotask(() => {
      if (this.listenerCount('error') > 0) this.emit('error', new Error('Updates are not supported on this system.'));
    });
  }
  quitAndInstall(): void {}
}

export const autoUpdater = new AutoUpdater();
