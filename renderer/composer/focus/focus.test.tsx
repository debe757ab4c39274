// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, onTestFinished, test, vi } from 'vitest';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { ActionsDropdown, ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { aChat } from '../../server/chatAdapters/testRecords';
import { RichTextInput } from '../input/RichTextInput';
import { returnTextToDraft } from '../send/returnTextToDraft';
import { AnchoredPopover } from './AnchoredPopover';
import { EarlyTypingBuffer } from './EarlyTypingBuffer';
import { focusTextOnClick } from './focusTextOnClick';
import { trapTabFocus } from './trapTabFocus';
import { useRestoreFocus } from './useRestoreFocus';

// Tab on the last control, or Shift+Tab on the first, would leave the popover. It then closes and
// the opener gets the focus. In the other rows the function returns false and leaves the key to
// the browser.
test.each([
  ['last', 'Tab', false, true],
  ['first', 'Tab', true, true],
  ['first', 'Tab', false, false],
  ['last', 'Enter', false, false],
  ['time', 'Tab', false, false],
])(
  'when the %s control of a popover has keyboard focus and the user presses %s (with Shift: %s), the popover closes: %s',
  (focused, key, shiftKey, isLeft) => {
    // The disabled button stands before the link, so the Shift+Tab row passes only if disabled
    // controls are skipped in the search for the first one.
    document.body.innerHTML = `<button id="opener"></button>
    <div id="box"><button disabled></button><a href="#" id="first"></a><input type="time" id="time">
    <div tabindex="-1"></div><button id="last"></button></div>`;
    document.getElementById(focused)?.focus();
    const close = vi.fn();
    const event = { key, shiftKey, preventDefault: vi.fn() };
    expect(trapTabFocus(event, document.getElementById('box'), 'opener', close)).toBe(isLeft);
    // Closing and preventing the default belong together: without the latter, the browser would
    // move the focus on from the opener.
    expect([close.mock.calls.length, event.preventDefault.mock.calls.length]).toEqual(isLeft ? [1, 1] : [0, 0]);
    expect(document.activeElement?.id).toBe(isLeft ? 'opener' : focused);
  },
);

it.each([
  // biome-ignore lint/a11y/noNoninteractiveTabindex: jsdom can only focus elements with a tabindex
  ['message', <div key="m" id="text" contentEditable suppressContentEditableWarning tabIndex={0} />],
  ['question', <textarea key="q" id="text" />],
])('a click on the empty space around a %s focuses its text, but a click on a button doesn’t', async (_kind, text) => {
  await pageForTest()(
    <div id="around" {...focusTextOnClick}>
      {text}
      <button type="button" id="tool" />
    </div>,
  );
  const press = (id: string) =>
    act(async () => document.getElementById(id)?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true })));
  // The focus is removed first, so that it can only come from the click handler. A dispatched
  // mousedown doesn't move it by itself. If nothing takes the focus, the active element is the
  // body, whose ID is the empty string expected for "tool".
  const focusedAfter = async (id: string) => {
    (document.activeElement as HTMLElement).blur();
    await press(id);
    return document.activeElement?.id;
  };
  expect([await focusedAfter('tool'), await focusedAfter('around')]).toEqual(['', 'text']);

  // A click beside selected words ends the selection, so that the next letter doesn't replace them.
  const written = document.getElementById('text') as HTMLElement;
  // Works for both kinds: a textarea shows its child text as its value as long as the value hasn't
  // been changed.
  written.append('Hello');
  if (written instanceof HTMLTextAreaElement) written.select();
  else getSelection()?.selectAllChildren(written);
  await press('around');
  // The selection inside a textarea isn't reported as a range by `getSelection`, so each kind
  // needs its own check.
  const isSelected =
    written instanceof HTMLTextAreaElement
      ? written.selectionStart < written.selectionEnd
      : getSelection()?.isCollapsed === false;
  expect(isSelected).toBe(false);
});

/**
 * `isBusy` disables the button that had the focus, and `isGone` removes it, which leaves the other
 * button as the fallback.
 */
function Form({ isBusy, isGone = false }: { isBusy: boolean; isGone?: boolean }) {
  useRestoreFocus(isBusy, () => document.getElementById('other'));
  return (
    <>
      {!isGone && <button type="button" id="own" disabled={isBusy} />}
      <button type="button" id="other" />
    </>
  );
}

