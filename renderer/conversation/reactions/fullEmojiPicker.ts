import { clamp } from '../../../common/clamp';

const HEIGHT = 435;
const WIDTH = 352;
const MARGIN = 8;

interface PickerViewport {
  width: number;
  height: number;
  /** Lower edge of the title bar in pixels. The picker must not cover it. */
  top: number;
}

export function emojiPickerViewport(): PickerViewport {
  const titleBar = document.getElementById('titleBarContainer');
  const top = Math.max(0, titleBar?.getBoundingClientRect().bottom ?? 0);
  return { width: window.innerWidth, height: window.innerHeight, top };
}

/**
 * Places the picker below its button if there is enough space, otherwise above. Their right edges are aligned, unless
 * the picker would then leave the window.
 */
export function placeFullEmojiPicker(
  anchor: Pick<DOMRect, 'top' | 'bottom' | 'right'>,
  viewport: PickerViewport,
): { top: number; left: number } {
  const below = anchor.bottom + MARGIN;
  const top = below + HEIGHT <= viewport.height ? below : Math.max(viewport.top + MARGIN, anchor.top - MARGIN - HEIGHT);
  const rightmost = Math.max(MARGIN, viewport.width - WIDTH - MARGIN);
  return { top, left: clamp(anchor.right - WIDTH, MARGIN, rightmost) };
}
