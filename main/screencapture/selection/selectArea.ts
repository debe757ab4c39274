import { type Size, screen } from 'electron';
import type { Area, SelectedArea } from '../../../common/captureRecords';
import { selectAreaOnScreens } from './selectAreaOnScreens';

let last: Area | null = null;

/** In screen points. A recording shows its frame and its bar around it long after it was chosen. */
export function lastSelectedArea(): Area | null {
  return last;
}

/** For a recording or a scrolling capture. */
export async function selectArea(fixedSize?: Size): Promise<SelectedArea> {
  const { display, selection } = await selectAreaOnScreens(screen.getAllDisplays(), fixedSize);
  last = selection;
  const { x, y } = display.bounds;
  return { ...selection, x: selection.x - x, y: selection.y - y, displayId: String(display.id) };
}
