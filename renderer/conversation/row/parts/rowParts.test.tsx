// @vitest-environment jsdom
import { act, type ReactNode, type Ref, useImperativeHandle } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import type { RichTextInputHandle, RichTextInputProps } from '../../../composer/input/RichTextInput';
import { DateTime } from '../../../foundation/dates/DateTime';
import { mentionPillHtml } from '../../../foundation/messageText/editorHtml';
import { Table } from '../../../foundation/store/Table';
import { pageForTest } from '../../../foundation/testing/pageForTest';
import type {
  ActionRequest,
  AiAffordances as Affordances,
  Message,
  Person,
} from '../../../server/chatAdapters/records';
import { aMessage } from '../../../server/chatAdapters/testRecords';
import { messageCopyText } from '../../menu/messageCopyText';
import { InlineMessageEditor } from '../editing/InlineMessageEditor';
import { AcknowledgementBar } from './AcknowledgementBar';
import { AiAffordances } from './AiAffordances';
import { senderRecord } from './senderRecord';
import { ThreadSummaryLine } from './ThreadSummaryLine';

/** Replaces the rich text input, which needs a real browser. It only stores a text and returns it. */
const input = { written: '', type: (_text: string) => {}, submit: () => {} };
vi.mock('../../../composer/input/RichTextInput', () => ({
  RichTextInput: ({ ref, handleTextChange, handleSubmit }: RichTextInputProps & { ref: Ref<unknown> }) => {
    // Reassigned on each draw, so that a test reaches the handlers of the latest props and not
    // those of an earlier draw.
    input.type = (text) => {
      input.written = text;
      handleTextChange?.(text);
    };
    input.submit = () => handleSubmit?.(() => {});
    // The editor talks to its input through this handle, so the methods it needs have to exist,
    // even those that do nothing.
    useImperativeHandle(
      ref,
      (): Partial<RichTextInputHandle> => ({
        getContent: () => input.written,
        // HTML and plain text are the same here, so markup in a test text also counts as plain
        // text.
        getPlainText: () => input.written,
        setContent: input.type,
        focus: () => {},
        placeCaretAtEnd: () => {},
      }),
    );
    return null;
  },
}));

/**
 * Months count from zero in `Date.UTC`, so this is 4 March 2026, 10:00 UTC.
 */
const sent = Date.UTC(2026, 2, 4, 10);
const text = () => document.querySelector('main')?.textContent ?? '';
/**
 * The returned function can be called repeatedly to draw new props into one page, which tests need
 * when state has to survive between draws.
 */
function page() {
  const draw = pageForTest();
  return (view: ReactNode) => draw(<main>{view}</main>);
}
const buttons = () => [...document.querySelectorAll('button')];
/**
 * The whole text of the button must match. If none does, nothing is clicked and no error is
 * thrown, so a wrong name shows only in the checks that follow.
 */
const click = (name: string) =>
  act(async () =>
    buttons()
      .find(({ textContent }) => textContent === name)
      ?.click(),
  );

beforeEach(() => {
  // jsdom has no `scrollIntoView`, so a component that calls it would throw without this.
  Element.prototype.scrollIntoView = vi.fn();
});

it.each<[string, Partial<Message>, string]>([
  ['its sender wants a confirmation', { isImportant: true }, 'Important MessageMark as Read'],
  ['its sender wants a read receipt', { isReadReceipt: true }, 'Click to Read'],
  ['the user has confirmed it', { isReadReceipt: true, markAsAcked: true }, 'Read by you'],
  [
    'the user has confirmed it on the day on which it was sent',
    { isReadReceipt: true, markAsAcked: true, msgAckAt: String(sent) },
    `Read by you at ${new DateTime(sent).showTime()}`,
  ],
  [
    'it is the user’s own, and nobody in the group has read it',
    { userId: 7, isImportant: true, ackEligibleCount: 11 },
    'Important MessageRead by 0/11',
  ],
  [
    'it is the user’s own, and has reached the other person',
    { userId: 7, isGroupChat: false, isReadReceipt: true },
    'Delivered',
  ],
  [
    'it is the user’s own, and the other person has read it',
    { userId: 7, isGroupChat: false, isReadReceipt: true, lastAckAt: sent },
    `Read at ${new DateTime(sent).showTime()}`,
  ],
  [
    'it is the user’s own, and could not be sent',
    { userId: 7, isGroupChat: false, isImportant: true, isSendFailed: true },
    'Important Message',
  ],
  ['it needs no confirmation', {}, ''],
])('shows the right confirmation status of a message when %s', async (_when, fields, expected) => {
  // The fields of a case come last and override the defaults. User 7 stands for the person
  // looking, so a case with `userId: 7` shows the sender's view.
  const message = aMessage({ createdAt: sent, ...fields });
  const nothing = () => {};
  await page()(
    <AcknowledgementBar
      message={message}
      isOwn={message.userId === 7}
      onAcknowledge={nothing}
      onOpenReport={nothing}
    />,
  );
  // The strip is compared as a whole, so a mark or status too many fails as well. A failed
  // message, for example, must show its star and no status.
  expect(text()).toBe(expected);
});

