// @vitest-environment jsdom
import { beforeEach, expect, it, test, vi } from 'vitest';
import { settle } from '../testing/settle';
import { guardInput } from './guardInput';
import { awaitView, awayFields, giveKeysBack } from './textMeant';
import { comingViews, viewHasChanged } from './viewChanges';
import { takeKeysAway } from './writing';

// Runs once for all tests, because its listeners sit on `window` and outlive the markup that
// `beforeEach` replaces. A second call would register new closures, such as the keydown handler,
// next to the old ones, and each key would be judged twice. What the guards remember therefore
// also carries over from one test to the next.
guardInput();

const find = (id: string) => document.getElementById(id) as HTMLElement;
/**
 * An empty string means that nothing has the focus: `activeElement` is then the body, which has no
 * id.
 */
const focused = () => document.activeElement?.id;

/**
 * The clock of these tests, in milliseconds. It isn't reset between tests and so only moves
 * forward, which keeps moments remembered in an earlier test in the past.
 */
let time = 1000;
/**
 * Moves the clock only. No timers run because of it, so tests that need pending callbacks or
 * promises await `settle` instead.
 */
const wait = (ms: number) => {
  time += ms;
};

/** Presses a key where the focus is; the page may hear of it later. Tells whether it did what it does there. */
function press(key: string, more: KeyboardEventInit = {}, pressedAt = time): boolean {
  // Without `cancelable`, `preventDefault` would have no effect and `press` would return true even
  // for a swallowed key.
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more });
  // `timeStamp` is a read-only getter on the prototype, so an own property has to shadow it. It
  // puts the key on the same clock as `performance.now`.
  Object.defineProperty(event, 'timeStamp', { value: pressedAt });
  // False means that a listener has prevented the default. A dispatched key has no default action
  // here: "a" inserts no text, Tab moves no focus and Enter presses no button. Whatever moves the
  // focus during `press` is therefore the guard. The target is fixed before dispatch, even if a
  // handler moves the focus meanwhile.
  return (document.activeElement ?? document.body).dispatchEvent(event);
}

/** One click of those that come in one go, of which `detail` is the number. */
function click(id: string, detail = 1, button = 0): boolean {
  const send = (type: string) =>
    find(id).dispatchEvent(new MouseEvent(type, { detail, button, bubbles: true, cancelable: true }));
  // Only a single or first click gets a `pointerdown`, which makes `guardInput` end the writing
  // and forget the last key. A `detail` of 2 or more, or of 0 as for a click without a pointer,
  // leaves that state alone.
  if (detail === 1) find(id).dispatchEvent(new Event('pointerdown', { bubbles: true }));
  // The array is built before `every` looks at it, so the click is sent even if the mousedown was
  // prevented. The result is true only if neither was.
  return [send('mousedown'), send('click')].every(Boolean);
}

beforeEach(() => {
  // Reads `time` at each call, so that a `wait` counts at once.
  vi.spyOn(performance, 'now').mockImplementation(() => time);
  // jsdom does no layout and would report no rectangles for any element. With this, whatever is in
  // the document counts as showing and a removed element doesn't. It needs `function`, since
  // `this` is the element that is asked.
  vi.spyOn(Element.prototype, 'getClientRects').mockImplementation(function rects(this: Element) {
    return (this.isConnected ? [{}] : []) as unknown as DOMRectList;
  });
  // Replacing the markup also drops the focused element, so each test starts with the focus on the
  // body. `data-composer` holds the id of the field that belongs to the section. The modal dialog
  // is present throughout, and its `tabindex` lets `stayInDialog` focus it.
  document.body.innerHTML = `
    <textarea id="text"></textarea><textarea id="thread"></textarea><textarea id="chat" data-draft="A"></textarea>
    <button id="first">Remove</button><button id="second">Remove</button>
    <i id="shape"></i><i id="frame"></i>
    <section data-composer="box">
      <i id="message"></i><button id="like"></button><button id="more" aria-haspopup="menu"></button>
      <div contenteditable="true" tabindex="0" id="box">one two</div>
    </section>
    <section data-composer="question-box"><button id="copy"></button><textarea id="question-box">one</textarea></section>
    <div role="dialog" aria-modal="true" id="question" tabindex="-1"><button id="join">Join</button></div>`;
  // A click ends whatever there was.
  click('first');
});

