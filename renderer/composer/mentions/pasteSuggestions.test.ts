// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { editorHtmlToMarkup, markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import { getCaretIndex, pasteCaretAt } from '../input/caret';
import { PILL } from '../input/caretInPill';
import { EditableField } from '../input/EditableField';
import { handleKeyDown } from '../input/handleKeyDown';
import { listenToField } from '../input/listenToField';
import { MENTION_POPUP_ID, mentionPopupOwner } from '../input/mentionPopupOwner';
import type { RichTextInputProps } from '../input/RichTextInput';
import { likelyRow, pasteAwaitedMention, takeSuggestions } from './awaitedMention';
import { checkMentionTrigger } from './mentionTrigger';
import { chooseSuggestion } from './pasteSuggestions';

/**
 * The data attributes are those that `suggestionHtml` reads, and `active` is the class by which
 * `pasteSuggestions` finds the chosen row.
 */
const fatima = '<div class="item active" data-key="7" data-id="7" data-value="Fatima Khan"></div>';
const everybody =
  '<div class="item active" data-key="channel" data-id="channel" data-value="channel" data-kind="broadcast">';
/**
 * Tests put this row before Fatima's. Both are active and the first match wins, so choosing too
 * early would insert Ben.
 */
const ben = '<div class="item active" data-key="8" data-id="8" data-value="Ben Ode"></div>';

let field: EditableField;
/**
 * The field gets a function that returns this variable, so a test can replace the object after the
 * field has been created.
 */
let settings: RichTextInputProps;
const written = () => editorHtmlToMarkup(field.getContent()).body;

/** Types at the caret. Like the browser, it adds the letters to the same text node. */
function type(text: string): void {
  const { element } = field;
  // An empty field has no text node yet. Appending an empty string creates one.
  if (!element.firstChild) element.append('');
  const node = element.firstChild as Text;
  node.data += text;
  element.focus();
  // The caret goes to the end of the node, because the word to be mentioned is read from the text
  // before the caret.
  getSelection()?.collapse(node, node.length);
}

/** Shows rows in the mention popup, as if they were found for the word `suggestedFor`. */
function show(rows: string, suggestedFor: string): void {
  // This only puts the rows in place. Tests that wait for a mention must then call
  // `takeSuggestions` themselves.
  (document.getElementById(MENTION_POPUP_ID) as HTMLElement).innerHTML = rows;
  // The whole object is replaced, so a `handleSubmit` that was set earlier is gone afterwards.
  settings = { isShowSuggestions: true, suggestions: [{} as never], suggestedFor };
}

beforeEach(() => {
  // The tests about clicks and the popup's owner refer to the input by its ID, `box`.
  document.body.innerHTML = `<div id="box" tabindex="0" contenteditable="true"></div><div id="${MENTION_POPUP_ID}"></div>`;
  field = new EditableField(document.getElementById('box') as HTMLElement, () => settings);
});

test.each([
  ['@chan', everybody, '@channel'],
  ['@fat', fatima, '@[Fatima Khan](mention:7)'],
])('replaces "%s" with the chosen suggestion', (word, row, mention) => {
  type(word);
  // The rows were found for exactly the typed word, so `chooseSuggestion` inserts the mention at
  // once instead of waiting.
  show(row, word);
  chooseSuggestion(field);
  expect(written()).toBe(mention);
});

test.each([
  ['the mention, when its suggestion arrives', () => show(fatima, '@fat'), '@[Fatima Khan](mention:7) can you come'],
  [
    'the word, if nobody has this name',
    () => Object.assign(settings, { isShowSuggestions: false }),
    '@fat can you come',
  ],
])('if the user continues typing while a mention is loading, the new text comes after %s', (_name, respond, text) => {
  type('@fat');
  show(ben + fatima, '@');
  chooseSuggestion(field);
  type('can you');
  // The settings still describe the rows for "@", so this call must change nothing.
  takeSuggestions(field);
  expect(written()).toBe('@fatcan you');
  respond();
  takeSuggestions(field);
  // `type` writes to the first child, which can be the mention by now, so the text is added to the
  // last node.
  (field.element.lastChild as Text).data += ' come';
  expect(written()).toBe(text);
});

