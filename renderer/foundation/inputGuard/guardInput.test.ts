// @vitest-environment jsdom
import { beforeEach, expect, it, test, vi } from 'vitest';
import { settle } from '../testing/settle';
import { guardInput } from './guardInput';
import { awaitView, fieldRestorers, returnFocusToText } from './intendedTextField';
import { recordChoice } from './isStalePress';
import { loadingViews, recordViewChange } from './viewChanges';
import { blockTyping } from './writing';

// Called once for the whole file, so what it remembers outlives a test, although `beforeEach`
// replaces the content of the page.
guardInput();

/**
 * The cast hides a missing element: a wrong id gives null, and the test fails where the result is
 * first used.
 */
const find = (id: string) => document.getElementById(id) as HTMLElement;
/**
 * An empty text means that the body has the focus, because the body has no id. Tests expect ''
 * when no control may receive the keys.
 */
const focused = () => document.activeElement?.id;

/**
 * The simulated clock in milliseconds. It isn't set back between tests and moves forward only
 * through `wait`, so two key presses without a `wait` between them happen at the same instant.
 */
let time = 1000;
const wait = (ms: number) => {
  time += ms;
};

/**
 * Presses a key on the focused element. `pressedAt` is earlier than now when a busy page receives the key late. Returns
 * false if the key was blocked.
 */
function press(key: string, more: KeyboardEventInit = {}, pressedAt = time): boolean {
  // `more` comes last, so that a test can add modifiers, `code` or `repeat`. The event must be
  // cancelable, because otherwise blocking it would have no effect on the result of
  // `dispatchEvent`.
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more });
  // `timeStamp` can't be passed to the constructor and is read-only, so an own property of the
  // event hides the inherited one.
  Object.defineProperty(event, 'timeStamp', { value: pressedAt });
  // A simulated key has no default action: Tab doesn't move the focus, and a letter isn't
  // inserted. If the focus has changed after `press`, a handler has moved it. Tests that need the
  // effect of Tab on the focus call `focus()` themselves.
  return (document.activeElement ?? document.body).dispatchEvent(event);
}

/** Clicks an element. `detail` is 2 for the second click of a double click. Returns false if the click was blocked. */
function click(id: string, detail = 1, button = 0): boolean {
  const send = (type: string) =>
    find(id).dispatchEvent(new MouseEvent(type, { detail, button, bubbles: true, cancelable: true }));
  // Sent only for the first click of a series. Clicks with a `detail` of 0, as screen readers
  // cause them, and repeated clicks come without `pointerdown`.
  if (detail === 1) find(id).dispatchEvent(new Event('pointerdown', { bubbles: true }));
  // The array is complete before `every` looks at it, so `click` is sent even if `mousedown` was
  // blocked. The result is true only if neither of them was blocked.
  return [send('mousedown'), send('click')].every(Boolean);
}

beforeEach(() => {
  // Code that reads `performance.now()` sees the same clock as the events from `press` and `send`.
  vi.spyOn(performance, 'now').mockImplementation(() => time);
  // jsdom has no layout and reports no rectangles for an element. Here, an element in the page has
  // one and a removed element has none, so that visible and removed elements can be told apart. It
  // is a `function` because it needs `this`.
  vi.spyOn(Element.prototype, 'getClientRects').mockImplementation(function rects(this: Element) {
    return (this.isConnected ? [{}] : []) as unknown as DOMRectList;
  });
  // The value of `data-composer` is the id of the text field in that section. The dialog is in the
  // page from the start, so tests simulate its opening by focusing `join`, and its closing by
  // removing it or making it inert.
  document.body.innerHTML = `
    <textarea id="text"></textarea><textarea id="thread"></textarea><textarea id="chat" data-draft="A"></textarea>
    <button id="first">Remove</button><button id="second">Remove</button><input type="date" id="day">
    <i id="shape"></i><i id="frame"></i>
    <section data-composer="box">
      <i id="message"></i><button id="like"></button><button id="more" aria-haspopup="menu"></button>
      <input type="checkbox" id="tick">
      <div contenteditable="true" tabindex="0" id="box">one two</div>
    </section>
    <section data-composer="question-box"><button id="copy"></button><textarea id="question-box">one</textarea></section>
    <div role="dialog" aria-modal="true" id="question" tabindex="-1"><button id="join">Join</button></div>`;
  // This click resets the state of `guardInput`, which would otherwise affect the next test.
  click('first');
});

// With a pause of 0, the second Enter is blocked, and the third one 300 ms later is too, because
// it is measured from the blocked one. With 800, the second Enter works, and so does the third,
// because the focus hasn't moved between them. A letter presses no button, so it passes even
// without a pause.
test.each([
  ['Enter', 0, false],
  ['Enter', 800, true],
  [' ', 0, false],
  ['a', 0, true],
])('a second %j, pressed %s ms after the focus has moved to another button, works: %s', (key, pause, isTaken) => {
  find('first').focus();
  expect(press(key)).toBe(true);
  find('second').focus();
  wait(pause);
  expect(press(key)).toBe(isTaken);
  // An ignored key press is remembered like any other, so a third press soon after it is ignored too.
  wait(300);
  expect(press(key)).toBe(isTaken);
});

