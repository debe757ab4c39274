// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { afterPaint } from '../../foundation/afterPaint';
import { Conf } from '../../foundation/config/Conf';
import { isPageCovered } from '../../foundation/dialogs/useIsTopDialog';
import { handleOpenFromOutside } from '../../foundation/inputGuard/openedFromOutside';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import type { Citation } from '../../server/chatAdapters/records';
import { aChat } from '../../server/chatAdapters/testRecords';
import { AskAiChatVerbActions } from '../chat/AskAiChatVerbActions';
import { openAskAiCitationAsync } from '../chat/openAskAiCitationAsync';
import type { AskAiMessageRecord } from '../records/askAiRecords';
import { AskAiMessage, type AskAiMessageProps } from './AskAiMessage';
import { agentDisplayName } from './agentDisplayName';

/**
 * Renders one message, by default an assistant's answer with the text "Answer". `redraw` renders
 * it again with some props replaced, while `message` and `more` stay in effect.
 */
async function show(message: Partial<AskAiMessageRecord>, more: Partial<AskAiMessageProps> = {}) {
  const draw = pageForTest();
  const redraw = (again: Partial<AskAiMessageProps>) =>
    draw(
      <main>
        <AskAiMessage
          message={{ role: 'assistant', content: 'Answer', ...message }}
          readingKey="k"
          agents={[]}
          {...more}
          {...again}
        />
      </main>,
    );
  await redraw({});
  // A test may call `show` more than once, so the last `main` is the one that was just added.
  return { page: [...document.querySelectorAll('main')].at(-1) as HTMLElement, redraw };
}

it('shows an unfinished answer only when it has text or asks the user to confirm an action', async () => {
  // A space counts as no text, so nothing is rendered at all, not even the hidden label for screen
  // readers.
  expect((await show({ content: ' ', partial: true })).page.textContent).toBe('');
  const { page } = await show({ content: '', partial: true, confirmation: { confirmationId: 'c', message: 'Sure?' } });
  expect(page.textContent).toContain('Sure?');
  // The confirmation alone makes the turn appear. The element of the answer text must still be
  // missing.
  expect(page.querySelector('[data-askai-answer]')).toBeNull();
});

it.each(['**', '**Price', '**Price list*'])(
  'hides the asterisks of bold text while the rest of the answer is still arriving: "%s"',
  async (end) => {
    // The first bold word is complete, so its asterisks must disappear as well as those of the
    // unfinished end.
    const { page } = await show({ content: `See **all** of the ${end}`, partial: true });
    expect(page.textContent).not.toContain('*');
  },
);

it('shows each line of a letter in a line of its own, and copies it without empty lines in between', async () => {
  const onCopy = vi.fn();
  const { page } = await show({ content: 'Best regards,\nRobin  \nMarketing' }, { onCopy });
  // Three lines need two line breaks within the paragraph.
  expect(page.querySelectorAll('p br').length).toBe(2);
  await act(async () => page.querySelector<HTMLElement>('[title="Copy this answer"]')?.click());
  // The two spaces after "Robin" must not be copied either.
  expect(onCopy.mock.calls[0]?.[0].text).toBe('Best regards,\nRobin\nMarketing');
});

it('shows a confirmation without repeating the text of the answer, and reports the click on "Confirm"', async () => {
  const onConfirm = vi.fn();
  const message = { content: 'Delete it?', confirmation: { confirmationId: 'c', message: 'Delete it?' } };
  // This first handler does nothing. It is replaced below, before the click, to check that the
  // click reaches the latest handler and not the one from the first render.
  const { page, redraw } = await show(message, { onConfirm: async () => {} });
  // Splitting gives two parts if the text occurs exactly once.
  expect(page.textContent?.split('Delete it?').length).toBe(2);
  await redraw({ onConfirm });
  const yes = [...page.querySelectorAll('button')].find(({ textContent }) => textContent === 'Confirm');
  await act(async () => yes?.click());
  // Comparing the whole list of calls also proves that there was only one.
  expect(onConfirm.mock.calls).toEqual([['c', true]]);
});

