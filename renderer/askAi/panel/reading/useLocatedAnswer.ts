import { useEffect, useEffectEvent } from 'react';
import { topToShow } from './scrollPositions';
import type { AskAiReading } from './useAskAiReadingPosition';

const HIGHLIGHT_MS = 4500;

/**
 * Scrolls to the answer that the user has chosen, for example in the search results. Ends its highlighting after a few
 * seconds.
 */
export function useLocatedAnswer(
  isShown: boolean,
  { list, pauseFollowing, scrollTo }: Pick<AskAiReading, 'list' | 'pauseFollowing' | 'scrollTo'>,
  onSeen: () => void,
): void {
  const show = useEffectEvent(() => {
    const turn = list.current?.querySelector<HTMLElement>('[data-askai-search-match]');
    if (!list.current || !turn) return;
    pauseFollowing();
    scrollTo(topToShow(list.current, turn.querySelector('[data-askai-find-id]') ?? turn, 1 / 3));
    turn.focus({ preventScroll: true });
  });
  const endHighlight = useEffectEvent(() => {
    // The answer can have the keyboard focus only while it is highlighted. The list gets the focus, so that the arrow
    // keys still scroll.
    if (document.activeElement?.matches('[data-askai-search-match]')) list.current?.focus({ preventScroll: true });
    onSeen();
  });
  useEffect(() => {
    if (!isShown) return;
    show();
    const timer = setTimeout(endHighlight, HIGHLIGHT_MS);
    return () => clearTimeout(timer);
  }, [isShown]);
}
