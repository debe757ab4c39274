import { type Size, screen } from 'electron';
import type { Area, SelectedArea } from '../../../common/captureRecords';
import { selectAreaOnScreens } from './selectAreaOnScreens';

let last: Area | null = null;

/**
 * Returns the last selected area in screen coordinates. The frame and the controls of a recording are placed around it.
 */
export function lastSelectedArea(): Area | null {
  return last;
}

/**
 * Lets the user select the area for a recording or a scrolling capture. The result is relative to the top left corner
 * of its display.
 */
export async function selectArea(fixedSize?: Size): Promise<SelectedArea> {
  const { display, selection } = await selectAreaOnScreens(screen.getAllDisplays(), fixedSize);
  last = selection;
  const { x, y } = display.bounds;
  return { ...selection, x: selection.x - x, y: selection.y - y, displayId: String(display.id) };
}
