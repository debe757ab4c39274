// @vitest-environment jsdom
import { MantineProvider } from '@mantine/core';
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { watchDisabledControls } from '../inputGuard/disabledControl';
import { pageForTest } from '../testing/pageForTest';
import { settle } from '../testing/settle';
import { ActionsDropdown, ActionsDropdownItem } from './ActionsDropdown';
import { useRovingRows } from './useRovingRows';

interface ListProps {
  keys: readonly string[];
  isShort?: boolean;
  hasMenus?: boolean;
}

/**
 * Element IDs come from the key, such as "b first", so the tests can find each control. The first
 * button is also the target for context menus. The text box has tab index -1, so Tab doesn't count
 * it as the last control of a row.
 */
function List({ keys, isShort = false, hasMenus = false }: ListProps) {
  const { tabIndexFor, listProps } = useRovingRows({ keys });
  return (
    <div id="list" {...listProps}>
      {keys.map((key) => (
        <div key={key} id={key} data-roving-row={key} tabIndex={tabIndexFor(key)}>
          <button type="button" id={`${key} first`} data-row-context-target />
          {/* biome-ignore lint/a11y/useSemanticElements: the composer's fields are no inputs */}
          <div role="textbox" id={`${key} editor`} tabIndex={-1} />
          {!isShort && <button type="button" id={`${key} last`} />}
          {hasMenus && (
            <ActionsDropdown label="More" toggleProps={{ 'data-row-menu-toggle': true }}>
              <ActionsDropdownItem label="Copy" />
            </ActionsDropdown>
          )}
        </div>
      ))}
    </div>
  );
}

const find = (id: string) => document.getElementById(id);
/**
 * `act` applies the state that the list sets on focus before the test goes on.
 */
const focus = (id: string) => act(async () => find(id)?.focus());

/**
 * Presses a key, and returns the ID of the element that then has the focus. If the element has no ID, returns its
 * place, for example "after list".
 */
async function press(key: string, shiftKey = false): Promise<string> {
  let place = '';
  await act(async () => {
    document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, shiftKey, bubbles: true }));
    // The place is read right after the key press, because `tabOutOf` removes its helper span with
    // a timer. The span has no ID, so its neighbor is used: after Tab on the last control, its
    // previous sibling is the list, which gives "after list".
    const { id, previousElementSibling: before, nextElementSibling: after } = document.activeElement as Element;
    place = id || (before?.id ? `after ${before.id}` : `before ${after?.id}`);
  });
  return place;
}

let draw: ReturnType<typeof pageForTest>;

beforeEach(async () => {
  // The list looks up rows with `CSS.escape`. The keys here are plain letters, so returning them
  // unchanged is enough.
  vi.stubGlobal('CSS', { escape: (name: string) => name });
  Element.prototype.scrollIntoView = () => {};
  document.body.innerHTML = '';
  draw = pageForTest();
  await draw(<List keys={['a', 'b', 'c']} />);
});

it('a right click beside the content of a row opens its menu at the pointer', () => {
  const at: number[] = [];
  // The list answers a right click on the row itself by sending a second event with the same
  // coordinates to this button. That event bubbles back to the list, but its target is no longer
  // the row, so it isn't sent on again.
  find('b first')?.addEventListener('contextmenu', ({ clientX, clientY }) => at.push(clientX, clientY));
  find('b')?.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, clientX: 900, clientY: 420 }));
  expect(at).toEqual([900, 420]);
});

// The search starts after the removed row and then goes backwards. Without "b", "c" follows and
// gets the focus; if "c" is gone too, "a" is the nearest row before it. In the third case "b"
// stays, so its focus isn't touched.
it.each([
  [['a', 'c'], 'c'],
  [['a'], 'a'],
  [['a', 'b', 'd'], 'b'],
])('when only the rows %j are left, one of them has the focus', async (left, focused) => {
  await focus('b');
  await draw(<List keys={left} />);
  expect(document.activeElement?.id).toBe(focused);
});

it('focuses the row when its focused button is removed', async () => {
  await focus('b');
  await focus('b last');
  // The key "b" is still in the list, so the row itself takes the focus instead of a neighbor.
  await draw(<List isShort keys={['a', 'b', 'c']} />);
  expect(document.activeElement?.id).toBe('b');
});

it('when a row is removed while its focused button is disabled, the next row gets the focus', async () => {
  await focus('b');
  await focus('b last');
  const button = find('b last') as HTMLButtonElement;
  await act(async () => {
    // The button must be disabled before the blur, because `onBlur` keeps the row remembered when
    // its target is already disabled.
    button.disabled = true;
    // A browser removes the focus from a disabled button by itself, but jsdom doesn't.
    button.blur();
  });
  await draw(<List keys={['a', 'c']} />);
  expect(document.activeElement?.id).toBe('c');
});

