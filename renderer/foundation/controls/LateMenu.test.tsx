// @vitest-environment jsdom
import { Menu } from '@mantine/core';
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../testing/pageForTest';
import { LateMenu } from './LateMenu';

/**
 * Looked up anew each time, because the first click replaces the button with that of the new menu.
 * Both have `aria-haspopup`, so the selector finds either.
 */
const button = () => document.querySelector<HTMLElement>('button[aria-haspopup="menu"]');
const entry = () => document.querySelector<HTMLElement>('[role="menuitem"]');

it('opens at its first click as at any other, and gives the focus back to its button', async () => {
  const onChange = vi.fn();
  await pageForTest()(
    <LateMenu button={<button type="button">More</button>} onChange={onChange}>
      <Menu.Dropdown>
        <Menu.Item>Copy</Menu.Item>
      </Menu.Dropdown>
    </LateMenu>,
  );
  // The first pass creates the menu and opens it, the second opens the menu that already exists.
  for (const _time of ['first', 'second']) {
    button()?.focus();
    await act(async () => button()?.click());
    expect([button()?.getAttribute('aria-expanded'), entry()?.textContent]).toEqual(['true', 'Copy']);
    entry()?.focus();
    await act(async () => void entry()?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })));
    await vi.waitFor(() => expect(document.activeElement).toBe(button()));
    expect(entry()).toBeNull();
  }
  // Although the first click also creates the menu, it must report `true` just once, like the
  // second.
  expect(onChange.mock.calls).toEqual([[true], [false], [true], [false]]);
});