it.each(['Confirm', 'Get human help'])('disables "%s" until the server has responded', async (label) => {
  let respond = () => {};
  // The promise stays pending until the test calls `respond`, so that the state in between can be
  // checked.
  const send = () => new Promise<void>((resolve) => (respond = resolve));
  // Has both a confirmation and an offer of human help, so that the same message serves both
  // labels.
  const message = { turnId: 't', escalationOffer: true as const, confirmation: { confirmationId: 'c' } };
  const { page } = await show(message, { escalationEnabled: true, onConfirm: send, onEscalate: send });
  const button = [...page.querySelectorAll('button')].find(({ textContent }) => textContent === label);
  await act(async () => button?.click());
  expect(button?.disabled).toBe(true);
  await act(async () => respond());
  expect(button?.disabled).toBe(false);
});

it('shows the text of an answer when its charts and other components can’t be displayed', async () => {
  // Neither component can be displayed: the chart, for example, has a string as its labels. The
  // plain text must appear instead.
  const components = [{ type: 'confirmation_prompt' }, { type: 'chart', labels: 'none' }];
  const { page } = await show({ uiResponse: { components } });
  expect(page.querySelector('[data-askai-answer]')?.textContent).toBe('Answer');
});

it.each([40, 41])('shortens a quoted message only if it is longer than 40 characters (here %i)', async (length) => {
  const text = 'x'.repeat(length);
  const { page } = await show({ citations: [{ roomId: 1, messageId: 2, text }] });
  // The tooltip has the full text in both cases. Of 41 characters, 39 remain before the ellipsis,
  // which makes 40 in total.
  expect(page.querySelector(`[title="${text}"]`)?.textContent).toBe(length > 40 ? `${'x'.repeat(39)}…` : text);
});

it('removes the Markdown characters from the excerpt of a source, but keeps the numbers and bullets of its lists', async () => {
  // Combines a numbered list, a bullet, bold and italic text, and a heading that itself starts
  // with two numbers. Only the heading's "##" may go, not "2. 5.".
  const sources = [
    { title: 'product-launch', excerpt: '1. **Photos** by Wednesday\n\n- _Shop_ page\n## 2. 5. **Stores**' },
  ];
  const citations = [{ roomId: 1, messageId: 2, text: '## 3. **Tents**' }];
  const onShare = vi.fn();
  const { page } = await show({ provenance: { sources }, citations }, { onShare });
  expect(page.querySelector('[title="3. Tents"]')?.textContent).toBe('3. Tents');
  await act(async () =>
    [...page.querySelectorAll('button')].find((each) => each.textContent === 'Share to chat')?.click(),
  );
  // The quoted message is also listed in the shared text, cleaned in the same way as on its
  // button.
  expect(onShare.mock.calls[0]?.[0].text).toContain('• 3. Tents');
  expect(page.querySelector('section article p')?.textContent).toBe(
    '1. Photos by Wednesday\n\n• Shop page\n2. 5. Stores',
  );
  await act(async () => page.querySelector<HTMLElement>('section article button')?.click());
  const paragraphs = [...document.querySelectorAll('blockquote p')].map(({ textContent }) => textContent);
  // The blank line starts a new paragraph in the preview, but the single line break before "2. 5.
  // Stores" doesn't.
  expect(paragraphs).toEqual(['1. Photos by Wednesday', '• Shop page\n2. 5. Stores']);
});

it('shows in the company’s format when a source was updated', async () => {
  // The configuration is shared by the tests of this file, so the format is removed again at the
  // end.
  Conf.Get().merge({ DateFormat: 'DD/MM/YYYY' });
  // At noon UTC it is 9 January in time zones from UTC−12 to UTC+11, so the expected date doesn't
  // depend on the usual settings of the computer.
  const { page } = await show({ provenance: { sources: [{ title: 'Prices', updatedAt: '2027-01-09T12:00:00Z' }] } });
  await act(async () => page.querySelector<HTMLElement>('section article button')?.click());
  // The drawer is rendered outside of `main`, so the whole document is searched.
  expect(document.body.textContent).toContain('Updated 09/01/2027');
  Conf.Get().merge({ DateFormat: undefined });
});