test('if a message is sent before the suggestions for its mention arrive, uses an earlier suggestion that fits the typed name', () => {
  type('@fat');
  show(ben + fatima, '@');
  chooseSuggestion(field);
  type(' can you come');
  // Ben's row comes first, so `likelyRow` has to go by the typed name and not by the order of the
  // rows.
  pasteAwaitedMention(field, likelyRow(field));
  expect(written()).toBe('@[Fatima Khan](mention:7) can you come');
});

test.each([
  ['inserts the user who has this name', () => show(fatima, '@fat'), '@[Fatima Khan](mention:7)', 0],
  ['sends the message if nobody has this name', () => Object.assign(settings, { isShowSuggestions: false }), '@fat', 1],
])('if Enter is pressed before the suggestions arrive, waits for them and %s', (_name, respond, text, sent) => {
  const handleSubmit = vi.fn();
  settings = { handleSubmit };
  type('@fat');
  // Changing a text node from a script fires no input event, so the check for a mention is called
  // by hand.
  checkMentionTrigger(field, field.element);
  handleKeyDown(field, new KeyboardEvent('keydown', { key: 'Enter' }), []);
  expect(handleSubmit).not.toBeCalled();
  respond();
  takeSuggestions(field);
  expect(written()).toBe(text);
  // When a name is found, Enter has only chosen the mention. When nobody fits, the same Enter
  // sends the message after the wait.
  expect(handleSubmit).toBeCalledTimes(sent);
});

test('if the user types a second mention while the first one is loading, Enter chooses it instead of sending the message', () => {
  const handleSubmit = vi.fn();
  type('@fat');
  show(fatima, '@');
  chooseSuggestion(field);
  type('@ben');
  const pressEnter = () => {
    // Replacing the settings also removes the rows, so each Enter comes before the suggestions for
    // its word.
    settings = { handleSubmit };
    handleKeyDown(field, new KeyboardEvent('keydown', { key: 'Enter' }), []);
  };
  pressEnter();
  show(fatima, '@fat');
  takeSuggestions(field);
  pressEnter();
  show(ben, '@ben');
  takeSuggestions(field);
  expect(written()).toBe('@[Fatima Khan](mention:7) @[Ben Ode](mention:8)');
  expect(handleSubmit).not.toBeCalled();
});

test('while a mention is loading, Enter sends a message that ends with a number such as #5', () => {
  const handleSubmit = vi.fn();
  type('@fat');
  show(ben, '@');
  chooseSuggestion(field);
  // The # also starts channel mentions, so the last word looks like one that might still be
  // loading.
  type(' see #5');
  // The function is added to the existing object, so that the rows for "@" stay available.
  settings.handleSubmit = handleSubmit;
  handleKeyDown(field, new KeyboardEvent('keydown', { key: 'Enter' }), []);
  expect(handleSubmit).toHaveBeenCalledOnce();
});

test('if the suggestions take too long after Enter, sends the message with the word that can still become a mention', () => {
  // The fake timers must be in place before Enter is pressed, because the time limit starts there.
  vi.useFakeTimers();
  const handleSubmit = vi.fn();
  settings = { handleSubmit };
  type('@fat');
  checkMentionTrigger(field, field.element);
  handleKeyDown(field, new KeyboardEvent('keydown', { key: 'Enter' }), []);
  // `takeSuggestions` is never called here, so only the passing of time can send the message.
  vi.advanceTimersByTime(5000);
  expect(handleSubmit).toHaveBeenCalledExactlyOnceWith(expect.anything(), '@fat');
  vi.useRealTimers();
});