test.each([
  ['Enter', 0, false],
  ['Enter', 800, true],
  [' ', 0, false],
  ['a', 0, true],
])('takes a second %j after %s ms where the focus has moved since the first: %s', (key, pause, isTaken) => {
  find('first').focus();
  expect(press(key)).toBe(true);
  // Moving the focus fires `focusin`, which `guardInput` takes as a change of the view.
  find('second').focus();
  wait(pause);
  expect(press(key)).toBe(isTaken);
  // Whoever goes on pressing hasn't looked either.
  wait(300);
  // In the first row this is 300 ms after the focus moved, and the refused press in between hasn't
  // made the key acceptable. In the second row it is 1100 ms after, and the key stays accepted.
  expect(press(key)).toBe(isTaken);
});

it('knows a second press that it hears late because it was busy', () => {
  find('first').focus();
  press('Enter');
  find('second').focus();
  wait(900);
  // The key is heard 900 ms after the first one but was pressed 200 ms after it (900 - 700). What
  // counts is the time of the press, as 900 ms would have been long enough.
  expect(press('Enter', {}, time - 700)).toBe(false);
});

it('takes a key again where nothing has changed, after another key, and after a click', () => {
  find('text').focus();
  expect([press('Enter'), press('Enter')]).toEqual([true, true]);
  // Reports a change without moving the focus, so the same field gets both presses and only the
  // change can make the difference.
  viewHasChanged();
  expect(press('Enter')).toBe(false);
  // Another key in between ends the series, so this Enter counts as a new one although the view
  // has changed.
  expect([press('ArrowDown'), press('Enter')]).toEqual([true, true]);
  viewHasChanged();
  click('first');
  expect(press('Enter')).toBe(true);
});

it('ends what a held key does when the view changes, but not moving', () => {
  find('first').focus();
  // The click in `beforeEach` has made the guard forget the last key, so this repeat belongs to no
  // press that it knows of.
  expect(press('Enter', { repeat: true })).toBe(false);
  for (const [key, isTaken] of [
    ['Escape', false],
    ['x', false],
    ['ArrowDown', true],
  ] as const) {
    press(key);
    expect(press(key, { repeat: true })).toBe(true);
    viewHasChanged();
    // Time doesn't free a held key: after 3000 ms its repeats are still refused, whereas a new
    // press was accepted after 800 ms above.
    wait(3000);
    expect(press(key, { repeat: true })).toBe(isTaken);
  }
});

it('takes the second half of a double click only where the first one fell', () => {
  expect([click('first'), click('first', 2)]).toEqual([true, true]);
  expect([click('first'), click('second', 2), click('second', 3)]).toEqual([true, false, false]);
  expect(click('second')).toBe(true);
  // The element stays the same, but its label changes from "Remove" to "Stop" between the two
  // halves, which is enough to refuse the second.
  find('second').textContent = 'Stop';
  expect(click('second', 2)).toBe(false);
  // A second half may land on another element if that is no button, as with the two plain `<i>`
  // elements. On a button it is still refused.
  expect([click('shape'), click('frame', 2), click('second', 2)]).toEqual([true, true, false]);
  find('first').focus();
  click('first');
  find('text').focus();
  expect([click('first', 2), focused()]).toEqual([false, 'text']);
});

it('leaves a menu open that the first half of a double click has opened', () => {
  find('first').setAttribute('aria-haspopup', 'menu');
  // The second half would press the button again and could close its menu. The last click has a
  // `detail` of 1, so it is a new one and passes.
  expect([click('first'), click('first', 2), click('first')]).toEqual([true, false, true]);
});

it('leaves the focus with whoever writes, until they do something else', () => {
  find('text').focus();
  press('a');
  // A script's call of `focus` stands for anything that grabs the focus while somebody writes. The
  // focus is back in the first field before the next line runs.
  find('thread').focus();
  expect(focused()).toBe('text');
  press('Tab');
  find('thread').focus();
  expect(focused()).toBe('thread');
  press('b');
  // The `pointerdown` of this click calls `endWriting`, so the next move of the focus is accepted.
  click('first');
  find('text').focus();
  expect(focused()).toBe('text');
});

