// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../../foundation/testing/pageForTest';
import type { AskAiReadingPosition } from '../../state/askAiState';
import { scrollToQuote } from './scrollToQuote';
import { type AskAiReading, useAskAiReadingPosition } from './useAskAiReadingPosition';

/**
 * Four messages are 4 * 300 = 1200 pixels high, so with a view of 400 the end is at 800.
 */
const VIEW = 400;
const TURN = 300;

/**
 * Replaced on each render of `List`, so the tests call the functions of the latest render.
 */
let reading: AskAiReading;
const stored = new Map<string, AskAiReadingPosition>();

interface ListProps {
  conversation: string;
  count: number;
  /** Pixels that were added to the last message, as if its answer had grown. */
  grown?: number;
  isStreaming?: boolean;
}

/** A list in which each message has the same height. jsdom calculates no layout, so the sizes are set by hand. */
function List({ conversation, count, grown = 0, isStreaming = false }: ListProps) {
  // The new array on each render makes the hook's layout effect run again, as a changed
  // conversation would.
  const messages = Array.from({ length: count }, () => ({ role: 'user' as const, content: '' }));
  reading = useAskAiReadingPosition({
    messages,
    conversationId: conversation,
    isStreaming,
    isPaused: false,
    readStored: () => stored.get(conversation),
    onSave: (position) => stored.set(conversation, position),
  });
  // This function is new on each render, so React calls it again with the element, before the
  // hook's layout effect reads the sizes.
  const setUp = (element: HTMLDivElement | null) => {
    reading.list.current = element;
    if (!element) return;
    const height = count * TURN + grown;
    // Keeps the position from the previous render, limited to the new height.
    let top = Math.min(element.scrollTop, height - VIEW);
    Object.defineProperties(element, {
      scrollHeight: { configurable: true, value: height },
      clientHeight: { configurable: true, value: VIEW },
      scrollTop: {
        configurable: true,
        get: () => top,
        // Limits the value as a browser does. Jumping to `scrollHeight` therefore ends at `height
        // - VIEW`.
        set: (next: number) => {
          top = Math.max(0, Math.min(next, height - VIEW));
        },
      },
    });
  };
  return (
    <div ref={setUp}>
      <div ref={reading.content} />
    </div>
  );
}

const top = () => reading.list.current?.scrollTop;
/**
 * The replaced `scrollTop` fires no scroll event, so `onScroll` is called by hand.
 */
async function scrollBy(pixels: number): Promise<void> {
  await act(async () => {
    const { current } = reading.list;
    if (current) current.scrollTop += pixels;
    reading.onScroll();
  });
}

it('scrolls along with a growing answer only while the user is at the end', async () => {
  const draw = pageForTest();
  const show = (props: ListProps) => draw(<List {...props} />);
  const end = (count: number, grown = 0) => count * TURN + grown - VIEW;

  await show({ conversation: 'a', count: 4 });
  expect(top()).toBe(end(4));
  await show({ conversation: 'a', count: 5, grown: 50, isStreaming: true });
  expect(top()).toBe(end(5, 50));
  // Scrolling up by a few pixels is enough to stop the list from scrolling along with new text.
  await scrollBy(-8);
  // The end moves from 1150 to 2000, but the list must stay at 1142.
  await show({ conversation: 'a', count: 5, grown: 900, isStreaming: true });
  expect(top()).toBe(end(5, 50) - 8);
  // At 1042 the end is 958 pixels away, far more than the 64 that count as near, so the jump is
  // offered.
  await scrollBy(-100);
  expect(reading.isJumpOffered).toBe(true);
  // The position is saved by a timer, so the test has to wait for it.
  await vi.waitFor(() => expect(stored.get('a')).toMatchObject({ following: false, top: end(5, 50) - 108 }));

  // Nothing is stored for this conversation, so it opens at its end, 200.
  await show({ conversation: 'b', count: 2 });
  expect(top()).toBe(end(2));
  expect(reading.isJumpOffered).toBe(false);
  // The stored position wins over the end. No message elements are rendered, so it has no anchor
  // and its `top` is used directly.
  await show({ conversation: 'a', count: 5, grown: 900 });
  expect(top()).toBe(end(5, 50) - 108);

  // Jumping turns following on again, so the sixth message scrolls the list to 2300.
  await act(async () => reading.jumpToLatest());
  await show({ conversation: 'a', count: 6, grown: 900 });
  expect(top()).toBe(end(6, 900));
});

it('scrolls to exactly the quoted words, even if they cross several elements', () => {
  // `findTurn` needs `CSS.escape`. The key 'a' has nothing to escape, so `String` is enough.
  vi.stubGlobal('CSS', { escape: String });
  const list = document.createElement('div');
  list.innerHTML = '<div data-askai-message-key="a"><p data-askai-answer>Ask <b>Lena</b> or Robin</p></div>';
  const shown: string[] = [];
  // jsdom calculates no layout, so the test records which text is measured.
  Range.prototype.getBoundingClientRect = function measure() {
    shown.push(this.toString());
    return new DOMRect();
  };
  // In "Ask Lena or Robin", characters 6 to 11 begin inside the bold element and end in the text
  // after it.
  const quote = { text: 'na or', start: 6, end: 11, sourceKey: 'a', sourceText: 'na or' };
  scrollToQuote(quote, { list: { current: list }, pauseFollowing() {}, scrollTo() {} });
  expect(shown).toEqual(['na or']);
});