it('keeps the focus on a button that is disabled for a moment, even if rows are added meanwhile', async () => {
  watchDisabledControls();
  await focus('b');
  await focus('b last');
  const button = find('b last') as HTMLButtonElement;
  button.disabled = true;
  await settle();
  // Simulates a browser, in which a disabled button isn't the active element.
  const focused = vi.spyOn(document, 'activeElement', 'get').mockReturnValue(document.body);
  // With the body as the active element, the list gets as far as asking whether the focus is
  // coming back. Otherwise it would stop earlier, and the test would prove nothing.
  await draw(<List keys={['a', 'b', 'c', 'd']} />);
  focused.mockRestore();
  expect(document.activeElement).toBe(button);
});

it('focuses the next row when a row with an open menu is removed', async () => {
  // Renders menus outside the list, as in the real page.
  const page = (keys: readonly string[]) => (
    <MantineProvider>
      <List hasMenus keys={keys} />
    </MantineProvider>
  );
  await draw(page(['a', 'b', 'c']));
  await focus('b');
  await press('Enter');
  await vi.waitFor(() => expect(document.activeElement?.closest('[role="menu"]')).not.toBeNull());
  // Makes sure that the focus has really left the list's element, so that the list must recognize
  // the menu as part of row "b".
  expect(find('list')?.contains(document.activeElement)).toBe(false);
  await draw(page(['a', 'c']));
  expect(document.activeElement?.id).toBe('c');
});

it.each([
  ['has moved it out of the list', 'nowhere here'],
  ['is moving it to another row', 'c'],
])('when a row is removed, the list does not move the focus if the user %s', async (_, next) => {
  await focus('b');
  // Only the event is sent, and the focus stays on "b" until the row is removed. An unknown ID
  // gives null as the related target. With "c", the list remembers an element that is still
  // connected, and leaves the focus to it.
  const leaving = new FocusEvent('focusout', { relatedTarget: find(next), bubbles: true });
  await act(async () => document.activeElement?.dispatchEvent(leaving));
  await draw(<List keys={['a', 'c']} />);
  expect(document.activeElement).toBe(document.body);
});

it('when a text box in a row gets the focus, the focus stays there', async () => {
  await focus('a editor');
  expect(document.activeElement?.id).toBe('a editor');
});

it('Tab goes to one row of the list, then through the controls of this row, and then leaves the list', async () => {
  await focus('a first');
  // The focus came from outside to a button of "a", so the list passes it on to its tab stop,
  // initially the last row.
  expect(document.activeElement?.id).toBe('c');
  await press('ArrowUp');
  // "b" still has controls after the row itself, so the list leaves this Tab to the browser. jsdom
  // doesn't move the focus on Tab, so it stays on "b".
  expect(await press('Tab')).toBe('b');
  await focus('b last');
  expect(await press('Tab')).toBe('after list');
  await focus('b');
  expect(await press('Tab', true)).toBe('before list');
});

function ListWithMore() {
  const { tabIndexFor, listProps } = useRovingRows({ keys: ['x', 'y'], startsAtTop: true, stopsBetween: true });
  return (
    <div id="parts" {...listProps}>
      {['x', 'y'].map((key) => (
        <section key={key}>
          <div id={key} data-roving-row={key} tabIndex={tabIndexFor(key)} />
          <button type="button" id={`all ${key}`} />
        </section>
      ))}
    </div>
  );
}

it('Tab also stops at buttons between the rows if `stopsBetween` is set', async () => {
  await draw(<ListWithMore />);
  expect(['x', 'y'].map((key) => find(key)?.tabIndex)).toEqual([0, -1]);
  await focus('x');
  // The row has no controls of its own, so it is its own last stop. Of the two buttons after it,
  // the nearer one is chosen.
  expect(await press('Tab')).toBe('all x');
  await focus('y');
  expect(await press('Tab', true)).toBe('all x');
  await focus('y');
  expect(await press('Tab')).toBe('all y');
});

it('Escape in a row does not take the keyboard focus from a viewer that is just opening', async () => {
  await draw(
    <>
      <List keys={['a']} />
      <dialog open aria-modal="true" tabIndex={-1} id="viewer" />
    </>,
  );
  // The only row is also the tab stop, so the focus stays on the button.
  await focus('a first');
  await act(async () => {
    find('a first')?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    find('viewer')?.focus();
    // The list returns the focus to the row in a timer that was started earlier, so it has run
    // when this one ends. Without the wait, the check would come too soon.
    await new Promise((resolve) => setTimeout(resolve, 0));
  });
  expect(document.activeElement?.id).toBe('viewer');
});
