import { hostPage } from './hostPage';

export const FRAME_BORDER = 3;

/**
 * Distance between a recorded area and the outer edge of the frame around it. Video stores colours for pairs of pixels,
 * so a frame right beside the area would tint its edge.
 */
export const FRAME_DISTANCE = FRAME_BORDER + 2;

/** HTML of a window that shows only an outline. */
export function framePage(title: string): string {
  return hostPage({ title, style: `body { border: ${FRAME_BORDER}px solid var(--mark); }`, body: '' });
}