it('returns keyboard focus to a control when it is enabled again', async () => {
  document.body.innerHTML = '';
  const draw = pageForTest();
  // Goes through one busy period: focus the button, disable it, run `meanwhile`, then enable or
  // remove it. The form stays mounted throughout, so the hook can remember what had the focus.
  const run = async (meanwhile: () => void, isGone = false) => {
    await draw(<Form isBusy={false} />);
    document.getElementById('own')?.focus();
    await draw(<Form isBusy />);
    meanwhile();
    await draw(<Form isBusy={false} isGone={isGone} />);
    return document.activeElement?.id;
  };
  // Removes the focus explicitly, so that the result doesn't depend on what the test DOM does when
  // a focused button is disabled.
  const lose = () => (document.activeElement as HTMLElement).blur();
  expect(await run(lose)).toBe('own');
  expect(await run(lose, true)).toBe('other');
  // The user has moved on to another control during the wait, so the focus must not jump back to
  // the first one.
  expect(await run(() => document.getElementById('other')?.focus())).toBe('other');
});

it('appends to the draft what the user types before the composer has loaded', async () => {
  const draft = () => store.getState().chats.byId.get('G5')?.messageBody;
  const type = (text: string) =>
    act(async () => {
      // The buffer focuses its own textarea when it appears, so the active element is the box to
      // type in.
      const box = document.activeElement as HTMLTextAreaElement;
      // React replaces the `value` setter on the element to track changes. The setter of the
      // prototype bypasses this, otherwise React would see no difference and wouldn't call
      // `onChange`.
      Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value')?.set?.call(box, text);
      box.dispatchEvent(new InputEvent('input', { bubbles: true }));
    });
  // The buffer renders nothing unless the selected chat exists and the user may post in it.
  store.dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5, isGroupChat: true, canSendIM: true }) }));
  store.dispatch(navigationSliceActions.selectChat('G5'));
  await pageForTest()(<EarlyTypingBuffer />);
  await type('a < c');
  // A stored draft is restored while the user is already typing.
  await act(async () => void store.dispatch(returnTextToDraft({ chatId: 'G5', html: 'Hello' })));
  // The box reports its whole text each time. The draft is now "Hello<br>a &lt; c" and ends with
  // the text written before, "a &lt; c". Only this end is replaced by "a &lt; b", so "Hello"
  // stays.
  await type('a < b');
  expect(draft()).toBe('Hello<br>a &lt; b');
});

it('a popover passes shortcuts on to the page, and closes when a dialog opens', async () => {
  document.body.innerHTML = '<button id="opener"></button>';
  const [onClose, onKey] = [vi.fn(), vi.fn()];
  // Listens on the window, so it hears only the keys that the popover doesn't stop.
  addEventListener('keydown', onKey);
  onTestFinished(() => removeEventListener('keydown', onKey));
  const draw = pageForTest();
  const page = (hasDialog: boolean) => [
    <AnchoredPopover key="1" target="opener" isOpen onClose={onClose}>
      <input id="search" />
    </AnchoredPopover>,
    hasDialog && <Dialog key="2" opened onClose={() => {}} />,
  ];
  await draw(page(false));
  const press = (key: string, ctrlKey = false) =>
    document.getElementById('search')?.dispatchEvent(new KeyboardEvent('keydown', { key, ctrlKey, bubbles: true }));
  // The plain K is stopped in the popover and Ctrl+K gets through, hence one call. Neither key
  // closes the popover.
  for (const isCommand of [false, true]) press('k', isCommand);
  expect([onKey.mock.calls.length, onClose.mock.calls.length]).toEqual([1, 0]);
  await draw(page(true));
  expect(onClose).toHaveBeenCalledOnce();
});

// A new message input may take the focus from a button, but not from another field, where the user
// may be typing.
it.each([
  ['button', 'editableDiv'],
  ['input', 'other'],
] as const)(
  'when a message input appears while a %s has keyboard focus, the element "%s" has the focus afterwards',
  async (Other, focused) => {
    document.body.innerHTML = '';
    const draw = pageForTest();
    // The fixed keys keep the first element mounted when the input is added. If it were created
    // anew, it would lose the focus for that reason alone.
    const page = (hasInput: boolean) => [<Other key="1" id="other" />, hasInput && <RichTextInput key="2" />];
    await draw(page(false));
    document.getElementById('other')?.focus();
    await draw(page(true));
    expect(document.activeElement?.id).toBe(focused);
  },
);

it('a new message input takes keyboard focus, but not while a menu is open', async () => {
  const draw = pageForTest();
  const page = (hasInput: boolean) => [
    <ActionsDropdown key="1" label="More">
      <ActionsDropdownItem label="Reply" />
    </ActionsDropdown>,
    hasInput && <RichTextInput key="2" />,
  ];
  const entry = () => document.querySelector<HTMLElement>('[role="menuitem"]');
  await draw(page(false));
  await act(async () => document.querySelector('button')?.click());
  // Puts the focus on the menu entry, where the new input must leave it.
  entry()?.focus();
  await draw(page(true));
  expect(document.activeElement).toBe(entry());
  // Takes the input away, so that it appears anew after the click on the entry has closed the
  // menu. This time nothing keeps it from taking the focus.
  await draw(page(false));
  await act(async () => entry()?.click());
  await draw(page(true));
  expect(document.activeElement?.id).toBe('editableDiv');
});
