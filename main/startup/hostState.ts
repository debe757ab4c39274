import type { BrowserWindow, Rectangle, Tray } from 'electron';
import type { Edition } from '../../common/editions';
import type { WindowsOverlayBadge } from '../badges/WindowsOverlayBadge';
import type { CaptureBarManager, NoteLinkDelivery, NoteWindows, QuickNoteWindowManager } from './hostFeatures';

/** Remembers between runs where the main window lies and how large it is. */
export interface WindowPlaceKeeper {
  readonly place: Rectangle;
  /** Saves the place of this window from now on. */
  manage(win: BrowserWindow): void;
}

interface HostState {
  mainWindow: BrowserWindow | null;
  /** Registered here, since the tray and the menus show the window, and making it needs them. */
  createMainWindow: () => void;
  windowState: WindowPlaceKeeper | null;
  tray: Tray | null;
  overlayBadge: WindowsOverlayBadge | null;
  noteLinks: NoteLinkDelivery | null;
  noteWindows: NoteWindows | null;
  quickNote: QuickNoteWindowManager | null;
  captureBar: CaptureBarManager | null;
  isQuitting: boolean;
  isReady: boolean;
  /** Whether the application was started before with this person's data. */
  hasRunBefore: boolean;
  /** Whether the main page has loaded in this run. */
  hasLoadedPage: boolean;
  prefilledDomain: string;
  brand: Edition | null;
  /** The build environment as read: "dev", "qa" or "production". */
  buildEnv: string;
  autoUpdateEnabled: boolean;
}

/** Handlers are installed once and read this record when called, so a re-created main window needs no new handler. */
export const hostState: HostState = {
  mainWindow: null,
  createMainWindow: () => {},
  windowState: null,
  tray: null,
  overlayBadge: null,
  noteLinks: null,
  noteWindows: null,
  quickNote: null,
  captureBar: null,
  isQuitting: false,
  isReady: false,
  hasRunBefore: false,
  hasLoadedPage: false,
  prefilledDomain: '',
  brand: null,
  buildEnv: '',
  autoUpdateEnabled: false,
};

export function getMainWindow(): BrowserWindow | null {
  return hostState.mainWindow;
}

export function setIsQuitting(on: boolean): void {
  hostState.isQuitting = on;
}

const MOST_HELD = 200;

/** Events for a page that has not begun to listen; null while it listens. */
let held: [channel: string, ...values: unknown[]][] | null = null;

/** A new page loads: what is sent before it listens would be heard by nobody. */
export function holdPageEvents(): void {
  held ??= [];
}

export function releasePageEvents(): void {
  const events = held ?? [];
  held = null;
  for (const event of events) sendToRenderer(...event);
}

/** Sends an event to the main page, as soon as it listens; dropped once its window is gone. */
export function sendToRenderer(channel: string, ...values: unknown[]): void {
  const win = hostState.mainWindow;
  if (held) held = [...held, [channel, ...values] as [string, ...unknown[]]].slice(-MOST_HELD);
  else if (win && !win.isDestroyed()) win.webContents.send(channel, ...values);
}