it('ignores a quick second Enter after the focus has moved, even if a busy page receives the key late', () => {
  find('first').focus();
  press('Enter');
  find('second').focus();
  wait(900);
  // The key arrives 900 ms after the first Enter but was pressed only 200 ms after it (900 − 700).
  // The time of the press decides, so it is blocked. The time of arrival would have let it
  // through.
  expect(press('Enter', {}, time - 700)).toBe(false);
});

it('ignores a quick second Enter if the view has changed since the first one, unless another key or a click came in between', () => {
  find('text').focus();
  // The elements of an array are evaluated from left to right, so such a list is a sequence of
  // steps. Without a change of the view, two quick Enters both work, for example to insert two
  // empty lines.
  expect([press('Enter'), press('Enter')]).toEqual([true, true]);
  recordViewChange();
  expect(press('Enter')).toBe(false);
  // No time has passed since the blocked Enter. The arrow key alone makes the next Enter count as
  // a new decision of the user.
  expect([press('ArrowDown'), press('Enter')]).toEqual([true, true]);
  recordViewChange();
  click('first');
  expect(press('Enter')).toBe(true);
});

it('Shift+Enter begins a new line, also right after the Enter that has chosen a mention', () => {
  find('text').focus();
  press('Enter');
  recordViewChange();
  // The plain Enter at the end works too, because Shift+Enter came between it and the change of
  // the view.
  expect([press('Enter', { shiftKey: true }), press('Enter')]).toEqual([true, true]);
});

it('a held key stops working when the view changes, unless it is an arrow key', () => {
  find('first').focus();
  // No first press came before this repeated one, as when a key is still held down from an earlier
  // view.
  expect(press('Enter', { repeat: true })).toBe(false);
  for (const [key, isTaken] of [
    ['Escape', false],
    ['x', false],
    ['ArrowDown', true],
  ] as const) {
    press(key);
    expect(press(key, { repeat: true })).toBe(true);
    recordViewChange();
    // Waiting doesn't make a held key work again. This differs from a second separate press, which
    // is accepted after a pause.
    wait(3000);
    expect(press(key, { repeat: true })).toBe(isTaken);
  }
});

it('ignores the second click of a double click if the control below the pointer has changed, or if the first click has moved the focus to a text field or out of a dialog', () => {
  expect([click('first'), click('first', 2)]).toEqual([true, true]);
  // The third click of the series is blocked as well, although it hits the same button as the
  // second one. The series began on another control, and that is what counts.
  expect([click('first'), click('second', 2), click('second', 3)]).toEqual([true, false, false]);
  expect(click('second')).toBe(true);
  // The element stays the same and only its label changes. For the user, it is now another button,
  // so the second click is blocked.
  find('second').textContent = 'Stop';
  expect(click('second', 2)).toBe(false);
  // The two `<i>` elements are no controls, so a double click across them passes. The next click
  // of the series hits a button on which the series didn't begin, and is blocked.
  expect([click('shape'), click('frame', 2), click('second', 2)]).toEqual([true, true, false]);
  find('first').focus();
  click('first');
  find('text').focus();
  expect([click('first', 2), focused()]).toEqual([false, 'text']);
  find('join').focus();
  click('join');
  // Simulates a dialog that gives the focus back to the page after the first click. The button is
  // still there and unchanged, so the move of the focus is the only sign that the second click
  // comes too late.
  find('first').focus();
  expect([click('join', 2), focused()]).toEqual([false, 'first']);
});

/** Sends a single mouse event with the simulated time. Returns false if the event was blocked. */
function send(type: string, id: string, detail = 1): boolean {
  const event = new MouseEvent(type, { detail, bubbles: true, cancelable: true });
  Object.defineProperty(event, 'timeStamp', { value: time });
  return find(id).dispatchEvent(event);
}

// Both buttons have the same label, so the user can't see that another row has moved below the
// pointer. The click comes 700 or 1000 ms after the last one, but the limit is measured from the
// disappearance of the row: 100 ms is too soon, 400 ms is enough.
it.each([
  [100, false],
  [400, true],
])('a single click %i ms after the row of the last click has disappeared hits the next row: %s', (pause, isTaken) => {
  find('shape').innerHTML = '<li><button id="one">Cancel</button></li><li><button id="two">Cancel</button></li>';
  expect([send('mousedown', 'one'), send('click', 'one')]).toEqual([true, true]);
  wait(600);
  find('one').parentElement?.remove();
  // When content moves below a resting pointer, the browser reports the new element with this
  // event, without a movement of the mouse.
  send('pointerover', 'two');
  wait(pause);
  expect([send('mousedown', 'two'), send('click', 'two')]).toEqual([isTaken, isTaken]);
  wait(200);
  // The second click of a series shares the fate of the first one. The third comes 600 ms after
  // the first one and is accepted in either case.
  expect(send('mousedown', 'two', 2)).toBe(isTaken);
  wait(400);
  expect(send('mousedown', 'two', 3)).toBe(true);
});

