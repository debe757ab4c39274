// @vitest-environment jsdom
import { act } from 'react';
import { expect, it } from 'vitest';
import { guardInput } from '../../foundation/inputGuard/guardInput';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { toAskAiLinks } from '../records/toAskAiThread';
import { AskAiThreadRail } from './AskAiThreadRail';

const thread = (id: number, pinned = false) => ({
  id: String(id),
  title: id === 1 ? null : `Thread ${id}`,
  pinned,
  active: false,
  messageCount: 2,
  updatedAt: null,
});
const nothing = () => {};

const drawRail = (threads: ReturnType<typeof thread>[]) => (
  <AskAiThreadRail
    view={{ kind: 'chat' }}
    savedEnabled={false}
    title="Ask AI"
    threads={threads}
    activeThreadId="5"
    links={toAskAiLinks(null)}
    threadActionsBusy={false}
    onNewChat={nothing}
    onSelectThread={nothing}
    onSelect={nothing}
    onOpenWeb={nothing}
    onCollapse={nothing}
  />
);

it.each([
  [0, ['Chats', 'Library']],
  [3, ['Chats', 'PINNED', 'RECENT', 'Library']],
])('lists the latest conversations below %i pinned conversations', async (pinned, headings) => {
  const threads = Array.from({ length: 16 }, (_, id) => thread(id, id < pinned));
  await pageForTest()(drawRail(threads));
  const textsOf = (selector: string) => [...document.querySelectorAll(selector)].map(({ textContent }) => textContent);
  expect(textsOf('h3')).toEqual(headings);
  // One conversation has no title yet and is left out.
  expect(textsOf('[title^="Thread"]')).toHaveLength(10 + Math.max(0, pinned - 1));
  expect(textsOf('[aria-current]')).toEqual(['Thread 5']);
  expect(textsOf('[title="Saved answers"]')).toEqual([]);
});

it('does not move the conversations after an answer while the pointer is moving', async () => {
  guardInput();
  const draw = pageForTest();
  await draw(drawRail([thread(2), thread(3)]));
  await act(async () => document.body.dispatchEvent(new MouseEvent('pointermove', { clientX: 5, bubbles: true })));
  await draw(drawRail([thread(3), thread(2)]));
  const titles = [...document.querySelectorAll('[title^="Thread"]')].map(({ textContent }) => textContent);
  expect(titles.slice(-2)).toEqual(['Thread 2', 'Thread 3']);
});
