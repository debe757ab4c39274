import { randomUUID } from 'node:crypto';
import type { BrowserWindow } from 'electron';
import { zozuriChannels } from '../../common/zozuri/zozuriChannels';
import { hostLog } from '../hostLog';

const RESPONSE_TIMEOUT_MS = 5000;

interface Parts {
  getMainWindow: () => BrowserWindow | null;
  /** Called once for each line. When `isAdded` is false, the text must be returned to the user. */
  onResult: (isAdded: boolean, text: string) => void;
}

/**
 * Sends lines typed in the capture bar to the main window's page, which adds them to the note. Reports for each line
 * whether it was added.
 */
export function createLineDelivery({ getMainWindow, onResult }: Parts) {
  const pendingLines = new Map<string, { text: string; timer: NodeJS.Timeout }>();

  function onLineAdded(id: string, isAdded: boolean): void {
    const line = pendingLines.get(id);
    if (!line) return;
    clearTimeout(line.timer);
    pendingLines.delete(id);
    onResult(isAdded, line.text);
  }

  return {
    add(text: string): void {
      const win = getMainWindow();
      if (!win || win.isDestroyed()) {
        onResult(false, text);
        return;
      }
      const id = randomUUID();
      const timer = setTimeout(() => {
        hostLog.warn('[captureBar] the note did not answer — the line is put back');
        onLineAdded(id, false);
      }, RESPONSE_TIMEOUT_MS).unref();
      pendingLines.set(id, { text, timer });
      try {
        win.webContents.send(zozuriChannels.captureAddLine, { id, text });
      } catch (error) {
        hostLog.warn('[captureBar] could not reach the note', error);
        onLineAdded(id, false);
      }
    },
    onLineAdded,
    dispose(): void {
      for (const { timer } of pendingLines.values()) clearTimeout(timer);
      pendingLines.clear();
    },
  };
}
