import { hostPage } from './hostPage';

export const FRAME_BORDER = 3;

/** An outline along the window's edges, and nothing else. */
export function framePage(title: string): string {
  return hostPage({ title, style: `body { border: ${FRAME_BORDER}px solid var(--mark); }`, body: '' });
}
