import type { BrowserWindow, Rectangle, Tray } from 'electron';
import type { Edition } from '../../common/editions';
import type { WindowsOverlayBadge } from '../badges/WindowsOverlayBadge';
import type { CaptureBarManager, NoteLinkDelivery, NoteWindows, QuickNoteWindowManager } from './hostFeatures';

/** Remembers the position and size of the main window between two runs. */
export interface WindowPlacement {
  readonly place: Rectangle;
  /** Saves the position and size of this window from now on. */
  manage(win: BrowserWindow): void;
}

interface HostState {
  mainWindow: BrowserWindow | null;
  /** Creates the main window. Set at startup to avoid a circular import between `createWindow` and the menus. */
  createMainWindow: () => void;
  /** For code outside this repository. */
  windowState: WindowPlacement | null;
  tray: Tray | null;
  overlayBadge: WindowsOverlayBadge | null;
  noteLinks: NoteLinkDelivery | null;
  noteWindows: NoteWindows | null;
  quickNote: QuickNoteWindowManager | null;
  captureBar: CaptureBarManager | null;
  isQuitting: boolean;
  isReady: boolean;
  /** True when the app has run before with the same data folder. */
  hasRunBefore: boolean;
  hasLoadedPage: boolean;
  prefilledDomain: string;
  brand: Edition | null;
  /** "qa" or "production". Any other value means a development build, which isn't updated. */
  buildEnv: string;
  autoUpdateEnabled: boolean;
}

/**
 * State that the parts of the host share. Handlers read it on each call, so they keep working after the main window was
 * closed and opened again.
 */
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

/** Events that wait until the main page listens to them. Null when it is already listening. */
let held: [channel: string, ...values: unknown[]][] | null = null;

/**
 * Called when the main page starts to load. Events for the page are stored until it listens to them, because they would
 * otherwise be lost.
 */
export function holdPageEvents(): void {
  held ??= [];
}

export function releasePageEvents(): void {
  const events = held ?? [];
  held = null;
  for (const event of events) sendToRenderer(...event);
}

/**
 * Sends an event to the main page. The event waits until the page listens, and is dropped when the window has closed.
 */
export function sendToRenderer(channel: string, ...values: unknown[]): void {
  const win = hostState.mainWindow;
  if (held) held = [...held, [channel, ...values] as [string, ...unknown[]]].slice(-MOST_HELD);
  else if (win && !win.isDestroyed()) win.webContents.send(channel, ...values);
}
