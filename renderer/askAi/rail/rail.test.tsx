// @vitest-environment jsdom
import { expect, it } from 'vitest';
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

it.each([
  [0, ['Chats', 'Library']],
  [3, ['Chats', 'PINNED', 'RECENT', 'Library']],
])('lists the latest conversations below %i pinned conversations', async (pinned, headings) => {
  const threads = Array.from({ length: 16 }, (_, id) => thread(id, id < pinned));
  await pageForTest()(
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
    />,
  );
  const textsOf = (selector: string) => [...document.querySelectorAll(selector)].map(({ textContent }) => textContent);
  expect(textsOf('h3')).toEqual(headings);
  // One conversation has no title yet and is left out.
  expect(textsOf('[title^="Thread"]')).toHaveLength(10 + Math.max(0, pinned - 1));
  expect(textsOf('[aria-current]')).toEqual(['Thread 5']);
  expect(textsOf('[title="Saved answers"]')).toEqual([]);
});
