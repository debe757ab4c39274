/*
 * Checks the context menu of a message without opening a native menu. Raw requests pass through
 * the real schema into the template, and a click is a direct call of an item's handler. The
 * effects are then read from the fake clipboard and from the messages sent to the fake window.
 */
import type { MenuItemConstructorOptions } from 'electron';
import { expect, it, vi } from 'vitest';
import { setTenantOrigin } from '../links/navigationGuard';
import { hostState } from '../startup/hostState';
import { BrowserWindow, clipboard } from '../testing/fakeElectron';
import { messageMenuRequest, messageMenuTemplate } from './showMessageContextMenu';

vi.mock('electron', () => import('../testing/fakeElectron'));

const separator = { type: 'separator' };
const item = (labelKey: string, more: object = {}) => ({ type: 'item', action: 'save', labelKey, ...more });
/**
 * The message id is the one field without a fallback, so it is supplied here.
 */
const open = (request: object) => messageMenuTemplate(messageMenuRequest.parse({ messageId: 'm1', ...request }));
/**
 * Separators have no label, so they appear as their type.
 */
const labels = (entries: MenuItemConstructorOptions[]) => entries.map(({ label, type }) => label ?? type);
const click = (entry: MenuItemConstructorOptions | undefined) => entry?.click?.({} as never, undefined, {} as never);

it('the menu of a message leaves out invalid items and superfluous separators', () => {
  // The empty label and the bare string are invalid. The separators at both ends go, and the two
  // in the middle become one.
  const items = [separator, item(''), 'no entry', item('Save'), separator, separator, item('Delete'), separator];
  expect(labels(open({ items }))).toEqual(['Save', 'separator', 'Delete']);
  // The submenu entry lacks an action, so the submenu ends up empty and its item is dropped. With
  // no page items left, "Copy" fills the menu.
  const empty = item('Remind', { submenu: [{ labelKey: 'Without an action' }] });
  expect(labels(open({ items: [empty] }))).toEqual(['Copy']);
});

// Each row holds a name, the request, the expected labels and whether the first item is enabled.
// "Copy" appears without a selection if the page offers no items, but it is disabled then.
it.each([
  ['a selected text', { hasTextSelected: true, selectedText: 'Hi' }, ['Copy'], true],
  ['a link', { clickedLinkUrl: 'https://acme.example/' }, ['Copy', 'Copy link address'], false],
  [
    'a selected text and items from the page',
    { hasTextSelected: true, items: [item('Save')] },
    ['Copy', 'separator', 'Save'],
    true,
  ],
  ['an invalid request', { items: 'none', clickedLinkUrl: 5 }, ['Copy'], false],
])('the menu of a message shows the right items for %s', (_name, request, expected, isEnabled) => {
  const menu = open(request);
  expect(labels(menu)).toEqual(expected);
  expect(menu[0]?.enabled).toBe(isEnabled);
});

it('for a link such as /users/5, the menu of a message copies the address on the company’s server', () => {
  setTenantOrigin('https://acme.example');
  // Index 1 is the link item, because "Copy" comes first in a menu without page items.
  click(open({ clickedLinkUrl: 'file:///users/5?tab=1' })[1]);
  expect(clipboard.writeText).toHaveBeenLastCalledWith('https://acme.example/users/5?tab=1');
  // An address that isn't a local file is copied unchanged.
  click(open({ clickedLinkUrl: 'https://elsewhere.example/a' })[1]);
  expect(clipboard.writeText).toHaveBeenLastCalledWith('https://elsewhere.example/a');
});

it('the menu of a message copies the selected text, and tells the page which item the user has chosen', () => {
  const window = new BrowserWindow({});
  hostState.mainWindow = window as never;
  const submenu = [{ action: 'remind', labelKey: 'In 1 hour', preset: 'in_1_hour' }];
  const items = [item('Save', { disabled: true }), item('Remind', { submenu })];
  // The skipped element is the separator between the copy items and the page items.
  const [copy, , save, remind] = open({ items, hasTextSelected: true, selectedText: 'Hi' });
  click(copy);
  expect(clipboard.writeText).toHaveBeenCalledWith('Hi');
  expect(save?.enabled).toBe(false);
  click((remind?.submenu as MenuItemConstructorOptions[] | undefined)?.[0]);
  const chosen = { action: 'remind', messageId: 'm1', preset: 'in_1_hour' };
  // Copying sends nothing to the page, so the choice from the submenu is the only message.
  expect(window.webContents.sent).toEqual([['message-context-menu-action', chosen]]);
});
