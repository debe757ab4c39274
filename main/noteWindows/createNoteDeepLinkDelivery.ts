import type { BrowserWindow } from 'electron';
import type { HostLog } from '../hostLog';

export interface NoteLinkDelivery {
  deliver(noteId: string): void;
  /** Called with true when the main page can open notes. Any other value means that it can't. */
  setReady(ready: unknown): void;
  pending(): string | null;
}

interface Parts {
  getWindow: () => BrowserWindow | null;
  showMainWindow: (source?: string) => void;
  log: HostLog;
}

/**
 * Opens a note in the main window when the user clicks a link to it. Until the page is ready, only the latest link is
 * kept.
 */
export function createNoteDeepLinkDelivery({ getWindow, showMainWindow, log }: Parts): NoteLinkDelivery {
  let isReady = false;
  let held: string | null = null;

  const attempt = (what: string, work: () => void): boolean => {
    try {
      work();
      return true;
    } catch (error) {
      log.error(`[noteDeepLink] ${what} failed: ${(error as Error).message}`);
      return false;
    }
  };

  function send(noteId: string): void {
    const win = isReady ? getWindow() : null;
    const isSent =
      win !== null &&
      !win.isDestroyed() &&
      attempt('send', () => win.webContents.send('notepad:open-note', { noteId }));
    held = isSent ? null : noteId;
  }

  return {
    deliver(noteId) {
      log.info(`[noteDeepLink] note link received noteId=${noteId} ready=${isReady}`);
      attempt('show window', () => showMainWindow('deep-link:note'));
      send(noteId);
    },
    setReady(ready) {
      isReady = ready === true;
      if (isReady && held) send(held);
    },
    pending: () => held,
  };
}
