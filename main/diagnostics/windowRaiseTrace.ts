import { app, BrowserWindow } from 'electron';
import { hostLog } from '../hostLog';

const LINE_LIMIT = 300;
const lines: string[] = [];
const hookedWindows = new WeakSet<BrowserWindow>();

const tracedEvents = [
  'show',
  'hide',
  'focus',
  'blur',
  'minimize',
  'restore',
  'maximize',
  'unmaximize',
  'enter-full-screen',
  'leave-full-screen',
] as const;

function windowSnapshot(win: BrowserWindow | null | undefined): Record<string, unknown> | null {
  if (!win) return null;
  try {
    if (win.isDestroyed()) return { destroyed: true };
    return {
      id: win.id,
      title: win.getTitle(),
      visible: win.isVisible(),
      minimized: win.isMinimized(),
      focused: win.isFocused(),
    };
  } catch {
    return null;
  }
}

function focusSnapshot(): Record<string, unknown> {
  return {
    ...(process.platform === 'darwin' && { appHidden: app.isHidden() }),
    focusedWindow: windowSnapshot(BrowserWindow.getFocusedWindow()),
  };
}

/** Runs a step of the trace, and ignores its errors, because tracing must never disturb the traced code. */
function quietly(work: () => void): void {
  try {
    work();
  } catch {
    // If tracing fails, only this step is missing from the trace.
  }
}

/**
 * Logs a step that raises, shows or focuses a window, with the state of this window and of the one with the keyboard
 * focus.
 */
export function traceWindowRaise(label: string, win?: BrowserWindow | null, detail?: Record<string, unknown>): void {
  quietly(() =>
    appendTraceLine(`[window-raise] ${label}`, { ...detail, target: windowSnapshot(win), ...focusSnapshot() }),
  );
}

export function appendTraceLine(message: string, detail?: Record<string, unknown>): void {
  quietly(() => hostLog.info(message, detail));
  quietly(() => {
    lines.push(`${new Date().toISOString()} ${message} ${toJson(detail)}`);
    lines.splice(0, lines.length - LINE_LIMIT);
  });
}

function toJson(detail: unknown): string {
  try {
    return JSON.stringify(detail) ?? '';
  } catch {
    return '[unserialisable detail]';
  }
}

function hookWindow(win: BrowserWindow): void {
  if (hookedWindows.has(win)) return;
  hookedWindows.add(win);
  const { id } = win;
  // Electron's types have a separate overload for each event name, so a loop over several names needs this cast.
  const on = win.on.bind(win) as (event: string, listener: () => void) => void;
  for (const event of tracedEvents) {
    on(event, () =>
      quietly(() =>
        appendTraceLine(`[window-raise] event:${event}`, { window: windowSnapshot(win) ?? { id }, ...focusSnapshot() }),
      ),
    );
  }
}

/** Logs the events of all windows, including those that open later. */
export function installWindowRaiseTrace(): void {
  quietly(() => {
    for (const win of BrowserWindow.getAllWindows()) hookWindow(win);
    app.on('browser-window-created', (_event, win) => quietly(() => hookWindow(win)));
  });
}

export function getWindowRaiseTrace(): string {
  return lines.join('\n');
}
