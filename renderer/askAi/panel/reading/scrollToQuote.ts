/*
 * Brings quoted words into view by turning their character offsets into a DOM range and scrolling
 * to where that range is measured. The offsets are used only if the answer still has the same text
 * at that place.
 */
import type { AskAiQuote } from '../../state/askAiState';
import { findTurn, topToShow } from './scrollPositions';
import type { AskAiReading } from './useAskAiReadingPosition';

/** Returns a range with the characters from `start` to `end` of the element's text. */
function rangeOfText(element: HTMLElement, start: number, end: number): Range {
  const range = document.createRange();
  range.selectNodeContents(element);
  const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  let passed = 0;
  for (let node = walker.nextNode() as Text | null; node; node = walker.nextNode() as Text | null) {
    const next = passed + node.length;
    if (start >= passed && start < next) range.setStart(node, start - passed);
    // For the text nodes "Ask ", "Lena" and " or Robin", offsets 6 and 11 give position 2 in the
    // second node and 3 in the third.
    if (end > passed && end <= next) {
      range.setEnd(node, end - passed);
      break;
    }
    passed = next;
  }
  return range;
}

/** Scrolls to the quoted text. Does nothing if the answer has changed. */
export function scrollToQuote(
  quote: AskAiQuote,
  { list, pauseFollowing, scrollTo }: Pick<AskAiReading, 'list' | 'pauseFollowing' | 'scrollTo'>,
): void {
  const { start, end, sourceKey, sourceText } = quote;
  const answer = list.current && findTurn(list.current, sourceKey)?.querySelector<HTMLElement>('[data-askai-answer]');
  if (!list.current || !answer || answer.textContent?.slice(start, end) !== sourceText) return;
  // Comes first, because `scrollTo` leaves following as it is and new text would otherwise pull
  // the list away.
  pauseFollowing();
  scrollTo(topToShow(list.current, rangeOfText(answer, start, end), 1 / 3));
  list.current.focus({ preventScroll: true });
}