it.each([
  ['drawer', 100, false],
  ['drawer', 400, true],
  ['dialog', 100, false],
  ['dialog', 400, true],
])('a single click hits the page behind a closed %s after %i ms: %s', (kind, pause, isTaken) => {
  send('mousedown', 'join');
  wait(600);
  // A drawer stays in the page and only becomes inert, whereas a dialog is removed. Both must
  // count as closed, so a check for removed elements alone would miss the drawer.
  if (kind === 'drawer') find('question').setAttribute('inert', '');
  else find('question').remove();
  send('pointerover', 'shape');
  wait(pause);
  expect(send('mousedown', 'first')).toBe(isTaken);
});

it('ignores a second click in the place of a chosen menu item, because the response is slow, but not a third', () => {
  find('question').innerHTML = '<div role="menu"><button id="pin" role="menuitem">Pin</button></div>';
  expect(send('mousedown', 'pin')).toBe(true);
  find('question').innerHTML = '';
  send('pointerover', 'like');
  // 800 ms would be long enough after a removed row or a closed dialog, where 400 ms suffice.
  // After a menu item, the user may click again because nothing seems to happen, so the next click
  // is still ignored. The one 400 ms later works.
  wait(800);
  expect([send('mousedown', 'like'), send('click', 'like')]).toEqual([false, false]);
  wait(400);
  expect(send('mousedown', 'like')).toBe(true);
});

/** Simulates a `change` event that the user has caused. A test can't send one, because it would not be trusted. */
const choose = (id: string) =>
  recordChoice({ target: find(id), timeStamp: time, isTrusted: true } as Partial<Event> as Event);

it.each(['<input type="date" id="field">', '<select id="field"></select>'])(
  'ignores the second click of a double click in the browser’s popup of %s, which the first click closes',
  (field) => {
    find('shape').innerHTML = field;
    find('field').focus();
    choose('field');
    // The popup belongs to the browser, so the page gets no mouse event for the first click, only
    // the `change` event. The second click is measured from that event: it is blocked after 150 ms
    // and accepted after 450 ms.
    wait(150);
    expect([send('mousedown', 'first'), send('click', 'first')]).toEqual([false, false]);
    wait(300);
    expect(send('mousedown', 'first')).toBe(true);
  },
);

it('a button can be clicked right after a date was typed', () => {
  find('day').focus();
  // The typed digit shows that the following `change` event comes from the keyboard. Without it,
  // the click at the same instant would be taken for the second half of a double click in the
  // popup.
  press('7');
  choose('day');
  expect(send('mousedown', 'first')).toBe(true);
});

it('opens the menu of the next row if its button is right below the chosen menu item', () => {
  find('question').innerHTML = '<div role="menu"><button id="download" role="menuitem">Download</button></div>';
  expect(send('mousedown', 'download')).toBe(true);
  // Unlike `like` in the test of a slow response, this button has `aria-haspopup`. The click is
  // therefore accepted after 600 ms, although the other button still ignores one after 800 ms.
  find('question').innerHTML = '<button id="actions" aria-haspopup="menu">Actions</button>';
  send('pointerover', 'actions');
  wait(600);
  expect([send('mousedown', 'actions'), send('click', 'actions')]).toEqual([true, true]);
});

it.each(['aria-haspopup', 'aria-expanded', 'aria-pressed'])(
  'a double click on a button with %s counts once, so that it leaves open or switched on what it has changed',
  (attribute) => {
    find('first').setAttribute(attribute, 'true');
    // The last click has a `detail` of 1, so it begins a new series and works, although no time
    // has passed.
    expect([click('first'), click('first', 2), click('first')]).toEqual([true, false, true]);
    // Only the second `click` is held back. The `dblclick` event passes, so that an element can
    // still react to a double click.
    expect(find('first').dispatchEvent(new MouseEvent('dblclick', { detail: 2, cancelable: true }))).toBe(true);
  },
);

it('a double click on a field that only offers a list leaves the list open', () => {
  find('shape').innerHTML = '<input id="sort" readonly aria-haspopup="listbox">';
  expect([click('sort'), click('sort', 2)]).toEqual([true, false]);
});

it('a double click on a link opens its page only once, but selects a word in a text that the user can edit', () => {
  find('shape').innerHTML = '<a id="link" href="https://a.test">one</a>';
  expect([click('link'), click('link', 2)]).toEqual([true, false]);
  // `append` moves the same link into the editable text. There, a click places the caret, so the
  // second click must pass for the browser to select the word.
  find('box').append(find('link'));
  expect([click('link'), click('link', 2)]).toEqual([true, true]);
});

it('focus() has no effect while the user is typing, until they press Tab or click', () => {
  find('text').focus();
  press('a');
  // The letter before this call marks the user as typing, so the focus stays in `text`. The Tab
  // below ends this state, and the same call then works.
  find('thread').focus();
  expect(focused()).toBe('text');
  press('Tab');
  find('thread').focus();
  expect(focused()).toBe('thread');
  press('b');
  // The click doesn't move the focus in jsdom. It only ends the typing that `b` has begun, which
  // lets the next `focus()` through.
  click('first');
  find('text').focus();
  expect(focused()).toBe('text');
});