it('hands the keys of a field that has gone to nobody', () => {
  find('text').focus();
  press('a');
  find('text').remove();
  // The other field may not take over, and the focus ends on the body. The keys that follow are
  // swallowed until a click shows where the user wants to go on.
  find('thread').focus();
  expect(focused()).toBe('');
  expect([press('b'), press('Enter')]).toEqual([false, false]);
  click('thread');
  find('thread').focus();
  expect([press('b'), press('Enter')]).toEqual([true, true]);
});

it('knows a field by its draft', () => {
  find('chat').focus();
  press('a');
  // Drawn anew for the same chat.
  find('text').dataset.draft = 'A';
  // Both fields now carry the draft "A", so the second passes for the one that was written in and
  // may take the focus.
  find('text').focus();
  expect(focused()).toBe('text');
  press('b');
  // The same field goes on to show another chat.
  find('text').dataset.draft = 'B';
  // The element has the focus already, but its draft is no longer the one that the last letter
  // went to. It loses the focus and the next key.
  find('text').focus();
  expect(focused()).toBe('');
  expect(press('c')).toBe(false);
});

it('leads Escape into a dialog that has come up while somebody writes, which the next one closes', () => {
  find('text').focus();
  press('a');
  find('join').focus();
  // The items are evaluated in order: the first Escape is swallowed and moves the focus to the
  // button, and the second reaches the dialog.
  expect([press('Escape'), focused(), press('Escape')]).toEqual([false, 'join', true]);
});

it('lets one write on under a dialog that has come up, and leads Enter and Tab into it', () => {
  find('text').focus();
  press('a');
  find('join').focus();
  expect([focused(), press(' ')]).toEqual(['text', true]);
  expect([press('Enter'), focused()]).toEqual([false, 'join']);
  // This Enter follows at once on the one that led into the dialog, so it mustn't press "Join" as
  // well. After 800 ms it may.
  expect(press('Enter')).toBe(false);
  wait(800);
  expect(press('Enter')).toBe(true);
});

// The pause counts from the last key. After 900 ms the words still count as going on, after 1100
// ms they don't. Moving the caret is part of writing, while Tab ends it even after 300 ms.
test.each<[string, Iterable<string>, number, boolean]>([
  ['goes on', 'ok ', 300, false],
  ['goes on slowly', 'so I', 900, false],
  ['pauses', 'ok', 1100, true],
  ['moves the caret', ['o', 'ArrowLeft'], 300, false],
  ['has moved on', ['o', 'Tab'], 300, true],
])('answers no question by the words of whoever %s', (_who, keys, pause, isTaken) => {
  find('join').focus();
  for (const key of keys) {
    press(key);
    wait(100);
  }
  // The loop has already waited 100 ms after the last key, so this makes the pause exactly as long
  // as the row says.
  wait(pause - 100);
  expect([press(' '), press('Enter')]).toEqual([isTaken, isTaken]);
});

it.each([
  ['pastes', 'v', { ctrlKey: true }, 'text', false],
  ['moves the caret', 'ArrowLeft', {}, 'text', false],
  ['has sent the words', 'Enter', {}, 'text', true],
  ['has written in the dialog itself', 'ArrowDown', {}, 'name', true],
])('knows words by what was pressed before the question came: who %s', (_who, key, more, id, isTaken) => {
  find('question').insertAdjacentHTML('beforeend', '<input id="name" />');
  find(id).focus();
  press('a');
  press(key, more);
  find('join').focus();
  wait(600);
  // The space has pressed the button only if it wasn't prevented and the focus is still there. A
  // key that was led back into the field also returns true.
  expect(press(' ') && focused() === 'join').toBe(isTaken);
});

it('answers no question by a space right after the Enter that it came from', () => {
  find('text').focus();
  press('Enter');
  find('join').focus();
  // After these 200 ms a space is refused, although the Enter has ended the writing and the dialog
  // has the focus.
  wait(200);
  // Nor does it lead away from there: no text begins with one.
  expect([press(' '), focused()]).toEqual([false, 'join']);
});

