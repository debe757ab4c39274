// @vitest-environment jsdom
import { useRef } from 'react';
import { expect, it } from 'vitest';
import { pageForTest } from '../foundation/testing/pageForTest';
import type { ThreadMessage } from '../server/chatAdapters/records';
import { useThreadScroll } from './useThreadScroll';

const release = () => {};

function Replies({ replies, isMenuOpen }: { replies: ThreadMessage[]; isMenuOpen: boolean }) {
  const box = useRef<HTMLDivElement>(null);
  useThreadScroll(box, true, replies, release);
  return (
    <div ref={box} id="box">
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