it('when a text field is removed while the user is typing, the next keys do nothing until a click', () => {
  find('text').focus();
  press('a');
  find('text').remove();
  // Without this rule, the rest of the word would land in another conversation, and Enter would
  // send it there. The focus therefore stays on the body, and the keys are blocked until a click
  // shows where the user wants to write.
  find('thread').focus();
  expect(focused()).toBe('');
  expect([press('b'), press('Enter')]).toEqual([false, false]);
  click('thread');
  find('thread').focus();
  expect([press('b'), press('Enter')]).toEqual([true, true]);
});

it('the user can keep typing when a text field is recreated for the same `data-draft`, but not when it shows another draft', () => {
  find('chat').focus();
  press('a');
  // Simulates a field that was recreated for the same chat.
  find('text').dataset.draft = 'A';
  find('text').focus();
  expect(focused()).toBe('text');
  press('b');
  // The same field now shows another chat.
  find('text').dataset.draft = 'B';
  // The field already has the focus, yet this call leaves nothing focused. The letters so far were
  // meant for draft A, so the next one is blocked and doesn't get into draft B.
  find('text').focus();
  expect(focused()).toBe('');
  expect(press('c')).toBe(false);
});

it('Escape moves the focus to a dialog that has opened while the user was typing, and the next Escape reaches the dialog', () => {
  find('text').focus();
  press('a');
  find('join').focus();
  expect([press('Escape'), focused(), press('Escape')]).toEqual([false, 'join', true]);
});

it('when a dialog opens, the user can keep typing in the text until Enter moves the focus to the dialog', () => {
  find('text').focus();
  press('a');
  find('join').focus();
  expect([focused(), press(' ')]).toEqual(['text', true]);
  // The first Enter only moves the focus to the dialog. The second one comes at the same instant
  // and is blocked too, so that two quick Enters can't press a button that the user hasn't noticed
  // yet.
  expect([press('Enter'), focused()]).toEqual([false, 'join']);
  expect(press('Enter')).toBe(false);
  wait(800);
  expect(press('Enter')).toBe(true);
});

// The pause is measured from the last key: 900 ms still counts as typing, 1100 ms doesn't. Tab
// shows that the user has noticed the dialog, so no pause is needed after it.
test.each<[string, Iterable<string>, number, boolean]>([
  ['keeps typing', 'ok ', 300, false],
  ['keeps typing slowly', 'so I', 900, false],
  ['pauses', 'ok', 1100, true],
  ['moves the caret', ['o', 'ArrowLeft'], 300, false],
  ['has pressed Tab', ['o', 'Tab'], 300, true],
])(
  'Space and Enter do not press a dialog’s button until the user stops typing or presses Tab: the user %s',
  (_who, keys, pause, isTaken) => {
    find('join').focus();
    for (const key of keys) {
      press(key);
      wait(100);
    }
    // The loop has already waited 100 ms after the last key, so the whole pause is exactly
    // `pause`.
    wait(pause - 100);
    expect([press(' '), press('Enter')]).toEqual([isTaken, isTaken]);
  },
);

it.each([
  ['pastes', 'v', { ctrlKey: true }, 'text', false],
  ['moves the caret', 'ArrowLeft', {}, 'text', false],
  ['has sent the message', 'Enter', {}, 'text', true],
  ['has typed in a field of the dialog', 'ArrowDown', {}, 'name', true],
])(
  'Space presses the button of a new dialog only if the user is not in the middle of a text: the user %s',
  (_who, key, more, id, isTaken) => {
    find('question').insertAdjacentHTML('beforeend', '<input id="name" />');
    find(id).focus();
    press('a');
    press(key, more);
    find('join').focus();
    wait(600);
    // Space may be blocked or may go to the text. Both count as not pressing the button, so the
    // test checks the result of the key and the focus together.
    expect(press(' ') && focused() === 'join').toBe(isTaken);
  },
);

it('Space does not press a button in a dialog right after the Enter that has opened it', () => {
  find('text').focus();
  press('Enter');
  find('join').focus();
  wait(200);
  // A letter would return the focus to the text box. A space doesn't, because no message begins with a space.
  expect([press(' '), focused()]).toEqual([false, 'join']);
});

it.each([
  ['has sent the message', 'Enter', {}],
  ['moves the caret', 'ArrowLeft', {}],
  ['pastes', 'v', { ctrlKey: true }],
])('the user %s, and a dialog opens: the next letter moves the focus back to the text', (_who, key, more) => {
  find('text').focus();
  press('a');
  press(key, more);
  find('join').focus();
  // Unlike in the middle of a word, `focus()` moves the focus to the dialog here. The letter then
  // passes unblocked and moves the focus back before the browser inserts it, so no character is
  // lost.
  expect([focused(), press('b'), focused()]).toEqual(['join', true, 'text']);
  // After `b`, the user is typing again, so this call is held back. Enter carries it out later,
  // without pressing the button.
  find('join').focus();
  press('ArrowLeft');
  expect([focused(), press('Enter'), focused()]).toEqual(['text', false, 'join']);
});

