import { clamp } from '../../../common/clamp';

const LEAST_ROWS = 2;
const MOST_ROWS = 6;

export function fitQuestionBoxRows(box: HTMLTextAreaElement): void {
  const style = getComputedStyle(box);
  const lineHeight = Number.parseFloat(style.lineHeight);
  if (box.clientWidth === 0 || !(lineHeight > 0 && Number.isFinite(lineHeight))) return;
  const { scrollTop, parentElement: place } = box;
  // To measure the text, the field is reduced to one line. Meanwhile, `minHeight` keeps the elements above the field
  // from moving.
  if (place) place.style.minHeight = `${place.offsetHeight}px`;
  box.rows = 1;
  const padding = (Number.parseFloat(style.paddingTop) || 0) + (Number.parseFloat(style.paddingBottom) || 0);
  const needed = box.value ? Math.ceil((box.scrollHeight - padding - 1) / lineHeight) : LEAST_ROWS;
  box.rows = clamp(needed, LEAST_ROWS, MOST_ROWS);
  if (place) place.style.minHeight = '';
  box.scrollTop = scrollTop;
  const isWritingAtEnd =
    document.activeElement === box && box.selectionStart === box.value.length && box.selectionEnd === box.value.length;
  if (isWritingAtEnd) box.scrollTop = box.scrollHeight;
}
