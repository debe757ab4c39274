import { BrowserWindow, screen } from 'electron';
import { z } from 'zod';
import { fromMainPage, onPageMessage } from '../ipc/pageMessages';
import { appendTraceLine } from './windowRaiseTrace';

const sources = ['notepad-insert-image', 'notepad-upload-choose-file'];
const phases = ['requested', 'window-blurred', 'picked', 'cancelled', 'no-outcome', 'still-open'];
/**
 * In these phases of a file selection, the file dialog may be hidden behind another window. So all windows are logged.
 */
const phasesWithWindows = ['requested', 'no-outcome', 'still-open'];
const loggedFields = [
  'traceId',
  'hasFocus',
  'visibility',
  'disabled',
  'blurred',
  'accept',
  'afterMs',
  'count',
  'extension',
];
const TEXT_LIMIT = 80;

/** Returns only the file name of the page, because folders and queries may contain private data. */
function pageName(address: string): string {
  const url = URL.parse(address);
  if (!url) return '';
  if (!['file:', 'http:', 'https:'].includes(url.protocol)) return url.protocol;
  return (url.pathname.split('/').at(-1) ?? '').slice(0, TEXT_LIMIT);
}

function describeWindow(win: BrowserWindow, asking: BrowserWindow | null) {
  const bounds = win.getBounds();
  return {
    id: win.id,
    page: pageName(win.webContents.getURL()),
    title: win.getTitle(),
    visible: win.isVisible(),
    focused: win.isFocused(),
    alwaysOnTop: win.isAlwaysOnTop(),
    bounds,
    display: screen.getDisplayMatching(bounds).id,
    ...(win === asking ? { sender: true } : {}),
  };
}

function describeWindowsForTrace(asking: BrowserWindow | null): Record<string, unknown> {
  try {
    const windows = BrowserWindow.getAllWindows().flatMap((win) => {
      try {
        return win.isDestroyed() ? [] : [describeWindow(win, asking)];
      } catch {
        return [];
      }
    });
    return { focusedWindow: BrowserWindow.getFocusedWindow()?.id ?? null, windows };
  } catch {
    return {};
  }
}

function pickLoggedFields(report: Record<string, unknown>): Record<string, unknown> {
  const entries = loggedFields.flatMap((field) => {
    const value = report[field];
    if (typeof value === 'string') return [[field, value.slice(0, TEXT_LIMIT)]];
    return typeof value === 'boolean' || Number.isFinite(value) ? [[field, value]] : [];
  });
  return Object.fromEntries(entries);
}

/**
 * Adds one step of a file selection to the log of shown and focused windows, because the file dialog may open behind
 * another window.
 */
function recordFilePickerTrace(win: BrowserWindow | null, report: Record<string, unknown>): void {
  const { source, phase } = report;
  if (!sources.includes(source as string) || !phases.includes(phase as string)) return;
  const windows = phasesWithWindows.includes(phase as string) ? describeWindowsForTrace(win) : {};
  appendTraceLine(`[file-picker] ${source} ${phase}`, { ...pickLoggedFields(report), ...windows });
}

export function installFilePickerTraceHandler(): void {
  onPageMessage(
    'file-picker-trace',
    z.tuple([z.record(z.string(), z.unknown())]),
    (event, report) => recordFilePickerTrace(BrowserWindow.fromWebContents(event.sender), report),
    { from: fromMainPage },
  );
}
