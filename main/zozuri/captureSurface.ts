import type { BrowserWindow } from 'electron';
import { zozuriChannels as channels } from '../../common/zozuri/zozuriChannels';
import type { CaptureState, CaptureSurface } from '../../common/zozuri/zozuriRecords';

const windowEvents = ['show', 'hide', 'minimize', 'restore', 'focus', 'blur', 'closed'] as const;

interface Options {
  getMainWindow: () => BrowserWindow | null;
  getState: () => CaptureState;
  send: (channel: string, payload: unknown) => void;
}

/**
 * Decides whether a capture needs the floating bar. The bar is needed when the main window isn't focused, or doesn't
 * show an open question whether the meeting is over.
 */
export function createCaptureSurface({ getMainWindow, getState, send }: Options) {
  const listeners = new Set<(surface: CaptureSurface) => void>();
  let watched: BrowserWindow | null = null;
  let lastPushed = '';
  let isNoteShown = false;

  function read(): CaptureSurface {
    const { recording, paused, question } = getState();
    const win = getMainWindow();
    const mainWindowVisible = isShown(win);
    const mainWindowFocused = mainWindowVisible && ask(() => win?.isFocused());
    const wantsFloatingBar = recording && !(mainWindowFocused && (isNoteShown || !question));
    return { recording, paused, mainWindowVisible, mainWindowFocused, wantsFloatingBar };
  }

  function push(): void {
    const surface = read();
    const text = JSON.stringify(surface);
    if (text === lastPushed) return;
    lastPushed = text;
    send(channels.captureSurface, surface);
    for (const listener of listeners) ask(() => listener(surface));
  }

  function unwatch(): void {
    for (const event of windowEvents) watched?.removeListener(event as 'show', push);
    watched = null;
  }

  function watch(): void {
    const win = getMainWindow();
    if (win === watched) return;
    unwatch();
    watched = win;
    for (const event of windowEvents) win?.on(event as 'show', push);
  }

  return {
    read,
    push,
    watch,
    unwatch,
    showNote(isShown: boolean): void {
      isNoteShown = isShown;
      push();
    },
    /** Shows the main window if it is hidden, because users must be able to see that they are being recorded. */
    reveal(): void {
      const win = getMainWindow();
      if (win && !isShown(win)) ask(() => win.showInactive());
    },
    onChange(listener: (surface: CaptureSurface) => void): () => void {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    dispose(): void {
      unwatch();
      listeners.clear();
    },
  };
}

const isShown = (win: BrowserWindow | null): boolean => ask(() => win?.isVisible() && !win.isMinimized());

/**
 * Returns true when `question` does, and false when it throws an error, for example because the window has already
 * closed.
 */
function ask(question: () => unknown): boolean {
  try {
    return question() === true;
  } catch {
    return false;
  }
}
