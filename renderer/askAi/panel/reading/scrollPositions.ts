import type { AskAiReadingPosition } from '../../state/askAiState';

const NEAR_END = 64;

const turnsIn = (list: HTMLElement) => list.querySelectorAll<HTMLElement>('[data-askai-message-key]');

export const findTurn = (list: HTMLElement, key: string): HTMLElement | null =>
  list.querySelector<HTMLElement>(`[data-askai-message-key="${CSS.escape(key)}"]`);

export const distanceToEnd = ({ scrollHeight, scrollTop, clientHeight }: HTMLElement): number =>
  scrollHeight - scrollTop - clientHeight;

export const isNearEnd = (list: HTMLElement): boolean => distanceToEnd(list) <= NEAR_END;

/** Returns the scroll position and the first visible message. */
export function readPosition(list: HTMLElement, following: boolean): AskAiReadingPosition {
  const { top } = list.getBoundingClientRect();
  const first = [...turnsIn(list)].find((turn) => turn.getBoundingClientRect().bottom > top);
  const key = first?.dataset.askaiMessageKey;
  return {
    top: list.scrollTop,
    following,
    ...(first && key && { anchor: { key, offset: first.getBoundingClientRect().top - top } }),
  };
}

/** Returns the scroll position that puts the first visible message back where it was when the position was saved. */
export function topOfPosition(list: HTMLElement, { top, anchor }: AskAiReadingPosition): number {
  const turn = anchor && findTurn(list, anchor.key);
  if (!turn) return top;
  return list.scrollTop + turn.getBoundingClientRect().top - list.getBoundingClientRect().top - anchor.offset;
}

/**
 * Returns the scroll position at which `target` is at the top of the list (`share` is 0), in its middle (0.5), or in
 * between.
 */
export const topToShow = (list: HTMLElement, target: Pick<Element, 'getBoundingClientRect'>, share: number): number =>
  list.scrollTop + target.getBoundingClientRect().top - list.getBoundingClientRect().top - list.clientHeight * share;
