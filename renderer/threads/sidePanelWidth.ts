import { clamp } from '../../common/clamp';

const STORED = 'chatThreadPanelSize';

export const sidePanelWidths = { least: 300, usual: 340, most: 560 } as const;

/** Rounds the width and limits it to `sidePanelWidths`. An invalid width becomes the default. */
function clampPanelWidth(width: number): number {
  const { least, usual, most } = sidePanelWidths;
  return Number.isFinite(width) ? clamp(Math.round(width), least, most) : usual;
}

/** Returns the width of a side panel. All side panels share one width, which the user can change in any of them. */
export function readSidePanelWidth(): number {
  try {
    return clampPanelWidth(Number.parseInt(localStorage.getItem(STORED) ?? '', 10));
  } catch {
    return sidePanelWidths.usual;
  }
}

export function saveSidePanelWidth(width: number): void {
  try {
    localStorage.setItem(STORED, `${clampPanelWidth(width)}px`);
  } catch {
    // If local storage can't be used, the next panel has its default width.
  }
}