it('closes the preview of a quoted message when a click on a notification opens a chat', async () => {
  const { page } = await show({ citations: [{ roomId: 1, messageId: 2, text: 'Tents' }] });
  await act(async () => page.querySelector<HTMLElement>('[title="Tents"]')?.click());
  // Makes sure that the preview is really open. Otherwise, the last check would pass without
  // proving anything.
  expect(isPageCovered()).toBe(true);
  await act(async () => handleOpenFromOutside());
  expect(isPageCovered()).toBe(false);
});

it('lets the user reply at once after opening a quoted message of the chat beside the answer', async () => {
  // The quoted message is in room 1, the same chat that is selected here. It is therefore already
  // open when the user goes to the original.
  store.dispatch(addChats({ G1: aChat({ id: 'G1', teamId: 1 }) }));
  store.dispatch(navigationSliceActions.selectChat('G1'));
  // The test renders only the answer, so it adds a text field of its own that can receive the
  // focus.
  const composer = document.body.appendChild(document.createElement('textarea'));
  composer.id = 'editableDiv';
  const onCitationClick = (citation: Citation) => void store.dispatch(openAskAiCitationAsync(citation));
  const { page } = await show({ citations: [{ roomId: 1, messageId: 2, text: 'Tents' }] }, { onCitationClick });
  const quote = page.querySelector('[title="Tents"]') as HTMLElement;
  await act(async () => quote.click());
  // In a chat that was not open yet, this would take the focus away from the composer again.
  const returned = vi.spyOn(quote, 'focus');
  const original = [...document.querySelectorAll('button')].find((each) => each.textContent === 'Open original');
  await act(async () => original?.click());
  // Waits for the next paint, so that a focus change scheduled until then has happened before the
  // checks.
  await act(async () => void (await new Promise<void>(afterPaint)));
  expect(document.activeElement).toBe(composer);
  // The composer could have the focus in the end even if the quote had it for a moment, so this is
  // checked separately.
  expect(returned).not.toHaveBeenCalled();
  // Not part of the rendered page, so it has to be removed here to keep it out of the following
  // tests.
  composer.remove();
});

it('lets the user type details at once after a click on "Not helpful", and after a click on a reason', async () => {
  const { page } = await show({ turnId: 't' }, { onRate: async () => true });
  const buttonOf = (parent: Element, label: string) =>
    [...parent.querySelectorAll('button')].find(({ textContent }) => textContent === label);
  await act(async () => buttonOf(page, 'Not helpful')?.click());
  // The dialog must move the focus to its text field by itself.
  expect(document.activeElement?.tagName).toBe('TEXTAREA');
  // Must be cancelable, because otherwise `preventDefault` would have no effect and
  // `defaultPrevented` would stay false.
  const press = new MouseEvent('mousedown', { bubbles: true, cancelable: true });
  await act(async () => buttonOf(document.body, 'Missing something')?.dispatchEvent(press));
  // Otherwise, the browser would move the focus to the button.
  expect(press.defaultPrevented).toBe(true);
});

// Two underscores in a row must not leave an empty word or a double space. For a known alias, the
// agent's own name is used instead of "Hr".
it.each([
  ['support__desk', 'Support Desk'],
  ['sales_ops-bot', 'Sales Ops Bot'],
  ['hr', 'People Team'],
])('shows the agent with the alias "%s" as "%s"', (domain, name) => {
  expect(agentDisplayName(domain, [{ alias: 'hr', name: 'People Team' }])).toBe(name);
});

it('names the chat in which a summary would be posted, if another chat is open', async () => {
  // The chat is in the store but not selected, so the button has to name it.
  store.dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5, name: 'launch' }) }));
  const chatVerb = {
    verb: 'summarize',
    roomId: 5,
    threadRootId: null,
    history: { inThread: false, postable: true, mayReply: false },
  } as const;
  await pageForTest()(
    <AskAiChatVerbActions message={{ role: 'assistant', content: 'All is well.', turnId: '1', chatVerb }} />,
  );
  // A function, because the label has to be read again after another chat is selected.
  const label = () => [...document.querySelectorAll('button')].at(-1)?.textContent;
  expect(label()).toBe('Post to conversation (#launch)');
  // Now that the target is the open chat, its name is no longer needed on the button.
  await act(async () => store.dispatch(navigationSliceActions.selectChat('G5')));
  expect(label()).toBe('Post to conversation');
});