it('lets only permitted people decide on an action that the AI has proposed, and only before it expires', async () => {
  const request = {
    id: 'r1',
    summary: 'Order tents',
    status: 'pending',
    permittedConfirmerIds: [7],
    expiresAt: null,
  } as unknown as ActionRequest;
  const onConfirm = vi.fn();
  const draw = page();
  // The defaults describe someone who may decide; the draws below change one condition at a time.
  const show = (changes: Partial<ActionRequest>, userId = 7, resolving = false) =>
    draw(
      <AiAffordances
        affordances={{ actionRequest: { ...request, ...changes } }}
        currentUserId={userId}
        resolving={resolving}
        onConfirm={onConfirm}
      />,
    );
  await show({});
  await click('Confirm');
  expect(onConfirm).toHaveBeenCalledWith('r1');
  await show({}, 7, true);
  // While the decision is being sent, the buttons are disabled, but no status text follows them.
  expect([buttons().every(({ disabled }) => disabled), text()]).toEqual([true, 'Order tentsConfirmCancel']);
  // User 8 isn't among the permitted people, so the status text explains why the buttons are
  // disabled.
  await show({}, 8);
  expect([buttons().every(({ disabled }) => disabled), text()]).toEqual([
    true,
    expect.stringMatching(/Waiting for confirmation$/),
  ]);
  // The status is still "pending" here; the deadline in the past is what makes it expired.
  await show({ expiresAt: '2020-01-01T00:00:00Z' });
  expect([buttons().every(({ disabled }) => disabled), text()]).toEqual([true, expect.stringMatching(/Expired$/)]);
});

it('shows to which messages an AI answer refers, and lets the user hide the label "Summary by Ask AI"', async () => {
  // The lengths lie on both sides of the limit: 40 characters still fit, and 41 are cut.
  const citations = [40, 41].map((length) => ({ roomId: 5, messageId: length, text: 'x'.repeat(length) }));
  const affordances: Affordances = { provenance: 'summary', citations };
  await page()(<AiAffordances affordances={affordances} />);
  // The empty text belongs to the button that hides the label, which contains only an icon.
  expect(buttons().map(({ textContent }) => textContent)).toEqual(['', 'x'.repeat(40), `${'x'.repeat(39)}…`]);
  expect(text()).toContain('Summary by Ask AI');
  await click('');
  expect(text()).not.toContain('Summary by Ask AI');
});

it("takes the author's name and photo from the message if the store doesn't have them", () => {
  const ana = { id: 8, name: 'Ana Lima', photo: '/8.png', hasDefaultImage: false } as Person;
  const people = Table.of({ 8: ana });
  const message = { userId: 8, userName: 'Ana', userImage: '/old.png' };
  // `toBe` checks that the stored record itself is returned, not a copy with the same fields.
  expect(senderRecord(people, message)).toBe(ana);
  const fallback = { id: 9, name: 'Ana', photo: '/old.png', hasDefaultImage: false };
  // User 9 isn't in the table, so the record is built from the message.
  expect(senderRecord(people, { ...message, userId: 9 })).toEqual(fallback);
  // With neither a name nor a photo, the texts are empty and the person counts as having the
  // default image.
  expect(senderRecord(people, { userId: 9 })).toEqual({ id: 9, name: '', photo: '', hasDefaultImage: true });
});

