// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { MessageSearchResults, type MessageSearchRow } from './MessageSearchResults';
import { hitConversationLabel, hitSnippetSegments } from './searchHits';

// Covers `hitSnippetSegments` and `hitConversationLabel` as plain functions, without drawing
// anything.
it('splits the text of a search result at the matching words, and labels threads and conversations', () => {
  expect(hitSnippetSegments({ snippet_html: 'a <mark>tent</mark> &lt; b' })).toEqual(['a ', 'tent', ' < b']);
  // An empty `snippet_html` falls back to `body`, which is decoded as one segment and never split,
  // so an encoded tag stays visible as text.
  expect(hitSnippetSegments({ snippet_html: '', body: 'a &lt;mark&gt;' })).toEqual(['a <mark>']);
  // The match lies inside the mention's name. Mention markup must become text before the split at
  // the marks, or its brackets and ID would end up in the segments.
  const mention = '@[Ada <mark>Hale</mark>](mention:1) **hi**';
  expect(hitSnippetSegments({ snippet_html: mention })).toEqual(['@Ada ', 'Hale', ' hi']);
  // Cut at both ends: the `](mention:1)` without a start and the `[` without an end must both
  // disappear.
  const cut = '…Hale](mention:1) the <mark>tent</mark> of @[Ada Ha…';
  expect(hitSnippetSegments({ snippet_html: cut })).toEqual(['…Hale the ', 'tent', ' of @Ada Ha…']);
  // A thread without a count shows 0 replies, and a hit without a `kind` gets no label.
  const labels = [{ kind: 'thread', reply_count: 1 }, { kind: 'thread' }, { kind: 'stretch', message_count: 3 }, {}];
  expect(labels.map(hitConversationLabel)).toEqual([
    'Thread · 1 reply',
    'Thread · 0 replies',
    'Conversation · 3 messages',
    null,
  ]);
});

it('shows the found messages when the search is done, with the matching words in bold', async () => {
  // `row` takes its `snippetSegments` from `line`, so "my tent" is expected twice.
  const line = { key: '2', senderName: 'Ada', snippetSegments: ['my ', 'tent'] };
  const row = { ...line, key: '1', avatar: { name: 'Bo' }, senderName: 'Bo', roomName: 'sales', relativeDate: 'Today' };
  const rows = [
    { ...row, conversationLabel: null, notJoined: true, matchingLines: [line] },
  ] as unknown as MessageSearchRow[];
  const draw = pageForTest();
  const show = (status: 'idle' | 'done' | 'error') =>
    draw(
      <MessageSearchResults
        rows={rows}
        status={status}
        hasMore
        loadingMore={false}
        onShowMore={() => {}}
        onRowClick={() => {}}
      />,
    );
  const section = () => document.querySelector('section');
  // The rows are passed in each status, so it is `status` alone that hides them here.
  await show('idle');
  expect(section()).toBeNull();
  await show('error');
  expect(section()?.textContent).toBe("MessagesCouldn't search messages right now.");
  await show('done');
  // `textContent` joins the elements without spaces.
  expect(section()?.textContent).toMatch(/^Messages.*BoTodaysalesNot joinedmy tentAda: my tentShow more$/);
  // Names are bold too, not only the segments with an odd index.
  expect([...document.querySelectorAll('b')].map(({ textContent }) => textContent)).toEqual([
    'Bo',
    'tent',
    'Ada:',
    'tent',
  ]);
});
