import { EventEmitter } from 'node:events';

/** Linux has no built-in update service, so every check ends with an error event. */
class AutoUpdater extends EventEmitter {
  setFeedURL(_feed: object): void {}
  checkForUpdates(): void {
    this.refuse();
  }
  quitAndInstall(): void {
    this.refuse();
  }

  private refuse(): void {
    const error = new Error('Updates are not supported on this system.');
    setImmediate(() => this.listenerCount('error') > 0 && this.emit('error', error));
  }
}

export const autoUpdater = new AutoUpdater();