it.each<[string, Partial<Message>, string]>([
  [
    'the text with the names of mentioned people',
    { message: 'Hi @9 &amp; all<br>Bye', mentionTags: { 9: { id: '9', mentionName: 'Ben' } as never } },
    'Hi @Ben & all\nBye',
  ],
  ['the translation if it is shown', { message: 'Hallo', translatedText: ' Hello ' }, 'Hello'],
  [
    'the original text if the translation is hidden',
    { message: 'Hallo', translatedText: 'Hello', translationVisible: false },
    'Hallo',
  ],
  [
    'a poll with its answers',
    { message: '', poll: { question: 'Lunch? ', options: [{ text: 'Pizza' }, { text: ' ' }] } as never },
    'Lunch?\nPizza',
  ],
  [
    'a forwarded message as a quote',
    {
      message: '',
      attachment: { id: 3 },
      forwardedFrom: { note: 'Look', quotedText: '@[Ben](mention:8)\n\n@[Team](group:7)' } as never,
    },
    'Look\n\n> @Ben\n>\n> @Team',
  ],
])('when the user copies a message, copies %s', (_what, fields, expected) => {
  // The cases also pin down details: entities are decoded, `<br>` becomes a line break, a blank
  // poll answer is dropped, and an empty line inside a quote still gets its ">".
  expect(messageCopyText(aMessage(fields))).toBe(expected);
});

it('saves an edited message with its mentions, except when the text is unchanged, empty or too long', async () => {
  const onSave = vi.fn();
  const onCancel = vi.fn();
  const onChange = vi.fn();
  const draw = page();
  const drawEditor = (canSave: boolean) =>
    draw(
      <InlineMessageEditor
        draft="edit"
        initialHtml="Hello"
        mentions={{}}
        canSave={canSave}
        onChange={onChange}
        onSave={onSave}
        onCancel={onCancel}
      />,
    );
  await drawEditor(true);
  await act(async () => input.submit());
  // Submitting the unchanged text closes the editor like a cancel, without saving.
  expect([onSave.mock.calls, onCancel.mock.calls.length]).toEqual([[], 1]);
  // One text is only spaces, and the other is a single character over the limit of 4000.
  for (const refused of ['  ', 'a'.repeat(4001)]) {
    await act(async () => input.type(refused));
    await act(async () => input.submit());
  }
  // The overlong text was typed last, so the counter shows its length.
  expect(text()).toContain('4001/4000');
  expect(onSave).not.toHaveBeenCalled();
  const edited = `Hello again, ${mentionPillHtml({ key: 9, id: 9, name: 'Ben' })} `;
  await act(async () => input.type(edited));
  // The message is still being sent, so the edited text can't be saved yet.
  await drawEditor(false);
  // Submitting is refused while `canSave` is false, and the text must not get lost by it.
  await act(async () => input.submit());
  expect(onSave).not.toHaveBeenCalled();
  await drawEditor(true);
  // Nothing was typed again since the refusal, so this also shows that the edited text survived
  // the new draw.
  await act(async () => input.submit());
  // The mention is saved in its text form, and the space at the end is gone.
  expect(onSave.mock.calls).toEqual([['Hello again, @[Ben](mention:9)', undefined]]);
  // The change handler, on the other hand, gets the raw content, with the mention as HTML and the
  // space still there.
  expect(onChange.mock.lastCall).toEqual([edited]);
});

it('updates the age of the last reply in a thread as time passes', async () => {
  // The clock has to be replaced before the line is drawn, or the component would start real
  // timers that the test can't move.
  vi.useFakeTimers({ now: sent });
  await page()(<ThreadSummaryLine summary={{ repliers: [], replyCount: 1, lastReplyAt: sent }} onOpen={() => {}} />);
  // Read now, because the page shows only the newer text after the clock has moved.
  const early = text();
  // 3,600,000 ms are one hour. `act` makes sure that the updates caused by the timers are drawn
  // before the text is read.
  await act(async () => vi.advanceTimersByTime(3_600_000));
  // Restored before the check, so that a failure doesn't leave the fake clock in place.
  vi.useRealTimers();
  expect([early, text()]).toEqual([
    expect.stringContaining('less than a min ago'),
    expect.stringContaining('hour ago'),
  ]);
});
