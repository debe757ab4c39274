/*
 * Checks menus from the template to the action: templates go through `Menu.buildFromTemplate`, and
 * the tests read the result through `shownItems` or run the `click` of an item. The accelerator
 * test replaces the window and its page with plain event emitters, so no real window is needed.
 * The application menu is static state, so the test that sets it also sets it back to null. The
 * tables at the end check the functions that turn accelerators and labels into text.
 */
import { EventEmitter } from 'node:events';
import type { Input, MenuItemConstructorOptions } from 'electron';
import { describe, expect, it, vi } from 'vitest';
import { app } from '../app/app';
import { createEvent } from '../windows/createEvent';
import { acceleratorText } from './accelerator';
import { Menu, MenuItem } from './Menu';
import { readMenuLabel } from './menuLabel';
import { shownItems } from './shownItems';

/**
 * Shows a separator as a dash, so that the order and the groups of a menu fit into one short
 * string, such as `34-1-2`.
 */
const labels = (menu: Menu) => shownItems(menu).map((item) => (item.type === 'separator' ? '-' : item.label));
const separator = { type: 'separator' } as const;

describe('order of menu items', () => {
  // In the group case, item 3 asks to be before the group of 1, and 4 comes along although it
  // names the group of 2. In the last case, hiding `b` leaves two separators side by side at the
  // end, so only `a` remains.
  it.each<[string, MenuItemConstructorOptions[], string]>([
    ['items without before or after keep their order', [{ label: 'a' }, separator, { label: 'b' }], 'a-b'],
    [
      'an item moves next to the item that it names',
      [
        { id: '1', label: '1', after: ['3'] },
        { id: '2', label: '2', before: ['1'] },
        { id: '3', label: '3' },
      ],
      '321',
    ],
    [
      'a group moves next to the group that it names',
      [
        { id: '1', label: '1' },
        separator,
        { id: '3', label: '3', beforeGroupContaining: ['1'] },
        { id: '4', label: '4', afterGroupContaining: ['2'] },
        separator,
        { id: '2', label: '2' },
      ],
      '34-1-2',
    ],
    [
      'an item moves into the group of the item that it names',
      [{ id: 'a', label: 'a' }, separator, { label: 'b' }, { label: 'c', before: ['a'] }],
      'ca-b',
    ],
    ['an item that names an unknown item stays in its place', [{ label: 'a', after: ['gone'] }, { label: 'b' }], 'ab'],
    [
      'if two items are each to follow the other, one of the two conditions is ignored',
      [
        { id: 'a', label: 'a', after: ['b'] },
        { id: 'b', label: 'b', after: ['a'] },
      ],
      'ba',
    ],
    [
      'separators at the ends and next to another separator are omitted',
      [separator, { label: 'a' }, separator, { label: 'b', visible: false }, separator],
      'a',
    ],
  ])('sorts the items of a menu: %s', (_name, template, expected) => {
    expect(labels(Menu.buildFromTemplate(template)).join('')).toBe(expected);
  });
});

it('finds menu items by ID, inserts new items, and rejects invalid items', () => {
  // The undefined `enabled` must not replace the default `true`. The item `save` is in a submenu,
  // so finding it also needs a search below the first level.
  const menu = Menu.buildFromTemplate([
    { label: 'File', submenu: [{ id: 'save', label: 'Save', enabled: undefined }] },
  ]);
  expect(menu.getMenuItemById('save')).toMatchObject({ label: 'Save', enabled: true, type: 'normal' });
  expect(menu.getMenuItemById('gone')).toBeNull();
  menu.insert(0, new MenuItem({ label: 'First' }));
  expect(labels(menu)).toEqual(['First', 'File']);
  expect(() => Menu.buildFromTemplate([{}])).toThrow('Invalid template');
});

it('checks only one radio item in each group, and toggles a checkbox when it is clicked', () => {
  const click = vi.fn();
  const radio = (label: string): MenuItemConstructorOptions => ({ label, type: 'radio' });
  const menu = Menu.buildFromTemplate([
    radio('a'),
    radio('b'),
    separator,
    radio('c'),
    { label: 'd', type: 'checkbox', click },
  ]);
  const checked = () =>
    shownItems(menu)
      .filter((item) => item.checked)
      .map(({ label }) => label);
  // None of the radio items is created with `checked`, yet the first one of each group is expected
  // to be checked from the start.
  expect(checked()).toEqual(['a', 'c']);
  // Positions count the separator: 1 is `b` and 4 is `d`. Checking `b` clears `a` but not `c`,
  // because the separator ends the group.
  menu.items[1]?.click();
  menu.items[4]?.click();
  expect(checked()).toEqual(['b', 'c', 'd']);
  expect(click.mock.lastCall?.[0]).toBe(menu.items[4]);
});