test('sends the message at once if it ends with a mention that was already chosen', () => {
  const handleSubmit = vi.fn();
  settings = { handleSubmit };
  field.element.innerHTML = markupToEditorHtml('See #[engineering](channel:9)');
  field.element.focus();
  // With the caret inside the pill, the text before it ends with the name of a finished mention,
  // which must not be taken for a word that is still being typed.
  const name = field.element.querySelector(PILL)?.firstChild as Text;
  getSelection()?.collapse(name, name.length);
  checkMentionTrigger(field, field.element);
  handleKeyDown(field, new KeyboardEvent('keydown', { key: 'Enter' }), []);
  expect(handleSubmit).toBeCalledTimes(1);
});

test('a click beside the inputs closes the popup only for the input that has opened it', () => {
  const showMentionsSuggestions = vi.fn();
  const props = { isShowSuggestions: true, showMentionsSuggestions } as RichTextInputProps;
  const [, stop] = listenToField(field.element, { current: { props, lists: [] } });
  // The popup belongs to another input, so the click must leave it open.
  mentionPopupOwner.elementId = 'thread';
  document.body.click();
  expect(showMentionsSuggestions).not.toHaveBeenCalled();
  mentionPopupOwner.elementId = 'box';
  document.body.click();
  expect(showMentionsSuggestions).toHaveBeenCalledWith(false);
  // The click on the body was noticed, so a listener sits on the body or above it. `beforeEach`
  // replaces only the content of the body and would not remove that listener.
  stop();
});

test('the caret stays on an earlier word when a mention that was loading appears', () => {
  type('Hi @fat');
  show(ben, '@');
  chooseSuggestion(field);
  // The caret is now after the "H", away from the word that is loading. Index 1 must still be its
  // position at the end.
  getSelection()?.collapse(field.element.firstChild, 1);
  show(fatima, '@fat');
  takeSuggestions(field);
  expect([written(), getCaretIndex(field.element)]).toEqual(['Hi @[Fatima Khan](mention:7)', 1]);
});

test('when a mention that was loading appears, the caret stays on the new line that the user has begun', () => {
  type('@fat');
  show(ben, '@');
  chooseSuggestion(field);
  field.element.append(document.createElement('br'), document.createElement('br'));
  // Offset 2 counts child nodes: the text and the first line break. The caret is thus on the empty
  // second line.
  getSelection()?.collapse(field.element, 2);
  show(fatima, '@fat');
  takeSuggestions(field);
  // Pasting shows where the caret really is: "Next" must land after the line break, not beside the
  // mention.
  pasteCaretAt('text', 'Next');
  expect(written()).toBe('@[Fatima Khan](mention:7) \nNext');
});

test.each([
  ['a click in the input', () => field.element.click()],
  ['the left arrow key', () => handleKeyDown(field, new KeyboardEvent('keydown', { key: 'ArrowLeft' }), [])],
  ['a new line', () => handleKeyDown(field, new KeyboardEvent('keydown', { key: 'Enter', shiftKey: true }), [])],
])('%s does not send the message while a mention is loading', (_name, act) => {
  const handleSubmit = vi.fn();
  // Stands in for the store: closing the popup changes the same `props` object that the listeners
  // were given.
  const showMentionsSuggestions = (isShowSuggestions: boolean) => Object.assign(props, { isShowSuggestions });
  const props: RichTextInputProps = { handleSubmit, showMentionsSuggestions, suggestions: [{} as never] };
  const [listened, stop] = listenToField(field.element, { current: { props, lists: [] } });
  // The field from `beforeEach` reads `settings` and not these props, so the test goes on with the
  // one that `listenToField` returns.
  field = listened;
  type('@fat');
  checkMentionTrigger(field, field.element);
  handleKeyDown(field, new KeyboardEvent('keydown', { key: 'Enter' }), []);
  showMentionsSuggestions(true);
  mentionPopupOwner.elementId = 'box';
  act();
  // A hidden popup normally means that nobody has this name, which sends a waiting message. If the
  // action has closed the popup, this call proves that the message is no longer waiting.
  if (!props.isShowSuggestions) takeSuggestions(field);
  expect(handleSubmit).not.toBeCalled();
  stop();
});