it.each([
  ['has sent the last words', 'Enter', {}],
  ['moves the caret', 'ArrowLeft', {}],
  ['pastes', 'v', { ctrlKey: true }],
])('leads whoever %s and writes on back from a dialog that has come up meanwhile', (_who, key, more) => {
  find('text').focus();
  press('a');
  press(key, more);
  find('join').focus();
  // Once the words are sent, the dialog may take the focus. The letter then moves it back during
  // keydown and isn't prevented, so a browser would type it into the field.
  expect([focused(), press('b'), focused()]).toEqual(['join', true, 'text']);
  find('join').focus();
  press('ArrowLeft');
  // Going on writing protects the field again, so the dialog didn't get the focus just now. Enter
  // leads into it and is swallowed on the way.
  expect([focused(), press('Enter'), focused()]).toEqual(['text', false, 'join']);
});

it('leads nobody back into a field that shows another draft by now', () => {
  find('chat').focus();
  press('Enter');
  find('join').focus();
  find('chat').dataset.draft = 'B';
  // The draft is compared when the key is pressed. While the field shows "B" the letter stays in
  // the dialog, and with "A" back it is led there.
  press('b');
  expect(focused()).toBe('join');
  find('chat').dataset.draft = 'A';
  press('b');
  expect(focused()).toBe('chat');
});

it('leaves the keys in a dialog with whoever has turned to it, and those that would delete', () => {
  find('text').focus();
  press('Enter');
  find('join').focus();
  press('Delete');
  expect(focused()).toBe('join');
  // Tab shows that the user has turned to the dialog, so from here on letters stay in it.
  press('Tab');
  press('b');
  expect(focused()).toBe('join');
});

it.each([
  [
    'pressed a button of it',
    () => {
      find('join').focus();
      // Without this pause the space would be refused, as it would come right after the Enter.
      wait(800);
      press(' ');
    },
  ],
  [
    'pasted into its own field',
    () => {
      find('name').focus();
      press('v', { ctrlKey: true });
    },
  ],
])('leads nobody back who has %s', (_what, turn) => {
  find('question').insertAdjacentHTML('beforeend', '<input id="name" />');
  find('text').focus();
  press('Enter');
  turn();
  find('join').focus();
  press('b');
  expect(focused()).toBe('join');
});

it.each([
  ['nobody', () => {}, 'join'],
  ['whoever clicks elsewhere', () => click('shape'), ''],
  ['whoever went on', () => find('text').focus(), 'text'],
  ['whoever presses Tab', () => press('Tab'), 'question'],
])('gives the focus back to a control that was disabled, but not from %s', async (_who, meanwhile, last) => {
  const join = find('join') as HTMLButtonElement;
  join.focus();
  join.disabled = true;
  // Lets the `MutationObserver` run while the control is both focused and disabled. That is when
  // `heedDisabled` remembers it.
  await settle();
  // Browsers take its focus away by themselves, and tell nobody while another window is in front. This one does neither.
  join.disabled = false;
  join.blur();
  join.disabled = true;
  // The observer reports only after the current code has finished. By the next `settle` it finds
  // the control enabled and returns the focus if `left` is still set. A click or a `focusin`
  // elsewhere has cleared it; Tab focuses the dialog through `stayInDialog`, which clears it too.
  meanwhile();
  join.disabled = false;
  await settle();
  expect(focused()).toBe(last);
});

test.each([
  ['file', 'beside the places that take one', ['Files'], false],
  ['file', 'in a place that takes it', ['Files'], true],
  ['link', 'beside what one writes in', ['text/uri-list', 'text/plain'], false],
  ['text', 'anywhere', ['text/plain'], false],
])('opens no dropped %s %s', (_kind, _where, types, isWanted) => {
  const place = find('first');
  const take = (event: Event) => isWanted && event.preventDefault();
  for (const type of ['dragover', 'drop']) {
    place.addEventListener(type, take, { once: true });
    const dataTransfer = { types, dropEffect: 'copy' };
    // A plain event with the two members that matter here takes the place of a real drag.
    const event = Object.assign(new Event(type, { bubbles: true, cancelable: true }), { dataTransfer });
    const isLeftAlone = place.dispatchEvent(event);
    // `refuseStrayDrop` listens on `window` in the bubbling phase, so it runs after the place
    // itself. A wanted file is prevented by the place and keeps "copy", an unwanted file or link
    // is prevented with "none", and plain text is left alone.
    expect([isLeftAlone, dataTransfer.dropEffect]).toEqual([
      types[0] === 'text/plain',
      isWanted || types[0] === 'text/plain' ? 'copy' : 'none',
    ]);
  }
});

