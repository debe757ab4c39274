// @vitest-environment jsdom
import { Menu } from '@mantine/core';
import { act, useState } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../testing/pageForTest';
import { LazyMenu } from './LazyMenu';

const button = () => document.querySelector<HTMLElement>('button[aria-haspopup="menu"]');
const entry = () => document.querySelector<HTMLElement>('[role="menuitem"]');

it('opens the menu even at the first click, and returns the focus to its button when the menu closes', async () => {
  const onChange = vi.fn();
  await pageForTest()(
    <LazyMenu button={<button type="button">More</button>} onChange={onChange}>
      <Menu.Dropdown>
        <Menu.Item>Copy</Menu.Item>
      </Menu.Dropdown>
    </LazyMenu>,
  );
  // The two passes take different paths: at the first click the menu doesn't exist yet, at the
  // second it is only opened.
  for (const _time of ['first', 'second']) {
    button()?.focus();
    await act(async () => button()?.click());
    expect([button()?.getAttribute('aria-expanded'), entry()?.textContent]).toEqual(['true', 'Copy']);
    entry()?.focus();
    await act(async () => void entry()?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })));
    await vi.waitFor(() => expect(document.activeElement).toBe(button()));
    expect(entry()).toBeNull();
  }
  expect(onChange.mock.calls).toEqual([[true], [false], [true], [false]]);
});

/**
 * Offers two kinds of entries: Pin leaves the focus alone, while Search adds a field that focuses
 * itself as soon as it is mounted.
 */
function Note() {
  const [isSearching, search] = useState(false);
  return (
    <>
      <textarea />
      <LazyMenu button={<button type="button">More</button>}>
        <Menu.Dropdown>
          <Menu.Item>Pin</Menu.Item>
          <Menu.Item onClick={() => search(true)}>Search</Menu.Item>
        </Menu.Dropdown>
      </LazyMenu>
      {isSearching && <input ref={(field) => field?.focus()} />}
    </>
  );
}

// The number is the position of the entry to select: 0 is Pin, 1 is Search.
it.each([
  ['the text that had it before the click', 0, 'TEXTAREA'],
  ['the field that the selected entry has opened', 1, 'INPUT'],
])('after the user has selected a menu entry, the focus is in %s', async (_field, place, focused) => {
  await pageForTest()(<Note />);
  // Only the timeouts are faked, because the menu uses one to return the focus a second time.
  // Other clocks keep running.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  document.querySelector('textarea')?.focus();
  // A scripted `click()` doesn't move the focus, so the textarea still has it when the menu opens
  // and is remembered as the element to return to.
  await act(async () => button()?.click());
  // Moves the focus into the menu, so that there is something to return when the entry is
  // selected.
  entry()?.focus();
  await act(async () => document.querySelectorAll<HTMLElement>('[role="menuitem"]')[place]?.click());
  // Lets the delayed second return of the focus run. After Search, it must not take the focus away
  // from the new field.
  await act(async () => void vi.advanceTimersByTime(1000));
  expect(document.activeElement?.tagName).toBe(focused);
  vi.useRealTimers();
});
