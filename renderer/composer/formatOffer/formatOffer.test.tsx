// @vitest-environment jsdom
import { configureStore } from '@reduxjs/toolkit';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import * as askAi from '../../askAi/service/chatOperations';
import { type RootState, rootReducer } from '../../foundation/store/rootReducer';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { FormatOfferModal } from './FormatOfferModal';
import { answerFormatOffer, cancelAllFormatOffers, offerFormatBeforeSend } from './offerFormatBeforeSend';
import { sameProtectedTokens, sameWords, wordDiff } from './wordDiff';

describe('two texts are compared word by word', () => {
  // Runs of white space are tokens too. From "a b c" to "a c", both "b" and the space after it are
  // removed, and they merge into the one run "-b ". When dropping an old word and adding a new one
  // are equally good, the removal comes first, hence "-b" before "+c".
  test.each([
    ['a b', 'a c', 'a |-b|+c'],
    ['a b c', 'a c', 'a |-b |c'],
    ['', 'a', '+a'],
    ['a', 'a', 'a'],
    ['one two three', 'three two one', '-one|+three| two |-three|+one'],
  ])('describes the difference between "%s" and "%s" as "%s"', (one, other, runs) => {
    const marks = { same: '', removed: '-', added: '+' };
    const written = wordDiff(one, other).map(({ kind, text }) => marks[kind] + text);
    expect(written.join('|')).toBe(runs);
  });

  it('compares only the start and the end of two long texts', () => {
    // Each text has 1803 tokens: "start", a space, 900 pairs of a word and a space, and "end". The
    // table would need 1804 × 1804 cells, far above the limit of 500,000, so `wordDiff` falls back
    // to comparing the two ends.
    const words = (word: string) => `start ${`${word} `.repeat(900)}end`;
    const runs = wordDiff(words('x'), words('y'));
    expect(runs.map(({ kind }) => kind)).toEqual(['same', 'removed', 'added', 'same']);
    expect([runs[0]?.text, runs[3]?.text]).toEqual(['start ', ' end']);
  });
});

// The list markers "- " and "2) " are removed before the words are collected. Otherwise the 2
// would count as an added word. Upper and lower case count as different.
test.each([
  ['Buy milk, eggs', '- Buy milk\n2) eggs', true],
  ['The colour', 'The color', false],
  ['The end', 'the end', false],
])('compares the words of "%s" and "%s" (the same: %s)', (one, other, isSame) => {
  expect(sameWords(one, other)).toBe(isSame);
});

test.each([
  ['@here see `x` and https://a.b/c', 'see https://a.b/c\n`x` @here', true],
  ['https://a.b', '', false],
  ['hi', 'hi @Channel', false],
  ['@[Ann](mention:7)', '@[Anna](mention:7)', false],
  ['@herewith', 'herewith', true],
])('compares the code, links and mentions of "%s" and "%s" (the same: %s)', (one, other, isSame) => {
  expect(sameProtectedTokens(one, other)).toBe(isSame);
});

