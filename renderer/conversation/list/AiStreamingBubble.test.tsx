// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { tarnisRealtimeSliceActions } from '../../realtime/state/tarnisRealtimeSlice';
import { AiStreamingBubble } from './AiStreamingBubble';

it('leaves out the marks of headings and bold text while the assistant is writing', async () => {
  // The `#3` must stay, because a `#` counts as a heading mark only at the start of a line and
  // before a space. The last `**` has no partner yet, as in a half-written answer, but is removed
  // all the same.
  const delta = '## Tents\n- **Ann**: “We have #3” and **B';
  store.dispatch(tarnisRealtimeSliceActions.aiStreamChanged({ roomId: 4, clientMessageId: 'a', seq: 1, delta }));
  await pageForTest()(<AiStreamingBubble roomId={4} isGroupChat={false} />);
  const lines = [...document.querySelectorAll('[data-ai-streaming] [dir]')].map(({ textContent }) => textContent);
  expect(lines).toEqual(['Tents', '- Ann: “We have #3” and B']);
});