it('typing does not return the focus from a dialog to a text field that now shows another draft', () => {
  find('chat').focus();
  press('Enter');
  find('join').focus();
  // The field is the same element, so only `data-draft` shows that a letter would get into another
  // conversation. With the old draft back in the field, the letter returns there.
  find('chat').dataset.draft = 'B';
  press('b');
  expect(focused()).toBe('join');
  find('chat').dataset.draft = 'A';
  press('b');
  expect(focused()).toBe('chat');
});

it('the focus stays in a new dialog when the user presses Delete, or types a letter after Tab', () => {
  find('text').focus();
  press('Enter');
  find('join').focus();
  press('Delete');
  expect(focused()).toBe('join');
  press('Tab');
  press('b');
  expect(focused()).toBe('join');
});

it.each([
  [
    'pressed one of its buttons',
    () => {
      find('join').focus();
      // Space soon after the Enter that has opened the dialog would be ignored and wouldn't count
      // as use of the dialog.
      wait(800);
      press(' ');
    },
  ],
  [
    'pasted into one of its fields',
    () => {
      find('name').focus();
      press('v', { ctrlKey: true });
    },
  ],
])('typing letters leaves the focus in the dialog when the user has %s', (_what, turn) => {
  find('question').insertAdjacentHTML('beforeend', '<input id="name" />');
  find('text').focus();
  press('Enter');
  turn();
  find('join').focus();
  press('b');
  expect(focused()).toBe('join');
});

it.each([
  ['has done nothing', () => {}, 'join'],
  ['has clicked elsewhere', () => click('shape'), ''],
  ['has focused a text field', () => find('text').focus(), 'text'],
  ['has pressed Tab', () => press('Tab'), 'question'],
])(
  'a control that is enabled again gets the focus back, unless the user has clicked or moved the focus meanwhile: the user %s',
  async (_who, meanwhile, last) => {
    const join = find('join') as HTMLButtonElement;
    join.focus();
    join.disabled = true;
    // A mutation observer runs only after the current code has finished. It must run while `join`
    // still has the focus, because it remembers the disabled element that is focused at that time.
    await settle();
    // Browsers take the focus from a disabled control, but jsdom doesn't. In jsdom, `blur` only works while the control
    // is enabled.
    join.disabled = false;
    join.blur();
    join.disabled = true;
    // From here on, nothing waits until `join` is enabled again, so the observer runs once and
    // sees just the final state. With Tab, the focus is already on the dialog by then and isn't
    // moved to the button.
    meanwhile();
    join.disabled = false;
    await settle();
    expect(focused()).toBe(last);
  },
);

test.each([
  ['file', 'outside a drop target', ['Files'], false],
  ['file', 'on a drop target', ['Files'], true],
  ['link', 'outside a text field', ['text/uri-list', 'text/plain'], false],
  ['text', 'anywhere', ['text/plain'], false],
])('the browser does not open a %s that is dropped %s', (_kind, _where, types, isWanted) => {
  const place = find('first');
  // A drop target tells the browser that it accepts the data by preventing the default action. The
  // listener on the element does the same when `isWanted` is true.
  const take = (event: Event) => isWanted && event.preventDefault();
  for (const type of ['dragover', 'drop']) {
    place.addEventListener(type, take, { once: true });
    const dataTransfer = { types, dropEffect: 'copy' };
    const event = Object.assign(new Event(type, { bubbles: true, cancelable: true }), { dataTransfer });
    const isLeftAlone = place.dispatchEvent(event);
    // A file on a drop target and a file beside it are both prevented, so the first value can't
    // tell them apart. The difference is in `dropEffect`: it stays `copy` on the target and
    // becomes `none` elsewhere. Plain text is left to the browser in either case.
    expect([isLeftAlone, dataTransfer.dropEffect]).toEqual([
      types[0] === 'text/plain',
      isWanted || types[0] === 'text/plain' ? 'copy' : 'none',
    ]);
  }
});

test('a link can be dropped into a text field', () => {
  const dataTransfer = { types: ['text/uri-list', 'text/plain'], dropEffect: 'copy' };
  for (const type of ['dragover', 'drop']) {
    const event = Object.assign(new Event(type, { bubbles: true, cancelable: true }), { dataTransfer });
    expect(find('text').dispatchEvent(event)).toBe(true);
  }
});

// A date field is an input too, but has no text to select. There, Ctrl+A would select the whole
// page, as it would on a button.
test.each([
  ['text', true],
  ['first', false],
  ['day', false],
])('Ctrl+A selects text when the focus is in "%s": %s', (id, isLeft) => {
  find(id).focus();
  // The second key is the same one on a Greek keyboard.
  expect([press('a', { ctrlKey: true }), press('α', { ctrlKey: true, code: 'KeyA' })]).toEqual([isLeft, isLeft]);
});

/** Clicks an element and focuses it, because jsdom doesn't move the focus on a click. */
function clickOn(id: string): void {
  // The previous element loses the focus first, so the click finds no focused field. If `id` can't
  // take the focus, as with `message` or `shape`, the body keeps it.
  (document.activeElement as HTMLElement).blur();
  click(id);
  find(id).focus();
}