test('lets a link be dropped into what one writes in', () => {
  const dataTransfer = { types: ['text/uri-list', 'text/plain'], dropEffect: 'copy' };
  for (const type of ['dragover', 'drop']) {
    const event = Object.assign(new Event(type, { bubbles: true, cancelable: true }), { dataTransfer });
    expect(find('text').dispatchEvent(event)).toBe(true);
  }
});

test.each([
  ['text', true],
  ['first', false],
])('lets Ctrl+A select all there: "%s", %s', (id, isLeft) => {
  find(id).focus();
  // `selectNothing` prevents the default only outside text fields, so in the field the browser can
  // still select the text.
  expect(press('a', { ctrlKey: true })).toBe(isLeft);
});

/** A person who has clicked there: this document moves no focus by itself. */
function clickOn(id: string): void {
  (document.activeElement as HTMLElement).blur();
  click(id);
  // Does nothing for elements that can't have the focus, such as `message`. The body keeps it
  // then, and only the place of the click tells which field a letter belongs to.
  find(id).focus();
}

// Letters, spaces and pasting go to the field named by the section around the click. Copying,
// Enter, Backspace and arrows stay where they are. "first" and "shape" are in no such section, so
// their letters go nowhere else.
it.each<[string, string, KeyboardEventInit, string]>([
  ['like', 'a', {}, 'box'],
  ['like', 'V', { ctrlKey: true, shiftKey: true }, 'box'],
  ['like', 'c', { ctrlKey: true }, 'like'],
  ['like', ' ', {}, 'box'],
  ['like', 'Enter', {}, 'like'],
  ['like', 'Backspace', {}, 'like'],
  ['like', 'ArrowUp', {}, 'like'],
  ['message', 'a', {}, 'box'],
  ['copy', 'a', {}, 'question-box'],
  ['first', 'a', {}, 'first'],
  ['shape', 'a', {}, ''],
  ['join', 'a', {}, 'join'],
])('has after a click on "%s" the key %j (%j) go to "%s"', (id, key, more, last) => {
  clickOn(id);
  expect(press(key, more)).toBe(true);
  expect(focused()).toBe(last);
});

it.each<[string, string, string, string, number?]>([
  ['goes on after a click on a button', 'question-box', 'first', 'question-box'],
  ['has written nothing yet', 'text', 'first', 'first'],
  ['opens a menu beside a note', 'text', 'menu', 'text'],
  ['may mean the text of the panel in which they click', 'question-box', 'like', 'like'],
  ['is done with a field of one line', 'name', 'first', 'first'],
  ['turns to another text', 'question-box', 'thread', 'thread'],
  ['clicks on a button that leads elsewhere', 'question-box', 'place', 'place'],
  ['presses nothing there, with a right click', 'question-box', 'place', 'question-box', 2],
  ['would paste there, with a middle click', 'question-box', 'first', 'first', 1],
  ['may want to select the words of a row that opens something', 'question-box', 'pinned', 'pinned'],
  ['would lose a correction with an Escape for what the button opens', 'edited', 'first', 'first'],
])('leaves the caret where it is only if whoever writes %s', (_what, from, to, last, button) => {
  find('first').insertAdjacentHTML(
    'beforebegin',
    `<input id="name" value="one" /><nav><button id="place"></button></nav><p id="pinned" role="button" tabindex="0"></p>
    <button id="menu" aria-haspopup="menu"></button>
    <p data-composer="edited"><button aria-keyshortcuts="Escape"></button><textarea id="edited">one</textarea></p>`,
  );
  find(from).focus();
  // Does what a browser does at mousedown: it moves the focus unless that was prevented. The guard
  // listens on `window` in the capture phase, so it has decided before this runs.
  find(to).addEventListener('mousedown', (event) => event.defaultPrevented || find(to).focus());
  click(to, 1, button);
  expect(focused()).toBe(last);
});

