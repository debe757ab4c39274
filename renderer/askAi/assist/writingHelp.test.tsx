// @vitest-environment jsdom
import { act, useState } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { guardInput } from '../../foundation/inputGuard/guardInput';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import * as service from '../service/chatOperations';
import { askAiActions } from '../state/askAiSlice';
import { AskAiComposerAssist } from './AskAiComposerAssist';
import type { AssistReplyContext } from './requestWritingHelp';

/**
 * The mocks live at module level so that tests can set their results and read their calls, while
 * `beforeEach` clears both between tests.
 */
const assist = vi.fn<typeof service.composerAssist>();
const suggest = vi.fn<typeof service.suggestReplies>();
const find = (testId: string) => document.querySelector<HTMLElement>(`[data-testid="${testId}"]`);
/**
 * The async `act` waits for the promises and state updates that the click starts. A missing
 * element is skipped silently, so a wrong test ID shows up only in a later assertion.
 */
const click = (testId: string) => act(async () => find(testId)?.click());
const shown = () => find('assist-preview')?.textContent;

let draft = '';
let write: (html: string) => void;

/**
 * Plays the part of the composer that owns the draft. Each render copies the current HTML to
 * `draft`, so tests can read it, and exposes the setter as `write`, so tests can change the draft
 * as if the user had typed.
 */
function Box({ context }: { context: AssistReplyContext | null }) {
  const [html, setHtml] = useState(draft);
  draft = html;
  write = setHtml;
  const box = { context, editorKey: 'main:G5', draftHtml: html, onReplaceDraft: setHtml, previewHostId: 'preview' };
  return <AskAiComposerAssist {...box} />;
}

const open = async (html: string, context: AssistReplyContext | null = null) => {
  draft = html;
  await pageForTest()(<Box context={context} />);
};
/**
 * The menu must be opened first, because the button for the mode is looked up only after the first
 * click has been processed.
 */
const ask = async (mode: string) => {
  await click('composer-assist');
  await click(`assist-${mode}`);
};

// `mockReset` returns the mock itself, so one expression forgets the previous test's results and
// installs the mock in place of the service function. The settings then enable the writing help in
// the shared store.
beforeEach(() => {
  vi.spyOn(service, 'composerAssist').mockImplementation(assist.mockReset());
  vi.spyOn(service, 'suggestReplies').mockImplementation(suggest.mockReset());
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  store.dispatch(
    askAiActions.askAiSettingsLoaded({
      available: true,
      retrievalEnabled: true,
      chatAgentEnabled: true,
      composerAssistEnabled: true,
      summariesEnabled: true,
      unreadDigestEnabled: true,
      smartRepliesEnabled: true,
    }),
  );
});

it('shows an improved text before it replaces the draft, and can undo the replacement', async () => {
  // The text field replaces the non-breaking space, which must not prevent undoing the replacement.
  assist.mockResolvedValue({ text: 'Please\u00a0come, @[Ann](mention:3).' });
  const pill = '<kv-mention data-id="3" data-value="Ann">Ann</kv-mention>';
  await open(`come ${pill}`);
  await ask('rewrite');
  // The slice skips the session ID and the options. What remains shows that the mention element
  // was turned into markup before it was sent.
  expect(assist.mock.calls[0]?.slice(1, 3)).toEqual(['come @[Ann](mention:3)', 'rewrite']);
  expect([shown(), draft]).toEqual([expect.stringContaining('Please\u00a0come, @Ann.'), `come ${pill}`]);
  await click('assist-apply');
  // Applying closes the preview, so `shown()` finds no element and gives undefined.
  expect([draft, shown()]).toEqual([expect.stringContaining('Please\u00a0come, <kv-mention'), undefined]);
  await click('assist-undo');
  expect([draft, find('assist-undo')]).toEqual([`come ${pill}`, null]);
});

it('returns to the draft after "Keep mine", so that Enter sends it', async () => {
  guardInput();
  // jsdom does no layout and reports no boxes for elements. With this mock every element reports
  // one box, as a displayed element would.
  vi.spyOn(Element.prototype, 'getClientRects').mockReturnValue([{}] as never);
  assist.mockResolvedValue({ text: 'Please come.' });
  await open('come');
  const text = document.body.appendChild(document.createElement('textarea'));
  text.value = 'come';
  text.dataset.composer = '';
  text.dispatchEvent(new MouseEvent('mousedown', { detail: 1, bubbles: true }));
  text.focus();
  await ask('rewrite');
  await click('assist-discard');
  expect(document.activeElement).toBe(text);
  text.remove();
});

// Both rows end as a "failed" outcome: the first because the protected link is not in the new
// text, the second because there is no response to read.
it.each([
  ['the improved text has lost a link', { text: 'See it' }],
  ['the server sends no text', undefined],
])('offers no improved text if %s', async (_what, response) => {
  assist.mockResolvedValue(response as never);
  await open('see https://a.example');
  await ask('shorten');
  expect([find('assist-apply'), shown()]).toEqual([null, expect.stringContaining('Please try again')]);
});

// The promise is resolved by hand to fix the order: request, edit, answer. The edit sets the
// preview to null, so the late answer no longer finds the preview it belongs to and is dropped.
it('ignores a suggestion when the draft has changed meanwhile', async () => {
  let respond = (_text: { text: string }) => {};
  assist.mockReturnValue(new Promise((resolve) => (respond = resolve)));
  await open('one thing');
  await ask('friendly');
  await act(async () => write('another thing'));
  await act(async () => respond({ text: 'One thing!' }));
  expect([shown(), draft]).toEqual([undefined, 'another thing']);
});

// Of the three suggestions, one has a group mention and one has mention markup. Both match
// `CALLS_PEOPLE`, so a single button is left, and clicking it fills the empty draft.
it('suggests replies when the draft is empty, but leaves out replies that mention somebody', async () => {
  suggest.mockResolvedValue({ suggestions: ['Sure.', 'Ask @here', 'Ask @[Ann](mention:3)'] });
  await open('', { scope: 'room', room_id: 5, target_message_id: 8 });
  await ask('suggest');
  const replies = [...(find('assist-preview')?.querySelectorAll<HTMLElement>('button[dir]') ?? [])];
  expect(replies.map(({ textContent }) => textContent)).toEqual(['Sure.']);
  await act(async () => replies[0]?.click());
  expect(draft).toBe('Sure.');
});