// Keys that insert something go to the text box of the clicked panel. Copying, Enter, Backspace
// and arrow keys stay with the clicked button, where they have their own meaning. A click outside
// a panel with a text box gives letters no destination, so the focus stays where it is.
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
])('after a click on "%s", the key %j with the modifiers %j goes to "%s"', (id, key, more, last) => {
  clickOn(id);
  expect(press(key, more)).toBe(true);
  expect(focused()).toBe(last);
});

it('"@" goes to the text after a click on a message, although it is typed with Option on a German Mac', () => {
  vi.spyOn(process, 'platform', 'get').mockReturnValue('darwin');
  clickOn('message');
  press('@', { altKey: true });
  expect(focused()).toBe('box');
});

it.each<[string, string, string, string, number?]>([
  ['is in the middle of a message', 'question-box', 'first', 'question-box'],
  ['has written nothing yet', 'text', 'first', 'first'],
  ['opens a menu beside a note', 'text', 'menu', 'text'],
  ['clicks in a panel with its own text box', 'question-box', 'like', 'like'],
  ['was typing in a field with a single line', 'name', 'first', 'first'],
  ['clicks into another text', 'question-box', 'thread', 'thread'],
  ['clicks a navigation button', 'question-box', 'place', 'place'],
  ['clicks a navigation button with the right mouse button', 'question-box', 'place', 'question-box', 2],
  ['clicks with the middle mouse button, which could paste', 'question-box', 'first', 'first', 1],
  ['clicks a row with text that they may want to select', 'question-box', 'pinned', 'pinned'],
  ['is editing a message, which Escape would discard', 'edited', 'first', 'first'],
])(
  'the user %s: the focus is in "%s" before the click on "%s", and in "%s" after it',
  (_what, from, to, last, button) => {
    find('first').insertAdjacentHTML(
      'beforebegin',
      `<input id="name" value="one" /><nav><button id="place"></button></nav><p id="pinned" role="button" tabindex="0"></p>
    <button id="menu" aria-haspopup="menu"></button>
    <p data-composer="edited"><button aria-keyshortcuts="Escape"></button><textarea id="edited">one</textarea></p>`,
    );
    find(from).focus();
    // Does what a browser does on `mousedown`, because jsdom doesn't: the pressed element gets the
    // focus unless the event was prevented. The caret can therefore stay in the text only if the
    // guard steps in.
    find(to).addEventListener('mousedown', (event) => event.defaultPrevented || find(to).focus());
    click(to, 1, button);
    expect(focused()).toBe(last);
  },
);

it('after a click on a menu button, Space returns the focus to the text instead of opening the menu again', () => {
  // Without this attribute, `first` would keep the Space, because nothing was typed in the text
  // before the click.
  find('first').setAttribute('aria-haspopup', 'menu');
  find('text').focus();
  clickOn('first');
  press(' ');
  expect(focused()).toBe('text');
});

it.each<[string, () => unknown]>([
  ['has pressed Tab', () => press('Tab')],
  ['has written nothing in the text box', () => find('box').replaceChildren()],
  ['has clicked it with a screen reader', () => click('like', 0)],
])('Space presses the focused button when the user %s', (_who, happen) => {
  clickOn('like');
  happen();
  press(' ');
  expect(focused()).toBe('like');
});

it.each<[string, () => unknown]>([
  ['a menu is open', () => find('more').setAttribute('aria-expanded', 'true')],
  ['the view that they have opened is still loading', () => loadingViews.add({})],
  ['the server is still searching for the view that they have opened', () => awaitView(new Promise(() => {}))],
  ['a double click has opened a view that is loading', () => [awaitView(new Promise(() => {})), click('more', 2)]],
  ['the chat has changed by itself, even after an arrow key', () => [blockTyping(), press('ArrowLeft')]],
])('after a click, the user’s letters do not move the focus to a text box when %s', (_why, happen) => {
  clickOn('more');
  // A promise that never settles simulates a view that is still being searched for. `loadingViews`
  // accepts an empty object as a view that is loading.
  happen();
  press('a');
  expect(focused()).toBe('more');
  // Once the view has loaded and the menu is closed, letters go to the text box again after the next click.
  loadingViews.clear();
  find('more').setAttribute('aria-expanded', 'false');
  // In two of the cases, the promise given to `awaitView` is still pending here. The new click
  // alone must end the waiting, or letters would stay without a destination.
  clickOn('more');
  press('a');
  expect(focused()).toBe('box');
});

it('if the view that the user has opened cannot be found, the next letter moves the focus to the text box', async () => {
  clickOn('more');
  awaitView(Promise.reject(new Error('not found')));
  // The rejection is reported asynchronously. Without this wait, the letter would come while the
  // view still counts as being searched for.
  await settle();
  press('a');
  expect(focused()).toBe('box');
});

it('keys that could be meant for either of two texts are ignored, and press no button', () => {
  clickOn('thread');
  clickOn('like');
  // `thread` was the last clicked text, but `like` belongs to the panel of `box`. Either could be
  // meant, so the button even loses the focus, and Space and Enter can't press it. Once `thread`
  // is removed, `box` is the only candidate left.
  expect([press('a'), press(' '), press('Enter'), focused()]).toEqual([false, false, false, '']);
  find('thread').remove();
  clickOn('like');
  press('a');
  expect(focused()).toBe('box');
});

