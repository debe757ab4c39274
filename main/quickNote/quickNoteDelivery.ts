/*
 * Takes the first pending note that may go, sends it to the main window and holds back the others
 * until an answer or a timeout ends the flight. `deliver` starts each send, and `onFiled` takes
 * the answers. Sends are counted in memory only, so a note that has used up its five sends stays
 * pending and can go again after a restart.
 */
import type { BrowserWindow } from 'electron';
import { type PendingQuickNote, quickNoteChannels } from '../../common/quickNotes';
import { hostLog } from '../hostLog';

const RESPONSE_TIMEOUT_MS = 20_000;
const RETRY_MS = 30_000;
const MOST_SENDS = 5;

interface Filed {
  id: string;
  ok: boolean;
  retry: boolean;
}

interface Parts {
  getMainWindow: () => BrowserWindow | null;
  pending: () => readonly PendingQuickNote[];
  /** True when the main window can save the note, because its author is signed in. */
  mayGo: (note: PendingQuickNote) => boolean;
  remove: (id: string) => void;
}

/**
 * Sends quick notes one at a time to the main window, which saves them. A note without a response is sent up to five
 * times.
 */
export function createQuickNoteDelivery({ getMainWindow, pending, mayGo, remove }: Parts) {
  const sends = new Map<string, number>();
  let inFlight: { id: string; timer: NodeJS.Timeout } | null = null;
  let retry: NodeJS.Timeout | null = null;

  function endFlight(): void {
    if (inFlight) clearTimeout(inFlight.timer);
    inFlight = null;
  }

  function scheduleRetry(): void {
    retry ??= setTimeout(() => {
      retry = null;
      deliver();
    }, RETRY_MS).unref();
  }

  function deliver(): void {
    if (inFlight) return;
    // A silent note stays first in line. With no other calls, it is sent at 0, 50, 100, 150 and
    // 200 s (20 s of waiting plus a pause of 30 s), and the next note goes at 250 s.
    const next = pending().find((note) => mayGo(note) && (sends.get(note.id) ?? 0) < MOST_SENDS);
    const win = getMainWindow();
    if (!next || !win || win.isDestroyed()) return;
    if (retry) clearTimeout(retry);
    retry = null;
    const timer = setTimeout(() => {
      hostLog.warn('[quickNote] no answer from the main window — will send again');
      endFlight();
      scheduleRetry();
    }, RESPONSE_TIMEOUT_MS).unref();
    inFlight = { id: next.id, timer };
    sends.set(next.id, (sends.get(next.id) ?? 0) + 1);
    try {
      win.webContents.send(quickNoteChannels.file, next);
    } catch (error) {
      hostLog.warn('[quickNote] could not reach the main window', error);
      endFlight();
      scheduleRetry();
    }
  }

  function onFiled({ id, ok, retry: wantsRetry }: Filed): void {
    // An answer can come after its timeout, when another note is in flight. It still settles its
    // own note, but must not end the other flight.
    if (inFlight?.id === id) endFlight();
    if (!ok && wantsRetry) {
      scheduleRetry();
      return;
    }
    if (!ok) hostLog.warn('[quickNote] the main window refused a note it cannot file — let go');
    sends.delete(id);
    remove(id);
    deliver();
  }

  return { deliver, onFiled };
}