describe('Ask AI offers to format a long text before it is sent', () => {
  const askAiState = {
    composerAssistEnabled: true,
    composerCapabilities: { modes: ['format'], formats: ['chat_body'], context_scopes: [] },
  };
  const { dispatch, getState } = configureStore({
    // `canOffer` needs the assist settings and a session ID. Adding them after each action keeps
    // them in place whatever the root reducer returns.
    reducer: (state: RootState | undefined, action) => {
      const next = rootReducer(state, action);
      return { ...next, askAi: { ...next.askAi, ...askAiState }, auth: { ...next.auth, sessionId: 't' } };
    },
    middleware: (defaults) => defaults({ serializableCheck: false, immutableCheck: false }),
  });
  // 120 words with their spaces make 599 characters after trimming, and one dot fills them up to
  // 600, exactly the minimum for an offer.
  const body = 'word '.repeat(120).trim().padEnd(600, '.');
  // Only a paragraph break and a list marker are new, so the words still match and `propose`
  // accepts this text.
  const neat = body.replace('word word', 'word\n\n- word');
  const assist = vi.fn();
  const offer = (text = body) => dispatch(offerFormatBeforeSend({ body: text }));

  // The `edit` case below saves that offers are turned off. Without clearing the storage, later
  // tests would get no offer.
  beforeEach(() => {
    localStorage.clear();
    assist.mockReset().mockResolvedValue({ text: neat });
    vi.spyOn(askAi, 'composerAssist').mockImplementation(assist);
  });

  it('offers to format a text only if it is long and contains no Markdown', () => {
    // The three texts fail for different reasons: 599 characters are too few, 4001 are too many,
    // and the heading is Markdown.
    expect([offer(body.slice(1)), offer(body.padEnd(4001, '.')), offer(`# Title\n${body}`)]).toEqual([
      null,
      null,
      null,
    ]);
    localStorage.setItem('format_offer_modal', 'true');
    expect(offer()).toBeNull();
    expect(assist).not.toHaveBeenCalled();
  });

  test.each([
    ['formatted', { send: true, formatted: neat }],
    ['original', { send: true, formatted: null }],
    ['edit', { send: false }],
  ] as const)(
    'when the user answers the offer with "%s", returns whether to send the message, and with which text',
    async (choice, decision) => {
      const decided = offer();
      // The offer opens in the same call, before Ask AI has responded, so the dialog can show that
      // it is working.
      expect(getState().composer.formatOffer?.text).toBeNull();
      await vi.waitFor(() => expect(getState().composer.formatOffer?.text).toBe(neat));
      expect(assist).toHaveBeenCalledWith('t', body, 'format', { format: 'chat_body' });
      // Only the `edit` case ticks the checkbox. This shows that the setting is saved even when
      // the message isn't sent.
      dispatch(answerFormatOffer({ choice, dontShowAgain: choice === 'edit' }));
      expect(await decided).toEqual(decision);
      expect(localStorage.getItem('format_offer_modal')).toBe(choice === 'edit' ? 'true' : null);
    },
  );

  // Each response fails another check in `propose`. The third has a usable text, but its outcome
  // overrules it. The missing one is read as an empty text, which lacks the words of the original.
  test.each([
    ['contains another word', { text: neat.replace('word', 'words') }],
    ['mentions the whole room', { text: `${neat} @here` }],
    ['says that nothing has changed', { text: neat, outcome: 'unchanged' }],
    ['is missing', undefined],
  ])('sends the original text if the response of Ask AI %s', async (_name, response) => {
    assist.mockResolvedValue(response);
    // Nobody answers here: the promise settles by itself, so a useless response doesn't hold up
    // the message.
    expect(await offer()).toEqual({ send: true, formatted: null });
    expect(getState().composer.formatOffer).toBeNull();
  });

  it('cancels an offer to format a text when the next offer is made or the user signs out', async () => {
    const first = offer();
    // Opening the second offer closes the first, whose sender would otherwise wait forever.
    const second = offer();
    expect(await first).toEqual({ send: false });
    cancelAllFormatOffers();
    expect(await second).toEqual({ send: false });
  });

  it('sends the original text when the user presses Enter again', async () => {
    await pageForTest()(<FormatOfferModal offer={{ token: 1, text: null }} onAnswer={vi.fn()} />);
    // Enter presses the focused button, so the focus must be on the one that sends the original
    // text. It may arrive after the first render, hence the wait.
    await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('Send as is'));
  });

  it('shows a preview of the formatted text, without clickable links', async () => {
    const draw = pageForTest();
    const answer = vi.fn();
    const find = (name: string) => document.querySelector<HTMLButtonElement>(`[data-testid="format-offer-${name}"]`);
    await draw(<FormatOfferModal offer={{ token: 1, text: null }} onAnswer={answer} />);
    expect([find('preview'), find('formatted')?.disabled, find('original')?.disabled]).toEqual([null, true, false]);
    // Drawing again with the same token and a text stands for the response arriving in the open
    // dialog.
    await draw(<FormatOfferModal offer={{ token: 1, text: '- one\n- [two](https://a.b)' }} onAnswer={answer} />);
    expect(find('preview')?.querySelectorAll('li')).toHaveLength(2);
    expect(find('preview')?.querySelector('a')).toBeNull();
    find('formatted')?.click();
    expect(answer).toHaveBeenCalledWith({ choice: 'formatted', dontShowAgain: false });
  });
});