it.each([
  ['a letter continues the text', 'a', ['thread'], 'first', 'thread'],
  ['a space continues a half-written text', ' ', ['written'], 'first', 'written'],
  ['a space presses the button if nothing was typed in the text', ' ', ['thread'], 'first', 'first'],
  ['a space presses the button if the text was clicked again after typing', ' ', ['written', 'line'], 'first', 'first'],
  ['a space presses the button if the message is empty', ' ', ['empty'], 'first', 'first'],
  ['a space in the chat list goes to the empty message, and opens no other chat', ' ', ['empty'], 'row', 'empty'],
  ['a space does nothing if it may be meant for either of two texts', ' ', ['written'], 'like', ''],
  ['a letter stays in a small dialog', 'a', ['thread'], 'picker', 'picker'],
  ['a letter does nothing if the click has removed a half-written text', 'a', ['thread', 'question-box'], 'close', ''],
])(
  'when the user has clicked into a text and then on something outside of that text, %s',
  (_what, key, texts, id, last) => {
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
      // The letter marks the text as one that the user has typed in. Its content alone isn't
      // enough: `thread` has content too, but a Space after a click on a button isn't sent there.
      if (text === 'written') press('o');
    }
    clickOn(id);
    // The letter was meant for the text that has just gone. It must not fall back to `thread`,
    // which was clicked earlier, so nothing gets the focus.
    if (id === 'close') find('question-box').remove();
    press(key);
    expect(focused()).toBe(last);
  },
);

it('typing brings back the text field of an edited message that was scrolled out of view', () => {
  const edited = find('thread');
  edited.dataset.draft = 'edit';
  clickOn('thread');
  edited.remove();
  // The key of the map is the field's `data-draft`. When the letter comes, the restorer puts the
  // field back into the page, so that it can get the focus before the browser inserts the letter.
  fieldRestorers.set('edit', () => document.body.append(edited));
  clickOn('first');
  press('a');
  expect(focused()).toBe('thread');
  // The map belongs to the module and would still contain this restorer in the next test.
  fieldRestorers.clear();
});

it('when the user opens a dialog with a click while writing, the next letters stay in the dialog', () => {
  find('question-box').focus();
  // This click is the difference from the tests in which a letter returns from a dialog to the
  // text. The user has opened the dialog on purpose, so the letter stays there.
  click('first');
  find('join').focus();
  press('a');
  expect(focused()).toBe('join');
});

it.each<[string, () => unknown, boolean]>([
  ['has clicked another message', () => {}, true],
  ['has clicked a button', () => clickOn('like'), true],
  ['has clicked a button that has disappeared', () => [clickOn('like'), find('like').remove()], true],
  ['is in a button that they have not clicked, such as "Send" of a voice note', () => find('more').focus(), false],
  ['has pressed Tab', () => [clickOn('like'), press('Tab')], false],
  ['has ticked a checkbox', () => clickOn('tick'), false],
  ['has clicked a message that has a checkbox', () => find('message').append(find('tick')), false],
  ['has clicked outside the panel', () => clickOn('first'), false],
  ['has written nothing yet', () => find('box').replaceChildren(), false],
  ['has opened a view that is still loading', () => loadingViews.add({}), false],
])('Enter sends the half-written message, although it does not have the focus: the user %s', (_who, happen, isSent) => {
  const sent = vi.fn();
  // Listens on the text box itself, so the test shows that Enter arrives there even though another
  // element, or the body, has the focus.
  find('box').addEventListener('keydown', ({ key }) => sent(key));
  find('box').focus();
  // Makes the message focusable. Otherwise, `clickOn` would leave the focus on the body.
  find('message').tabIndex = -1;
  clickOn('message');
  happen();
  press('Enter');
  // Comes before the check, so that a failing case doesn't leave a loading view behind for the
  // tests after it.
  loadingViews.clear();
  expect(sent.mock.calls).toEqual(isSent ? [['Enter']] : []);
});

it('when a menu closes, the focus returns to the half-written text, or to the menu’s button if the user has used the keyboard', () => {
  find('question-box').focus();
  click('first');
  returnFocusToText(find('first'));
  expect(focused()).toBe('question-box');
  find('first').focus();
  // Tab shows that the user works with the keyboard, so the focus must stay at the button from
  // which they can go on, although `question-box` still contains a text.
  press('Tab');
  returnFocusToText(find('first'));
  expect(focused()).toBe('first');
});

it('when a popup in a dialog closes, the focus stays in the dialog', () => {
  find('question-box').focus();
  // The button is in a modal dialog, so the half-written text behind it must not get the focus,
  // although the same steps on `first` would return it there.
  click('join');
  returnFocusToText(find('join'));
  expect(focused()).toBe('join');
});

