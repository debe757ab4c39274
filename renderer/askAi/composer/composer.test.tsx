// @vitest-environment jsdom
import { act, type ComponentProps, useState } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { AskAiComposer } from './AskAiComposer';
import { addComposerFiles } from './addComposerFiles';
import { type ComposerKeyContext, composerKeyAction } from './composerKeys';
import { insertDictatedText } from './insertDictatedText';

/**
 * The order matters, because a test expects the second agent to be picked. "hum" occurs only in
 * the name of that agent and "hr" only in its alias, so the tests cover both fields.
 */
const agents = [
  { alias: 'people', name: 'People' },
  { alias: 'hr', name: 'Human resources' },
];
/**
 * Looks the field up again on each call, so a test never holds an element that has been replaced.
 */
const box = () => document.querySelector('textarea') as HTMLTextAreaElement;

type Props = ComponentProps<typeof AskAiComposer>;

const usual = {
  streaming: false,
  editing: false,
  suggestion: null,
  quote: undefined,
  agents,
  agent: null,
  draft: '',
  attachments: [],
  uploads: [],
  uploading: false,
  fileFor: () => undefined,
  seedDraft: null,
  focusTick: 0,
  voiceEnabled: false,
  clearEnabled: true,
};

/** A question field for tests. Keeps the draft, like the store in the app. */
function Held(props: Props) {
  // The draft prop counts only at the first render. Later changes come from typing or from the
  // composer itself.
  const [draft, setDraft] = useState(props.draft);
  // Empties the draft after passing the text on. The composer gets its text from this state, so
  // without the reset a second Enter would send the same question again.
  const send = (text: string) => {
    props.onSend(text);
    setDraft('');
  };
  return <AskAiComposer {...props} draft={draft} onDraftChange={setDraft} onSend={send} />;
}

/**
 * Renders the composer and returns the mocks for assertions. The props of a test are spread last,
 * so they win over the defaults and over these mocks.
 */
async function drawComposer(props: Partial<Props>) {
  // jsdom does not implement scrollIntoView, so a call to it would throw.
  Element.prototype.scrollIntoView = () => {};
  const events = { onSend: vi.fn(), onPickAgent: vi.fn() };
  await pageForTest()(<Held {...({ ...usual, ...events, ...props } as Props)} />);
  return events;
}

/**
 * Replaces the whole text of the field and does not append to it.
 */
async function type(text: string): Promise<void> {
  await act(async () => {
    // React remembers the last value set through the element's own property and ignores an input
    // event that brings no change. The setter of the prototype bypasses that memory, so onChange
    // runs.
    Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value')?.set?.call(box(), text);
    box().dispatchEvent(new Event('input', { bubbles: true }));
  });
}
const press = (key: string, more: KeyboardEventInit = {}) =>
  act(async () => box().dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more })));
/**
 * Gives the texts in document order, and an empty array while no list is shown.
 */
const options = () => [...document.querySelectorAll('[role="option"]')].map(({ textContent }) => textContent);

/**
 * Everything is off by default, so each row of the table names just the flags that it is about.
 */
const place = (more: Partial<ComposerKeyContext>): ComposerKeyContext => ({
  areAgentsShown: false,
  isSuggestionOffered: false,
  canCancelEdit: false,
  canEditLast: false,
  ...more,
});

// Some rows fix the order of precedence. With the agent list open and an edit under way, Escape
// hides the list first. Shift+Enter does not pick an agent and does not send either, so the
// browser can insert a line break. A held arrow key repeats and must not open the last question.
it.each([
  ['Enter', {}, {}, 'send'],
  ['Enter', { shiftKey: true }, {}, null],
  ['Enter', { isComposing: true }, {}, 'composing'],
  ['Enter', {}, { areAgentsShown: true }, 'pickAgent'],
  ['Enter', { shiftKey: true }, { areAgentsShown: true }, null],
  ['Tab', {}, {}, null],
  ['Tab', {}, { isSuggestionOffered: true }, 'useSuggestion'],
  ['Tab', { shiftKey: true }, { isSuggestionOffered: true }, null],
  ['Escape', {}, { areAgentsShown: true, canCancelEdit: true }, 'hideAgents'],
  ['Escape', {}, { canCancelEdit: true }, 'cancelEdit'],
  ['ArrowUp', {}, { canEditLast: true }, 'editLast'],
  ['ArrowUp', { repeat: true }, { canEditLast: true }, null],
])('in the question field, the key %s (event: %o, field: %o) has the action: %s', (key, event, where, meaning) => {
  expect(composerKeyAction(new KeyboardEvent('keydown', { key, ...event }), place(where))).toBe(meaning);
});

it('picks the agent that the user mentions with "@", and sends the rest of the text', async () => {
  const { onPickAgent, onSend } = await drawComposer({});
  await type('@');
  expect(options()).toHaveLength(2);
  await type('@HUM');
  expect(options()).toEqual(['@hr · Human resources']);
  await press('Escape');
  expect(options()).toEqual([]);
  await type('@hr');
  await press('Enter');
  expect(onPickAgent).toHaveBeenCalledExactlyOnceWith(agents[1]);
  expect(box().value).toBe('');
  // The spaces and the line break around the question must be gone when it is sent.
  await type('  When is my leave?\n');
  await press('Enter');
  expect(onSend).toHaveBeenCalledExactlyOnceWith('When is my leave?');
  expect(box().value).toBe('');
  // The field is empty now, so this Enter must not send anything.
  await press('Enter');
  expect(onSend).toHaveBeenCalledOnce();
});

