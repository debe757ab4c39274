/*
 * Keeps the selection in a set outside React and synchronizes it with the checkboxes in the
 * document: a `change` listener updates the set, and an observer updates the boxes when rows are
 * drawn.
 */
import { useEffect, useRef } from 'react';

const BOXES = 'input[name="checkbox_messsages"]';

/**
 * `checkbox42` becomes `42`.
 */
const keyOf = ({ id }: Element) => id.replace('checkbox', '');
const drawnBoxes = () => document.querySelectorAll<HTMLInputElement>(BOXES);

/**
 * Remembers which messages are selected. Rows far out of view are removed, and their checkboxes must be set again when
 * they return.
 */
export function useChosenMessages(isChoosing: boolean) {
  const chosen = useRef(new Set<string>());
  useEffect(() => {
    if (!isChoosing) return;
    const keys = new Set<string>();
    // Each start gets a new set, so an earlier selection doesn't return.
    chosen.current = keys;
    const note = ({ target }: Event) => {
      if (!(target instanceof HTMLInputElement && target.matches(BOXES))) return;
      if (target.checked) keys.add(keyOf(target));
      else keys.delete(keyOf(target));
    };
    const check = () => {
      // Setting `checked` adds no nodes and fires no `change` event, so this triggers neither the
      // observer nor `note`.
      for (const box of drawnBoxes()) box.checked = keys.has(keyOf(box));
    };
    const observer = new MutationObserver(check);
    observer.observe(document.getElementById('scrollbarchatitem') ?? document.body, { childList: true, subtree: true });
    document.addEventListener('change', note);
    return () => {
      observer.disconnect();
      document.removeEventListener('change', note);
    };
  }, [isChoosing]);

  const choose = (keys: readonly string[]) => {
    // The set is emptied and not replaced, because `note` and `check` hold on to the same one.
    chosen.current.clear();
    for (const key of keys) chosen.current.add(key);
    for (const box of drawnBoxes()) box.checked = chosen.current.has(keyOf(box));
  };
  return { chosen, choose };
}
