import { readFileSync } from 'node:fs';
import { type Rectangle, type Size, screen } from 'electron';
import { replaceFileSync } from '../../common/host/replaceFile';
import { guarded } from '../guarded';
import { isWithinReach } from '../sideWindows/isWithinReach';
import type { WindowPlacement } from '../startup/hostState';

const SAVE_DELAY_MS = 500;
/**
 * Pixels of the title bar that must be visible, so that the user can drag the window. At the top of a display, half of
 * the height is enough.
 */
const GRIP: Size = { width: 100, height: 30 };

/**
 * Returns the saved position of the main window. If the window would not fit there or could not be dragged, returns the
 * middle of a display instead.
 */
export function loadWindowPlacement(file: string, size: Size): WindowPlacement {
  const workAreas = screen.getAllDisplays().map((display) => display.workArea);
  const saved = readPlace(file);
  const around = workAreas.filter((area) => saved && isWithinReach(saved, area, { width: 1, height: 1 }));
  const grabbed = around.find((area) => saved && canBeGrabbed(saved, area));
  const place =
    saved && grabbed && fitsDisplays(saved, around)
      ? saved
      : centred(grabbed ?? screen.getPrimaryDisplay().workArea, saved ?? size);

  return {
    place,
    manage(win) {
      let timer: NodeJS.Timeout | undefined;
      const save = guarded('[windowPlace]', () => {
        clearTimeout(timer);
        // If the window is maximised, this saves its earlier size, because the next window doesn't open maximised.
        if (!win.isDestroyed()) replaceFileSync(file, JSON.stringify(win.getNormalBounds()));
      });
      const saveSoon = () => {
        clearTimeout(timer);
        timer = setTimeout(save, SAVE_DELAY_MS);
      };
      win.on('move', saveSoon);
      win.on('resize', saveSoon);
      win.on('close', save);
    },
  };
}

function readPlace(file: string): Rectangle | null {
  try {
    const { x, y, width, height } = JSON.parse(readFileSync(file, 'utf8'));
    return [x, y, width, height].every(Number.isSafeInteger) && width > 0 && height > 0
      ? { x, y, width, height }
      : null;
  } catch {
    return null;
  }
}

/** True when the window is no larger than the smallest rectangle around all `areas`. */
function fitsDisplays({ width, height }: Size, areas: readonly Rectangle[]): boolean {
  const span = (start: 'x' | 'y', length: 'width' | 'height') =>
    Math.max(...areas.map((area) => area[start] + area[length])) - Math.min(...areas.map((area) => area[start]));
  return width <= span('x', 'width') && height <= span('y', 'height');
}

function canBeGrabbed(place: Rectangle, area: Rectangle): boolean {
  const visibleWidth = Math.min(place.x + place.width, area.x + area.width) - Math.max(place.x, area.x);
  const topEdgeShows = place.y >= area.y - GRIP.height / 2 && place.y + GRIP.height <= area.y + area.height;
  return visibleWidth >= GRIP.width && topEdgeShows;
}

function centred(area: Rectangle, { width, height }: Size): Rectangle {
  const fitting = { width: Math.min(width, area.width), height: Math.min(height, area.height) };
  return {
    x: area.x + Math.round((area.width - fitting.width) / 2),
    y: area.y + Math.round((area.height - fitting.height) / 2),
    ...fitting,
  };
}
