import { clamp } from '../../../common/clamp';
import { recordUserAction } from '../../foundation/inputGuard/pointerActivity';
import { CHAT_LIST, CHAT_ROW_HEIGHT, chatsOfSection } from '../rows/listedChats';
import type { PinnedMove } from './movePinnedChat';

const HANDLE = '.item-move';
const ROW = '[data-id]';
/**
 * Pixels. A row that is dragged this close to the edge of the list scrolls the list by `SCROLL_STEP` pixels per frame.
 */
const EDGE = 28;
const SCROLL_STEP = 8;
const SLIDE = 'transform 350ms';
/**
 * Milliseconds for which hover effects stay off after a row was dropped, because the rows are still moving under the
 * pointer.
 */
const QUIET_MS = 1000;

type OnMove = (move: PinnedMove) => void;

const rowsOf = (section: HTMLElement) => section.querySelectorAll<HTMLElement>(ROW);

function reportMove(ids: readonly string[], from: number, to: number, onMove: OnMove): void {
  const chatId = ids[from];
  if (!chatId || from === to || to < 0 || to >= ids.length) return;
  onMove({ chatId, shownIds: ids.toSpliced(from, 1).toSpliced(to, 0, chatId), isDown: to > from });
}

/** Lets a row follow the pointer until it is dropped. Returns a function that cancels the drag. */
function dragRow(section: HTMLElement, row: HTMLElement, start: PointerEvent, onMove: OnMove): () => void {
  const ids = chatsOfSection(section);
  const from = ids.indexOf(row.dataset.id ?? '');
  const list = section.closest<HTMLElement>(`[${CHAT_LIST}]`);
  const grip = start.clientY - row.getBoundingClientRect().top;
  const listeners = new AbortController();
  const { signal } = listeners;
  let pointerY = start.clientY;
  let to = from;
  let frame = 0;

  const place = () => {
    const top = pointerY - grip - section.getBoundingClientRect().top;
    to = clamp(Math.round(top / CHAT_ROW_HEIGHT), 0, ids.length - 1);
    for (const each of rowsOf(section)) {
      const at = ids.indexOf(each.dataset.id ?? '');
      const isPassed = at >= Math.min(from, to) && at <= Math.max(from, to);
      const shift = isPassed ? Math.sign(from - to) * CHAT_ROW_HEIGHT : 0;
      each.style.transition = each === row ? 'none' : SLIDE;
      each.style.transform = `translateY(${each === row ? top - from * CHAT_ROW_HEIGHT : shift}px)`;
    }
  };
  const follow = () => {
    const area = list?.getBoundingClientRect();
    if (list && area && pointerY < area.top + EDGE) list.scrollTop -= SCROLL_STEP;
    if (list && area && pointerY > area.bottom - EDGE) list.scrollTop += SCROLL_STEP;
    place();
    frame = requestAnimationFrame(follow);
  };
  const putBack = () => {
    listeners.abort();
    cancelAnimationFrame(frame);
    row.classList.remove('dragged');
    for (const each of rowsOf(section)) each.removeAttribute('style');
  };
  const point = (event: PointerEvent) => {
    pointerY = event.clientY;
  };
  const giveUp = ({ key }: KeyboardEvent) => {
    if (key === 'Escape') putBack();
  };
  const drop = () => {
    place();
    putBack();
    reportMove(ids, from, to, onMove);
  };

  row.classList.add('dragged');
  addEventListener('pointermove', point, { signal });
  addEventListener('pointerup', drop, { signal });
  addEventListener('pointercancel', putBack, { signal });
  addEventListener('keydown', giveUp, { signal });
  follow();
  return putBack;
}

/** Lets the user reorder the pinned chats by dragging the handles of their rows, or with the arrow keys. */
export function initPinnedSorter(section: HTMLElement, onMove: OnMove): () => void {
  const listeners = new AbortController();
  const { signal } = listeners;
  let quiet: ReturnType<typeof setTimeout> | undefined;
  let putBack = () => {};
  const heldRow = ({ target }: Event) => (target as Element).closest(HANDLE)?.closest<HTMLElement>(ROW);

  const onPointerDown = (event: PointerEvent) => {
    const row = heldRow(event);
    if (!row || event.button !== 0) return;
    putBack();
    putBack = dragRow(section, row, event, onMove);
    clearTimeout(quiet);
    section.classList.add('disable-effect');
    const isOver = () => {
      quiet = setTimeout(() => section.classList.remove('disable-effect'), QUIET_MS);
    };
    addEventListener('pointerup', isOver, { once: true, signal });
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const row = heldRow(event);
    const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
    if (!row || !step) return;
    event.preventDefault();
    event.stopPropagation();
    const ids = chatsOfSection(section);
    const from = ids.indexOf(row.dataset.id ?? '');
    recordUserAction();
    reportMove(ids, from, from + step, onMove);
    // Focuses the drag handle again, because a row loses the keyboard focus when it moves.
    requestAnimationFrame(() => {
      for (const button of row.querySelectorAll('button')) button.focus();
    });
  };

  section.addEventListener('pointerdown', onPointerDown, { signal });
  section.addEventListener('keydown', onKeyDown, { signal });
  return () => {
    listeners.abort();
    putBack();
    clearTimeout(quiet);
  };
}
