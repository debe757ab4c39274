import { type FocusEvent, useEffect, useRef } from 'react';
import { hasLostFocus } from '../../../foundation/controls/hasLostFocus';

interface HeldCard {
  grid: HTMLElement;
  card: Element;
  at: number;
}

/** Keeps the keyboard focus in the grid. When the focused card is deleted, the next card gets the focus. */
export function useFocusNextCard() {
  const held = useRef<HeldCard | null>(null);
  useEffect(() => {
    if (!held.current || held.current.card.isConnected) return;
    const { grid, at } = held.current;
    held.current = null;
    const next = grid.children[at] ?? grid.lastElementChild;
    if (hasLostFocus()) next?.querySelector('button')?.focus();
  });
  return ({ currentTarget: grid, target }: FocusEvent<HTMLElement>) => {
    const card = target.closest('li');
    // Ignores the keyboard focus in a card's menu, because the menu is rendered outside the grid.
    if (card && grid.contains(card)) held.current = { grid, card, at: [...grid.children].indexOf(card) };
  };
}
