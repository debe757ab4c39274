import { freeList, rowElementOf } from '../list/rowElementOf';
import styles from '../row/MessageRow.module.css';

const FLASH_AFTER_MS = 300;
const FLASH_MS = 5000;

let flashed: { bubble: Element; timer: ReturnType<typeof setTimeout> } | null = null;

function endFlash(): void {
  if (!flashed) return;
  clearTimeout(flashed.timer);
  flashed.bubble.classList.remove(styles.highlighted as string);
  flashed = null;
}

/** Highlights a message for a few seconds. An earlier highlight ends at once. */
function flash(row: Element): void {
  const bubble = row.querySelector('[data-row-context-target]');
  if (!bubble) return;
  endFlash();
  bubble.classList.add(styles.highlighted as string);
  flashed = { bubble, timer: setTimeout(endFlash, FLASH_MS) };
}

/**
 * Scrolls a loaded message of the open chat to the middle and highlights it. A fully visible message is only
 * highlighted.
 */
export function bringMessageIntoView(key: string): void {
  const box = document.getElementById('scrollbarchatitem');
  const row = rowElementOf(key);
  if (!box || !row) return;
  const view = box.getBoundingClientRect();
  const place = row.getBoundingClientRect();
  if (place.top >= view.top && place.bottom <= view.bottom) {
    flash(row);
    return;
  }
  const distance = (place.top + place.bottom - view.top - view.bottom) / 2;
  freeList();
  box.scrollBy({ top: distance, behavior: 'smooth' });
  setTimeout(() => flash(row), FLASH_AFTER_MS);
}