it('opens no menu beside a note again by a space, also after some of its words were selected', () => {
  find('first').setAttribute('aria-haspopup', 'menu');
  find('text').focus();
  clickOn('first');
  // The space would otherwise press the focused button and open its menu a second time.
  press(' ');
  expect(focused()).toBe('text');
});

it.each<[string, () => unknown]>([
  ['has moved on by keys', () => press('Tab')],
  ['has written nothing there', () => find('box').replaceChildren()],
  ['was led there by a screen reader', () => click('like', 0)],
])('lets whoever %s press a button again with a space', (_who, happen) => {
  // After this click alone, a space would go to `box`, as the table above shows for "like". Each
  // row names something that keeps it with the button.
  clickOn('like');
  happen();
  press(' ');
  expect(focused()).toBe('like');
});

// In the fourth row the second click has a `detail` of 2, for which `guardInput` doesn't call
// `notePlace`. It therefore doesn't end the wait that began after the first.
it.each<[string, () => unknown]>([
  ['a menu is open', () => find('more').setAttribute('aria-expanded', 'true')],
  ['what they have opened still loads', () => comingViews.add({})],
  ['the server looks for what they have opened', () => awaitView(new Promise(() => {}))],
  ['a second click has joined the first', () => [awaitView(new Promise(() => {})), click('more', 2)]],
  ['the chat has changed by itself, also after a move of the caret', () => [takeKeysAway(), press('ArrowLeft')]],
])('leads nobody into a text while %s', (_why, happen) => {
  clickOn('more');
  happen();
  press('a');
  expect(focused()).toBe('more');
  // Once that is over, the next click counts.
  comingViews.clear();
  find('more').setAttribute('aria-expanded', 'false');
  clickOn('more');
  press('a');
  expect(focused()).toBe('box');
});

it('leads the next letter into the text once the server has not found what they have opened', async () => {
  clickOn('more');
  awaitView(Promise.reject(new Error('not found')));
  // Gives the rejection time to arrive. Until then the page would still count as waiting, and the
  // letter would stay on the button.
  await settle();
  press('a');
  expect(focused()).toBe('box');
});

it('has words go nowhere that may be meant for another text, and lets none of them press a button', () => {
  clickOn('thread');
  clickOn('like');
  // The click was beside `box`, but the caret was last in `thread`, which still shows. As either
  // may be meant, the letter goes to neither, and the focus leaves the button so that the space
  // and Enter can't press it.
  expect([press('a'), press(' '), press('Enter'), focused()]).toEqual([false, false, false, '']);
  // A removed element has no rectangles, so only `box` is left as the field that may be meant.
  find('thread').remove();
  clickOn('like');
  press('a');
  expect(focused()).toBe('box');
});

it.each([
  ['a letter', 'a', ['thread'], 'first', 'thread'],
  ['a space amid a sentence', ' ', ['written'], 'first', 'written'],
  ['a space after a click into a text that one only reads', ' ', ['thread'], 'first', 'first'],
  ['a space after a further click into the text', ' ', ['written', 'line'], 'first', 'first'],
  ['a space in an empty message, which presses the button again', ' ', ['empty'], 'first', 'first'],
  ['a space in an empty message, which must not lead to another chat', ' ', ['empty'], 'row', 'empty'],
  ['a space beside another text', ' ', ['written'], 'like', ''],
  ['a letter in a small dialog, beside its fields', 'a', ['thread'], 'picker', 'picker'],
  ['a letter after a click that took a half-written text away', 'a', ['thread', 'question-box'], 'close', ''],
])('has after a click elsewhere %s go on where the caret was, or nowhere', (_what, key, texts, id, last) => {
  find('thread').textContent = 'Only read';
  document.body.insertAdjacentHTML(
    'beforeend',
    `<div contenteditable="true" tabindex="0" id="written"><i id="line">one</i></div><button id="close"></button>
    <p data-chat-id="A"><button id="row"></button></p>
    <section data-composer="empty"><textarea id="empty"></textarea></section>
    <div role="dialog"><p tabindex="-1" id="picker"></p></div>`,
  );
  for (const text of texts) {
    clickOn(text);
    // Only this text gets a letter, which makes the later space one amid a sentence. In the row
    // with "line", a further click into the text follows the letter, and the space then stays with
    // the button.
    if (text === 'written') press('o');
  }
  clickOn(id);
  if (id === 'close') find('question-box').remove();
  press(key);
  expect(focused()).toBe(last);
});

