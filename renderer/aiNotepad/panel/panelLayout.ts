/*
 * Reads and writes the width and the collapsed state of the notepad's columns in local storage.
 * Widths pass through `clampSidebarWidth` both when loaded and when saved, so an edited entry
 * still gives a width within the limits.
 */
import { clamp } from '../../../common/clamp';

export const sidebarWidths = { least: 220, most: 500, usual: 280 } as const;

const WIDTH_STORED = 'aiNotepadSidebarWidth';
const COLLAPSED_STORED = 'aiNotepadNavCollapsed';

export function clampSidebarWidth(width: number): number {
  const { least, most, usual } = sidebarWidths;
  // Infinity is treated like NaN and gives 280 rather than the upper limit of 500.
  return Number.isFinite(width) ? clamp(Math.round(width), least, most) : usual;
}

function read(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

function write(key: string, value: string): void {
  try {
    localStorage.setItem(key, value);
  } catch {
    // Local storage is full or blocked. This change is then lost when the notepad is opened again.
  }
}

/**
 * A missing entry is parsed to NaN and so gives the usual width.
 */
export const loadSidebarWidth = (): number => clampSidebarWidth(Number.parseInt(read(WIDTH_STORED) ?? '', 10));
export const saveSidebarWidth = (width: number): void => write(WIDTH_STORED, String(clampSidebarWidth(width)));

export const loadNavCollapsed = (): boolean => read(COLLAPSED_STORED) === '1';
export const saveNavCollapsed = (isCollapsed: boolean): void => write(COLLAPSED_STORED, isCollapsed ? '1' : '0');
