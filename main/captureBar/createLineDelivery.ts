import { randomUUID } from 'node:crypto';
import type { BrowserWindow } from 'electron';
import { zozuriChannels } from '../../common/zozuri/zozuriChannels';
import { hostLog } from '../hostLog';

const ANSWER_MS = 5000;

interface Parts {
  getMainWindow: () => BrowserWindow | null;
  /** Every line ends here once: in the note, or given back. */
  onResult: (isAdded: boolean, text: string) => void;
}

/** Brings lines to the note, which the main window's page writes, and waits for its word on each. */
export function createLineDelivery({ getMainWindow, onResult }: Parts) {
  const pending = new Map<string, { text: string; timer: NodeJS.Timeout }>();

  function settle(id: string, isAdded: boolean): void {
    const line = pending.get(id);
    if (!line) return;
    clearTimeout(line.timer);
    pending.delete(id);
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
        settle(id, false);
      }, ANSWER_MS).unref();
      pending.set(id, { text, timer });
      try {
        win.webContents.send(zozuriChannels.captureAddLine, { id, text });
      } catch (error) {
        hostLog.warn('[captureBar] could not reach the note', error);
        settle(id, false);
      }
    },
    settle,
  };
}
