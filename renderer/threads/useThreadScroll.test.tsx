// @vitest-environment jsdom
import { useRef } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../foundation/testing/pageForTest';
import type { ThreadMessage } from '../server/chatAdapters/records';
import { useThreadScroll } from './useThreadScroll';

/**
 * Defined once at module level, so its identity stays the same between renders and the hook's
 * effect that depends on it does not run again for that reason.
 */
const release = () => {};
/**
 * Must also keep one identity. The hook reports from the cleanup of an effect that depends on this
 * function, so a new function per render would report a disappearance at each render.
 */
const onLeaveAtEnd = vi.fn();

/**
 * Calls the hook as a thread would, but draws only the button of an open menu and no replies.
 * jsdom has no layout and reports every size as 0, so the tests set the heights themselves and
 * pass `replies` only to trigger the hook.
 */
function Replies({ replies, isMenuOpen = false }: { replies: ThreadMessage[]; isMenuOpen?: boolean }) {
  const box = useRef<HTMLDivElement>(null);
  const follow = useThreadScroll(box, true, replies, release, onLeaveAtEnd);
  return (
    <div ref={box} id="box" onScroll={follow}>
      <div>{isMenuOpen && <button type="button" aria-haspopup="menu" aria-expanded="true" />}</div>
    </div>
  );
}

it("doesn't scroll while a menu is open or the mouse button is pressed, and scrolls to the newest reply afterwards", async () => {
  const draw = pageForTest();
  let replies = [{ id: '1' }] as ThreadMessage[];
  await draw(<Replies replies={replies} isMenuOpen />);
  const box = document.getElementById('box') as HTMLElement;
  // Puts an own property on the element, which hides jsdom's value of 0. It is configurable
  // because this test changes the height several times.
  const height = (value: number) => Object.defineProperty(box, 'scrollHeight', { value, configurable: true });
  const receive = async (isMenuOpen: boolean) => {
    replies = [...replies, { id: String(replies.length + 1) } as ThreadMessage];
    await draw(<Replies replies={replies} isMenuOpen={isMenuOpen} />);
  };
  height(500);
  // Closes the menu and adds a reply in the same render. The layout effect runs after the button
  // has left the DOM, so it finds no open menu and scrolls at once.
  await receive(false);
  expect(box.scrollTop).toBe(500);
  await draw(<Replies replies={replies} isMenuOpen />);
  height(600);
  await receive(true);
  expect(box.scrollTop).toBe(500);
  // The list is the same array, so the layout effect does not run. The scroll to 600 comes from
  // the MutationObserver, which notices that the button was removed.
  await draw(<Replies replies={replies} isMenuOpen={false} />);
  expect(box.scrollTop).toBe(600);

  // The user is selecting text. jsdom doesn't know `:active`.
  const find = vi.spyOn(box, 'querySelector').mockImplementation((names) => (names.includes(':active') ? box : null));
  height(700);
  await receive(false);
  expect(box.scrollTop).toBe(600);
  // From here on nothing matches, as if the mouse button had been released. The `pointerup` event
  // then makes the hook catch up synchronously, so the position can be checked without waiting.
  find.mockReturnValue(null);
  window.dispatchEvent(new Event('pointerup'));
  expect(box.scrollTop).toBe(700);
});

it('scrolls to a reply that the user sends after scrolling up, but not to the replies of others', async () => {
  const draw = pageForTest();
  const reply = (id: string, pending = false) => ({ id, pending }) as ThreadMessage;
  const [first, own] = [reply('1'), reply('2', true)];
  await draw(<Replies replies={[first]} />);
  const box = document.getElementById('box') as HTMLElement;
  Object.defineProperty(box, 'scrollHeight', { value: 500 });
  // With a height of 500 and a `clientHeight` of 0, position 100 is 400 pixels from the end, well
  // over the limit of 40. The event is needed because the hook updates its idea of the position
  // only in the scroll handler.
  const scrollUp = () => {
    box.scrollTop = 100;
    box.dispatchEvent(new Event('scroll'));
  };
  scrollUp();
  await draw(<Replies replies={[first, own]} />);
  expect(box.scrollTop).toBe(500);
  scrollUp();
  // The reply of someone else is inserted before the pending one. The last id is still '2', so the
  // hook does not take it for a newly sent reply and leaves the position at 100.
  await draw(<Replies replies={[first, reply('3'), own]} />);
  expect(box.scrollTop).toBe(100);
});