// A different draft is kept, and the prepared question follows after a blank line. An equal draft
// stays as it is and is not doubled.
it.each([
  ['My draft', 'My draft\n\nCatch me up'],
  ['Catch me up', 'Catch me up'],
])('adds a prepared question to the draft %j, unless it is the same question', async (draft, text) => {
  await drawComposer({ draft, seedDraft: 'Catch me up', onSeedConsumed: () => {} });
  expect(box().value).toBe(text);
});

it('suggests a question until the user dismisses the suggestion with Escape', async () => {
  await drawComposer({ suggestion: { identity: 'a', prompt: 'And then?' } });
  expect(box().placeholder).toBe('And then?');
  await press('Escape');
  expect(box().placeholder).not.toBe('And then?');
  // After the dismissal, Tab must no longer fill in the suggestion, so the field stays empty.
  await press('Tab');
  expect(box().value).toBe('');
});

it('lets the user type the next question at once after a click on "Stop"', async () => {
  await drawComposer({ streaming: true, onStop: vi.fn() });
  const stop = document.querySelector<HTMLElement>('[aria-label="Stop"]');
  // click() does not move the focus as a real mouse click can, so the button is focused first. The
  // composer then has to bring the focus back.
  stop?.focus();
  await act(async () => stop?.click());
  expect(document.activeElement).toBe(box());
});

it('does not send a question when an upload has failed', async () => {
  const uploads = [{ id: 'u', fileKey: { id: 'u' }, filename: 'plan.pdf', status: 'failed' as const }];
  const { onSend } = await drawComposer({ uploads, draft: 'What does it say?' });
  await press('Enter');
  expect(onSend).not.toHaveBeenCalled();
  expect(document.body.textContent).toContain('Upload failed');
});

it('scrolls the conversation with Page Up and Page Down', async () => {
  const messages = { current: document.createElement('div') };
  messages.current.scrollBy = vi.fn();
  await drawComposer({ messages });
  await press('PageUp');
  expect(messages.current.scrollBy).toHaveBeenCalledOnce();
});

// Position 4 is right after "Plan". The first call adds a space before "one" but none after it,
// because a line break follows, and returns position 8. The second call continues from there on
// the same line.
it('dictated words at the end of a line stay together', () => {
  const { text, caret } = insertDictatedText('Plan\nEnd', 'one', 4);
  expect(insertDictatedText(text, 'two', caret).text).toBe('Plan one two\nEnd');
});

it('accepts files up to the limit, and explains why the other files are left out', () => {
  const image = (name: string) => new File(['x'], name, { type: 'image/png' });
  const four = ['a', 'b', 'c', 'd'].map((name) => image(`${name}.png`));
  const free = { room: 3, most: 3, isStreaming: false };
  expect(addComposerFiles(four, free)).toEqual({ taken: four.slice(0, 3), error: 'You can attach up to 3 files.' });
  // The refused file comes first, which shows that it uses up no room and does not stop the image
  // behind it.
  const notes = new File(['x'], 'notes.md', { type: 'text/markdown' });
  expect(addComposerFiles([notes, image('e.png')], free)).toMatchObject({
    taken: [{ name: 'e.png' }],
    error: 'notes.md: this file type is not supported.',
  });
  expect(addComposerFiles(four, { ...free, isStreaming: true }).taken).toEqual([]);
});

// The clipboard holds an image file in all rows, so the text formats alone decide. Plain text
// together with HTML means cells, while either one alone means a file or an image.
it.each([
  ['cells of a spreadsheet', { 'text/plain': '1\t2', 'text/html': '<table>' }, false],
  ['a copied image', { 'text/html': '<img>' }, true],
  ['a file', { 'text/plain': 'plan.png' }, true],
])(
  'attaches pasted files and images, but pastes copied spreadsheet cells as text (%s)',
  async (_name, texts: Record<string, string>, isFile) => {
    await drawComposer({ onAttach: vi.fn() });
    const clipboardData = {
      files: [new File(['x'], 'image.png', { type: 'image/png' })],
      types: ['Files', ...Object.keys(texts)],
      getData: (type: string) => texts[type] ?? '',
    };
    const paste = Object.assign(new Event('paste', { bubbles: true, cancelable: true }), { clipboardData });
    await act(async () => void box().dispatchEvent(paste));
    // A prevented default means that the composer has taken over the paste. Otherwise the browser
    // inserts the text.
    expect(paste.defaultPrevented).toBe(isFile);
  },
);

it('removes the error about a refused file when the user opens another conversation', async () => {
  const draw = pageForTest();
  const show = (shownCount: number) =>
    draw(<Held {...({ ...usual, onAttach: vi.fn(), shownCount } as unknown as Props)} />);
  // Gives undefined when the paragraph is absent, so the last assertion demands that the element
  // is gone and not merely empty.
  const error = () => document.querySelector('p[role="status"]')?.textContent;
  await show(1);
  const clipboardData = { types: ['Files'], files: [new File(['x'], 'tents.zip')], getData: () => '' };
  const paste = Object.assign(new Event('paste', { bubbles: true, cancelable: true }), { clipboardData });
  await act(async () => void box().dispatchEvent(paste));
  expect(error()).toContain('tents.zip');
  await show(2);
  expect(error()).toBeUndefined();
});
