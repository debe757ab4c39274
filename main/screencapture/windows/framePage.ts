import { hostPage } from './hostPage';

export const FRAME_BORDER = 3;

/**
 * How far outside an area a frame begins that would else be in its picture. Films hold the colours of two pixels together,
 * and begin at even ones: next to the area its colour would run into it.
 */
export const FRAME_DISTANCE = FRAME_BORDER + 2;

/** An outline along the window's edges, and nothing else. */
export function framePage(title: string): string {
  return hostPage({ title, style: `body { border: ${FRAME_BORDER}px solid var(--mark); }`, body: '' });
}