it('reports when the thread disappears, but only if it was at its end', async () => {
  const draw = pageForTest();
  const open = () => draw(<Replies replies={[{ id: '1' }] as ThreadMessage[]} />);
  // The mock is shared by all tests here, so calls counted earlier must be dropped before the
  // exact count is checked.
  onLeaveAtEnd.mockClear();
  await open();
  await draw(null);
  expect(onLeaveAtEnd).toHaveBeenCalledOnce();
  await open();
  const box = document.getElementById('box') as HTMLElement;
  Object.defineProperty(box, 'scrollHeight', { value: 500 });
  // The position is 0 and the height is now 500, so this event marks the thread as not at its end.
  // The second disappearance therefore leaves the count at one.
  box.dispatchEvent(new Event('scroll'));
  await draw(null);
  expect(onLeaveAtEnd).toHaveBeenCalledOnce();
});

/** Replaces the browser's `ResizeObserver`. Returns a function that reports a new size of an element to the page. */
function fakeSizes(): (element: Element | null) => void {
  // Keeps the latest callback for each observed element. The hook observes the box and its content
  // with one observer, so a test can report a resize of either.
  const observed = new Map<Element, () => void>();
  class Sizes {
    constructor(private readonly onResize: () => void) {}
    observe(element: Element) {
      observed.set(element, this.onResize);
    }
    disconnect() {}
  }
  // Must happen before the component is drawn, because the hook creates its observer in an effect
  // on mounting.
  vi.stubGlobal('ResizeObserver', Sizes);
  return (element) => element && observed.get(element)?.();
}

it('still shows the newest reply when the reply box grows', async () => {
  const draw = pageForTest();
  const resize = fakeSizes();
  await draw(<Replies replies={[{ id: '1' } as ThreadMessage]} />);
  const box = document.getElementById('box') as HTMLElement;
  Object.defineProperty(box, 'scrollHeight', { value: 500 });
  // No scroll event has arrived since the first render, so the hook still considers the thread to
  // be at its end and scrolls to the new height.
  resize(box);
  expect(box.scrollTop).toBe(500);
});

it('keeps the visible replies in place when the panel gets wider, and when older replies are then loaded', async () => {
  const draw = pageForTest();
  const resize = fakeSizes();
  const newest = [{ id: '3' }] as ThreadMessage[];
  await draw(<Replies replies={newest} />);
  const box = document.getElementById('box') as HTMLElement;
  // A row added by hand, because `Replies` draws none. The hook looks for the first visible row
  // among the children of this element.
  const row = box.firstElementChild?.appendChild(document.createElement('article')) as HTMLElement;
  const measure = (scrollHeight: number, offsetTop: number) => {
    Object.defineProperty(box, 'scrollHeight', { value: scrollHeight, configurable: true });
    Object.defineProperty(row, 'offsetTop', { value: offsetTop, configurable: true });
  };
  Object.defineProperty(row, 'offsetHeight', { value: 50 });
  measure(900, 300);
  box.scrollTop = 290;
  // The row ends at 300 + 50 = 350, below the position 290, so it is the first visible one. The
  // hook remembers that it starts 300 - 290 = 10 pixels under the upper edge.
  box.dispatchEvent(new Event('scroll'));
  measure(600, 200);
  // The row has moved to 200, so the position becomes 200 - 10 = 190. The hook also records the
  // new height of 600, on which the next step depends.
  resize(box.firstElementChild);
  expect(box.scrollTop).toBe(190);
  measure(1000, 600);
  // The first id changes from '3' to '2', which the hook takes as older replies being loaded. It
  // adds the growth of 1000 - 600 = 400 to 190, giving 590, and the row at 600 is again 10 pixels
  // under the edge.
  await draw(<Replies replies={[{ id: '2' } as ThreadMessage, ...newest]} />);
  expect(box.scrollTop).toBe(590);
});