it('when a text gets the focus again, the caret is at its last position and no text is selected', () => {
  const box = find('box');
  const select = (node: Node, from: number, to: number) => getSelection()?.setBaseAndExtent(node, from, node, to);
  const caret = () => {
    const { focusNode, focusOffset, isCollapsed } = getSelection() as Selection;
    return [focusNode?.textContent, focusOffset, isCollapsed];
  };
  const returnFrom = (id: string) => {
    find(id).focus();
    // Moves the selection out of the box, so the box can't simply have kept its caret. A correct
    // position after `focus()` must come from what was remembered.
    select(find('first'), 0, 0);
    box.focus();
  };
  box.focus();
  select(box.firstChild as Node, 0, 3);
  returnFrom('text');
  // "one" was selected from 0 to 3. Only the end of the selection is restored, as a caret, because
  // the next letter would replace a selected text.
  expect(caret()).toEqual(['one two', 3, true]);
  // In Firefox, a click moves the selection before the text loses the focus.
  select(box.firstChild as Node, 0, 2);
  find('message').dispatchEvent(new Event('pointerdown', { bubbles: true }));
  select(find('first'), 0, 0);
  returnFrom('text');
  expect(caret()).toEqual(['one two', 2, true]);
  select(box.firstChild as Node, 0, 3);
  find('like').focus();
  press('a');
  expect(caret()).toEqual(['one two', 3, true]);
  click('like');
  find('text').focus();
  // The text is replaced, for example by a draft from another device.
  box.innerHTML = 'three<br>';
  returnFrom('text');
  // The remembered text node is gone, so the caret goes to the end of the new text. The offset
  // counts child nodes here, not letters: 1 is the place between "three" and the `<br>`.
  expect(caret()).toEqual(['three', 1, true]);
  // `clearUndoHistory` moves the field in the page, which moves the stored position out of the field.
  find('text').focus();
  box.after(box);
  returnFrom('text');
  expect(caret()).toEqual(['three', 1, true]);
});

it('the caret is at the end when a field first gets the focus, and later at its last position', () => {
  const box = find('question-box') as HTMLTextAreaElement;
  // Puts the caret at the start of "one", so that the 3 below can only come from the first focus.
  // Setting the end before the start moves the start too, so the later 1 is a caret and no
  // selection.
  box.selectionEnd = 0;
  box.focus();
  expect(box.selectionStart).toBe(3);
  box.selectionEnd = 1;
  find('text').focus();
  box.focus();
  expect(box.selectionEnd).toBe(1);
});

// The browser scrolls the area around the focused element. In the first case, the key must
// therefore move the focus from the text to the clicked button. In the second, the dialog already
// has the focus and keeps it.
it.each([
  ['the clicked part of the page, although the caret has stayed in the text', 'question-box', 'first'],
  ['the dialog that the click has opened', 'join', 'join'],
])('PageUp scrolls %s', (_what, id, last) => {
  find('question-box').focus();
  click('first');
  find(id).focus();
  press('PageUp');
  expect(focused()).toBe(last);
});

it('a click beside the text of a panel focuses the scrolled area, so that Page Down scrolls it', () => {
  document.body.innerHTML = `
    <div id="chat" style="overflow-y: auto"><i id="message"></i></div>
    <section tabindex="-1">
      <div id="thread" style="overflow-y: auto"><i id="reply"></i></div>
      <textarea id="field" style="overflow-y: auto"></textarea>
      <div id="note" style="overflow-y: auto" contenteditable="true"></div>
    </section>`;
  // Without layout, jsdom reports a height of 0 for everything. With this value, each area seems
  // to have more content than fits, so the outcome depends on `overflow-y` and on the position in
  // the page.
  vi.spyOn(Element.prototype, 'scrollHeight', 'get').mockReturnValue(1000);
  for (const id of ['message', 'reply', 'field', 'note']) click(id);
  // `message` isn't inside a focusable panel, so the search doesn't begin. From `reply`, it
  // reaches `thread` before the section and makes it focusable. `field` and `note` would take the
  // focus themselves, so the search ends at once.
  expect([...document.querySelectorAll('div[tabindex], textarea[tabindex]')].map(({ id }) => id)).toEqual(['thread']);
});

it('Space opens the picker of a date field, but not between a typed date and time', () => {
  find('day').focus();
  expect(press(' ')).toBe(true);
  press('Tab');
  // After a typed digit, Space is blocked, because the user is separating the date from the time
  // and the picker would interrupt them. The next digit passes, so typing goes on.
  expect([press('7'), press(' '), press('0')]).toEqual([true, false, true]);
});

it('the mouse wheel can’t change the number in a field, and the user can go on typing afterwards', async () => {
  document.body.innerHTML = '<input id="days" type="number">';
  const field = find('days') as HTMLInputElement;
  field.focus();
  field.dispatchEvent(new WheelEvent('wheel', { bubbles: true }));
  // The field is read-only for a moment, so the wheel can't change its number, and it keeps the
  // focus meanwhile.
  expect([field.readOnly, focused()]).toEqual([true, 'days']);
  // The clock of the tests stands still here, so this waits in real time until the field can be
  // edited again.
  await vi.waitFor(() => expect(field.readOnly).toBe(false));
});
