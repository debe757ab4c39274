// @vitest-environment jsdom
import { act, type ComponentProps } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import type { AskAiThread } from '../records/askAiRecords';
import { AskAiHistory } from './AskAiHistory';

/**
 * The number appears in both the id and the title, so aThread(1) is 't1' with "Talk 1". All have
 * the same time and therefore end up in one group.
 */
const aThread = (id: number, more: Partial<AskAiThread> = {}): AskAiThread => ({
  id: `t${id}`,
  title: `Talk ${id}`,
  active: false,
  messageCount: 2,
  updatedAt: '2026-03-01T12:00:00Z',
  ...more,
});

const shown = () => document.body.textContent ?? '';
/**
 * Finds a button by part of its text. Despite the cast, the result is undefined when there is
 * none, which a test below relies on.
 */
const button = (text: string) =>
  [...document.querySelectorAll('button')].find((each) => each.textContent?.includes(text)) as HTMLButtonElement;

/**
 * Draws the list with defaults that the given props override, and returns the onOpen mock. Passing
 * the same draw function twice updates one page instead of starting with a new one.
 */
async function drawHistory(props: Partial<ComponentProps<typeof AskAiHistory>>, draw = pageForTest()) {
  const onOpen = vi.fn();
  const nothing = () => {};
  await draw(
    <AskAiHistory
      threads={[]}
      threadsStatus="loaded"
      search={{ query: '', results: [], status: 'idle', requestId: null }}
      activeThreadId={null}
      unreadIds={[]}
      streaming={false}
      openingThreadId={null}
      busy={false}
      onQueryChange={nothing}
      onOpen={onOpen}
      onRetry={nothing}
      {...props}
    />,
  );
  return onOpen;
}

it('shows the text that matches the search, and opens the conversation at this text', async () => {
  // The different case shows that the search ignores case while the marked text keeps its own.
  const message = { role: 'assistant' as const, content: 'The TENT (big) and the tent' };
  const match = { message, query: 'tent', snippet: message.content };
  const results = [aThread(1, { match, matchStatus: 'loaded' }), aThread(2, { matchStatus: 'error' })];
  const onOpen = await drawHistory({
    threads: [aThread(3)],
    search: { query: ' tent ', results, status: 'loaded', requestId: 'r' },
  });
  expect([...document.querySelectorAll('mark')].map(({ textContent }) => textContent)).toEqual(['TENT', 'tent']);
  expect(shown()).toContain('Answer: The TENT (big) and the tent');
  expect(shown()).toContain('Passage unavailable. Open to retry.');
  // Talk 3 is among the loaded conversations but not in the results. Once the server has
  // responded, only the results count.
  expect(shown()).not.toContain('Talk 3');
  await act(async () => button('Talk 1').click());
  // The match is passed along because there is a search text. Without one, onOpen would receive
  // undefined as its second argument.
  expect(onOpen).toHaveBeenCalledExactlyOnceWith('t1', match);
});

it('until the server’s search results arrive, lists the conversations whose title matches', async () => {
  // With no results and the status 'loading', the titles are filtered locally. Both sides are
  // lowercased, so "TALK 2" finds "Talk 2".
  const search = { query: 'TALK 2', results: [], status: 'loading' as const, requestId: 'r' };
  await drawHistory({ threads: [aThread(1), aThread(2)], search });
  // If this text was above the list, the list would move when it disappears.
  expect(shown()).toMatch(/Talk 2.*Searching all conversations…/s);
  expect([button('Talk 1'), button('Talk 2')]).toEqual([undefined, expect.anything()]);
});

it('selects the last search, so that typing replaces it', async () => {
  await drawHistory({ search: { query: 'tent', results: [], status: 'loaded', requestId: 'r' } });
  // Nothing was focused before, so the list moves the focus to its search field when it is first
  // drawn. If the user were writing in another text field, the focus would stay there.
  const field = document.activeElement as HTMLInputElement;
  expect(field.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0)).toBe('tent');
});

it('shows the results of a search from the top, even if the user has scrolled down before', async () => {
  const draw = pageForTest();
  await drawHistory({ threads: [aThread(1)] }, draw);
  // The element is looked up on each call, because the one that was scrolled is replaced when the
  // query changes.
  const list = () => document.querySelector('[class*="body"]') as HTMLElement;
  list().scrollTop = 300;
  // The query changes from empty to "tent", and it is the key of the scrolled element. React
  // therefore creates a new one that starts at 0. A reused element would stay at 300.
  await drawHistory({ search: { query: 'tent', results: [aThread(2)], status: 'loaded', requestId: 'r' } }, draw);
  expect(list().scrollTop).toBe(0);
});

it('disables the other conversations while an answer is being written', async () => {
  await drawHistory({ threads: [aThread(1), aThread(2)], streaming: true, activeThreadId: 't2' });
  // Only the conversation in which the answer is being written stays usable: t2 is the active one,
  // so just t1 is locked.
  expect([button('Talk 1').disabled, button('Talk 2').disabled]).toEqual([true, false]);
});

// The two counts lie on either side of the limit: the note appears from exactly 25 conversations,
// because a full list may have been cut off.
it.each([
  [24, false],
  [25, true],
])('with %i conversations, tells the user that there may be more: %s', async (count, isSaid) => {
  await drawHistory({ threads: Array.from({ length: count }, (_, place) => aThread(place)) });
  expect(shown().includes('Showing up to 25 conversations')).toBe(isSaid);
});
