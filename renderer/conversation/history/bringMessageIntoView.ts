import { freeList, rowElementOf, scrollToRow } from '../list/rowElementOf';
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

function distanceToMiddle(box: Element, row: Element): number {
  const view = box.getBoundingClientRect();
  const place = row.getBoundingClientRect();
  return (place.top + place.bottom - view.top - view.bottom) / 2;
}

/**
 * Messages above the row can change their height while the list scrolls, because some are only then rendered. If the
 * list has therefore stopped beside the row, this scrolls to it, unless the user has done something else meanwhile.
 */
function correctAfterScrolling(box: Element, row: Element, key: string): void {
  const done = new AbortController();
  const { signal } = done;
  const correct = () => {
    done.abort();
    if (Math.abs(distanceToMiddle(box, row)) > box.clientHeight / 2) scrollToRow(key);
  };
  box.addEventListener('scrollend', correct, { signal });
  for (const type of ['pointerdown', 'wheel', 'keydown']) {
    window.addEventListener(type, () => done.abort(), { signal, capture: true });
  }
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
  freeList();
  box.scrollBy({ top: distanceToMiddle(box, row), behavior: 'smooth' });
  correctAfterScrolling(box, row, key);
  setTimeout(() => flash(row), FLASH_AFTER_MS);
}