it('brings an edited message back that was scrolled away, before anything else takes the next letter', () => {
  const edited = find('thread');
  edited.dataset.draft = 'edit';
  clickOn('thread');
  edited.remove();
  // The map holds, for each draft, a function that puts its field back into the document. The
  // letter has to call it before the field can take the focus.
  awayFields.set('edit', () => document.body.append(edited));
  clickOn('first');
  press('a');
  expect(focused()).toBe('thread');
  // The map belongs to the module and would otherwise offer this field to later tests as well.
  awayFields.clear();
});

it('leaves the letters to a dialog that a click has opened amid a sentence', () => {
  find('question-box').focus();
  click('first');
  find('join').focus();
  press('a');
  expect(focused()).toBe('join');
});

it('goes on with the sentence once what a click has opened amid it closes, and with the button after keys', () => {
  find('question-box').focus();
  click('first');
  // Asks for the focus to return to the button, but the click came amid a sentence, so the text
  // gets it. After Tab, the button does.
  giveKeysBack(find('first'));
  expect(focused()).toBe('question-box');
  find('first').focus();
  press('Tab');
  giveKeysBack(find('first'));
  expect(focused()).toBe('first');
});

it('gives the focus back to a text where its caret was, and replaces nothing there', () => {
  const box = find('box');
  const select = (node: Node, from: number, to: number) => getSelection()?.setBaseAndExtent(node, from, node, to);
  const caret = () => {
    // `focusNode` and `focusOffset` tell where typing would go on. `isCollapsed` tells that no
    // words are selected which the next letter would replace.
    const { focusNode, focusOffset, isCollapsed } = getSelection() as Selection;
    return [focusNode?.textContent, focusOffset, isCollapsed];
  };
  const returnFrom = (id: string) => {
    find(id).focus();
    // Moves the selection out of the box, so that the caret can be right afterwards only if it was
    // remembered.
    select(find('first'), 0, 0);
    box.focus();
  };
  box.focus();
  select(box.firstChild as Node, 0, 3);
  returnFrom('text');
  // The selection reached from 0 to 3, over "one". What comes back is a bare caret at 3, its end.
  expect(caret()).toEqual(['one two', 3, true]);
  select(box.firstChild as Node, 0, 3);
  find('like').focus();
  press('a');
  expect(caret()).toEqual(['one two', 3, true]);
  // Ends the writing that the letter has begun, as the box would otherwise keep the focus on the
  // next line.
  click('like');
  find('text').focus();
  // Such as a draft from another device.
  box.innerHTML = 'three';
  returnFrom('text');
  expect(caret()).toEqual(['three', 1, true]);
});

it('goes on at the end of a text that is drawn anew with what was written before', () => {
  const box = find('question-box') as HTMLTextAreaElement;
  // Puts the caret at the start, as in a field that has just been drawn. The first focus moves it
  // to 3, the length of "one".
  box.selectionEnd = 0;
  box.focus();
  expect(box.selectionStart).toBe(3);
  // An end before the start pulls the start along, so this is a caret at 1. It is remembered when
  // the focus leaves and isn't moved to the end on return.
  box.selectionEnd = 1;
  find('text').focus();
  box.focus();
  expect(box.selectionEnd).toBe(1);
});

it.each([
  ['what was clicked, though the caret has stayed in the text', 'question-box', 'first'],
  ['what that has opened', 'join', 'join'],
])('turns the pages of %s', (_what, id, last) => {
  find('question-box').focus();
  click('first');
  // Changes nothing in the first row, where the text still has the focus. PageUp then moves it to
  // the clicked button, so that what was clicked scrolls and not the text.
  find(id).focus();
  press('PageUp');
  expect(focused()).toBe(last);
});
