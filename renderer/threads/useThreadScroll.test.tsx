// @vitest-environment jsdom
import { useRef } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../foundation/testing/pageForTest';
import type { ThreadMessage } from '../server/chatAdapters/records';
import { useThreadScroll } from './useThreadScroll';

const release = () => {};

function Replies({ replies, isMenuOpen = false }: { replies: ThreadMessage[]; isMenuOpen?: boolean }) {
  const box = useRef<HTMLDivElement>(null);
  const follow = useThreadScroll(box, true, replies, release);
  return (
    <div ref={box} id="box" onScroll={follow}>
      <div>{isMenuOpen && <button type="button" aria-haspopup="menu" aria-expanded="true" />}</div>
    </div>
  );
}

it("doesn't scroll while a menu is open beside a reply, and scrolls to the newest reply afterwards", async () => {
  const draw = pageForTest();
  let replies = [{ id: '1' }] as ThreadMessage[];
  await draw(<Replies replies={replies} isMenuOpen />);
  const box = document.getElementById('box') as HTMLElement;
  const height = (value: number) => Object.defineProperty(box, 'scrollHeight', { value, configurable: true });
  const receive = async (isMenuOpen: boolean) => {
    replies = [...replies, { id: String(replies.length + 1) } as ThreadMessage];
    await draw(<Replies replies={replies} isMenuOpen={isMenuOpen} />);
  };
  height(500);
  await receive(false);
  expect(box.scrollTop).toBe(500);
  await draw(<Replies replies={replies} isMenuOpen />);
  height(600);
  await receive(true);
  expect(box.scrollTop).toBe(500);
  await draw(<Replies replies={replies} isMenuOpen={false} />);
  expect(box.scrollTop).toBe(600);
});

it('keeps the visible replies in place when the panel gets wider, and when older replies are then loaded', async () => {
  const draw = pageForTest();
  let resized = () => {};
  class Sizes {
    observe() {}
    disconnect() {}
    constructor(onResize: () => void) {
      resized = onResize;
    }
  }
  vi.stubGlobal('ResizeObserver', Sizes);
  const newest = [{ id: '3' }] as ThreadMessage[];
  await draw(<Replies replies={newest} />);
  const box = document.getElementById('box') as HTMLElement;
  const row = box.firstElementChild?.appendChild(document.createElement('article')) as HTMLElement;
  const measure = (scrollHeight: number, offsetTop: number) => {
    Object.defineProperty(box, 'scrollHeight', { value: scrollHeight, configurable: true });
    Object.defineProperty(row, 'offsetTop', { value: offsetTop, configurable: true });
  };
  Object.defineProperty(row, 'offsetHeight', { value: 50 });
  measure(900, 300);
  box.scrollTop = 290;
  box.dispatchEvent(new Event('scroll'));
  measure(600, 200);
  resized();
  expect(box.scrollTop).toBe(190);
  measure(1000, 600);
  await draw(<Replies replies={[{ id: '2' } as ThreadMessage, ...newest]} />);
  expect(box.scrollTop).toBe(590);
});