it('a role sets the label, the accelerator and the action of an item', () => {
  const page = { copy: vi.fn() };
  const window = { close: vi.fn() };
  // Without the mock, the role would call the real `app.quit` in the test process.
  const quit = vi.spyOn(app, 'quit').mockImplementation(() => {});
  const ignored = vi.fn();
  const [copy, close, end] = Menu.buildFromTemplate([
    { role: 'copy', label: 'Copy        ' },
    { role: 'close' },
    { role: 'quit', label: 'Quit Client', click: ignored },
  ]).items;
  // The arguments are the event, the window and the page. Each fake has only the method that its
  // role needs, and `quit` needs neither of them.
  copy?.click({}, undefined, page as never);
  close?.click({}, window as never);
  end?.click();
  expect(page.copy).toHaveBeenCalled();
  expect(window.close).toHaveBeenCalled();
  expect(quit).toHaveBeenCalled();
  // The action of a role takes precedence over the `click` of the template, whereas a label from
  // the template takes precedence over that of the role.
  expect(ignored).not.toHaveBeenCalled();
  expect(copy).toMatchObject({ label: 'Copy        ', accelerator: 'CommandOrControl+C', registerAccelerator: false });
  expect(close?.label).toBe('Close');
});

describe('accelerators of the application menu', () => {
  // Sends a key to the page and returns whether an accelerator took it, which shows as a prevented
  // default. The modifiers default to false and not to undefined, because `isPressed` compares
  // them strictly.
  const press = (page: EventEmitter, input: Partial<Input>) => {
    const event = createEvent();
    const keys = { type: 'keyDown', control: false, alt: false, shift: false, meta: false, code: '', ...input };
    page.emit('before-input-event', event, keys);
    return event.defaultPrevented;
  };

  it('the accelerators of the application menu work in every window, except for disabled items and those with `registerAccelerator: false`', () => {
    const webContents = new EventEmitter();
    const window = Object.assign(new EventEmitter(), { webContents });
    const find = vi.fn();
    const item = (accelerator: string, more = {}) => ({ label: accelerator, accelerator, click: find, ...more });
    const menu = Menu.buildFromTemplate([
      {
        label: 'Edit',
        submenu: [item('CmdOrCtrl+F'), item('Alt+Shift+Up'), item('CmdOrCtrl+Plus'), item('Shift+Ctrl+1')],
      },
      item('CmdOrCtrl+K', { registerAccelerator: false }),
      item('CmdOrCtrl+J', { enabled: false }),
      { role: 'copy' },
    ]);
    Menu.setApplicationMenu(menu);
    app.emit('browser-window-created', {}, window);
    // The second key is a Cyrillic letter, so the position `KeyF` decides. `F` with Shift fails
    // because the accelerator has no Shift, but `+` passes because a sign may need Shift. `!`
    // matches `1` through `Digit1`. The last three keys belong to a disabled item and to two items
    // that don't register their accelerators.
    const cases: Array<[Partial<Input>, boolean]> = [
      [{ key: 'f', code: 'KeyF', control: true }, true],
      [{ key: 'а', code: 'KeyF', control: true }, true],
      [{ key: 'F', code: 'KeyF', control: true, shift: true }, false],
      [{ key: 'f', code: 'KeyF' }, false],
      [{ key: 'ArrowUp', code: 'ArrowUp', alt: true, shift: true }, true],
      [{ key: '+', code: 'Equal', control: true, shift: true }, true],
      [{ key: '!', code: 'Digit1', control: true, shift: true }, true],
      [{ key: 'k', code: 'KeyK', control: true }, false],
      [{ key: 'j', code: 'KeyJ', control: true }, false],
      [{ key: 'c', code: 'KeyC', control: true }, false],
    ];
    // The input is on both sides so that a failure shows which case it was.
    for (const [input, isTaken] of cases) expect([input, press(webContents, input)]).toEqual([input, isTaken]);
    // The items with a `click` share `find`, so the five calls are the five cases marked true.
    expect(find).toHaveBeenCalledTimes(5);
    expect(find.mock.lastCall?.slice(1)).toEqual([window, { triggeredByAccelerator: true }]);
    Menu.setApplicationMenu(null);
    expect(press(webContents, { key: 'f', code: 'KeyF', control: true })).toBe(false);
  });

  // Modifiers come out in a fixed order, whatever their order in the accelerator:
  // `Shift+CmdOrCtrl+Plus` gives Ctrl, Shift and then the key `+`. Without a key, as in `Ctrl+`,
  // the text is empty.
  it.each([
    ['CommandOrControl+Shift+S', 'Ctrl+Shift+S'],
    ['Shift+CmdOrCtrl+Plus', 'Ctrl+Shift++'],
    ['Alt+Up', 'Alt+Up'],
    ['F11', 'F11'],
    ['Ctrl+', ''],
  ])('shows the accelerator %s as %s', (accelerator, text) => expect(acceleratorText(accelerator)).toBe(text));
});

// `accessKeyAt` is a position in the text without the marker: in `Save &As…`, the `A` moves to 5,
// where the `&` was. It is -1 if there is no access key. In these cases, an `&` inside a word or
// before a space stays as it is, and `&&` becomes a single `&`.
it.each([
  ['&File', 'File', 0],
  ['Save &As…', 'Save As…', 5],
  ['R&D', 'R&D', -1],
  ['Ana & Bo', 'Ana & Bo', -1],
  ['Q&&A', 'Q&A', -1],
])('finds the text and the access key of the label %s', (label, text, accessKeyAt) =>
  expect(readMenuLabel(label)).toEqual({ text, accessKeyAt }),
);
