import { useEffect, useRef } from 'react';

const BOXES = 'input[name="checkbox_messsages"]';

const keyOf = ({ id }: Element) => id.replace('checkbox', '');
const drawnBoxes = () => document.querySelectorAll<HTMLInputElement>(BOXES);

/**
 * The messages whose box is checked. Rows that the person scrolls away from are drawn anew when they come back, so the
 * choice is kept here, and each box gets it again.
 */
export function useChosenMessages(isChoosing: boolean) {
  const chosen = useRef(new Set<string>());
  useEffect(() => {
    if (!isChoosing) return;
    const keys = new Set<string>();
    chosen.current = keys;
    const note = ({ target }: Event) => {
      if (!(target instanceof HTMLInputElement && target.matches(BOXES))) return;
      if (target.checked) keys.add(keyOf(target));
      else keys.delete(keyOf(target));
    };
    const check = () => {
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
    chosen.current.clear();
    for (const key of keys) chosen.current.add(key);
    for (const box of drawnBoxes()) box.checked = chosen.current.has(keyOf(box));
  };
  return { chosen, choose };
}
