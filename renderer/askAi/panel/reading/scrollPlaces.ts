import type { AskAiReadingPosition } from '../../state/askAiState';

const NEAR_END = 64;

const turnsIn = (list: HTMLElement) => list.querySelectorAll<HTMLElement>('[data-askai-message-key]');

export const findTurn = (list: HTMLElement, key: string): HTMLElement | null =>
  list.querySelector<HTMLElement>(`[data-askai-message-key="${CSS.escape(key)}"]`);

export const distanceToEnd = ({ scrollHeight, scrollTop, clientHeight }: HTMLElement): number =>
  scrollHeight - scrollTop - clientHeight;

export const isNearEnd = (list: HTMLElement): boolean => distanceToEnd(list) <= NEAR_END;

/** Where the person reads: how far down, and which turn stands first in view. */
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

/** How far down the same turn stands at the same height again. */
export function topOfPosition(list: HTMLElement, { top, anchor }: AskAiReadingPosition): number {
  const turn = anchor && findTurn(list, anchor.key);
  if (!turn) return top;
  return list.scrollTop + turn.getBoundingClientRect().top - list.getBoundingClientRect().top - anchor.offset;
}

/** How far down the element, or a range of text, stands at a share of the list's height. */
export const topToShow = (list: HTMLElement, target: Pick<Element, 'getBoundingClientRect'>, share: number): number =>
  list.scrollTop + target.getBoundingClientRect().top - list.getBoundingClientRect().top - list.clientHeight * share;
