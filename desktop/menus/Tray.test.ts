/*
 * Runs `Tray` against a fake panel on a test bus, and reads the icon and its menu over D-Bus as a
 * panel would. The tray is created first and the name of the panel appears later, so the icon must
 * register itself at that point. The test then goes through the icon's properties, the menu
 * layout, clicks on menu items, clicks on the icon and its removal. Later steps depend on earlier
 * ones: the registration provides the bus name, and the layout provides the IDs of the menu items.
 */
import { once } from 'node:events';
import { interface as service, Variant } from 'dbus-next';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { nativeImage } from '../app/nativeImage';
import { Menu } from './Menu';
import { Tray } from './Tray';
import { describeWithBus, startTestBus, type TestBus } from './testing/startTestBus';

const WATCHER = 'org.kde.StatusNotifierWatcher';

/** A fake panel that collects tray icons. */
class FakeWatcher extends service.Interface {
  /** A set, because real panels ignore an icon's second registration. */
  readonly icons = new Set<string>();
  constructor() {
    super(WATCHER);
  }
  RegisterStatusNotifierItem(name: string): void {
    this.icons.add(name);
  }
}
FakeWatcher.configureMembers({ methods: { RegisterStatusNotifierItem: { inSignature: 's' } } });

describeWithBus('the tray icon', () => {
  let bus: TestBus;
  beforeAll(async () => {
    bus = await startTestBus();
  });
  afterAll(() => bus.stop());

  const image = nativeImage.createFromBitmap(Buffer.from([3, 2, 1, 4]), { width: 1, height: 1 }) as never;

  /** Returns a menu layout with plain values, without the objects in which D-Bus wraps them. */
  function plain([, properties, children]: [number, Record<string, Variant>, Variant[]]): object {
    const values = Object.fromEntries(Object.entries(properties).map(([name, { value }]) => [name, value]));
    // A child is itself wrapped in a variant, so it must be unwrapped before the recursion. Items
    // without children get no `children` field, which keeps the expected layout short.
    return children.length > 0 ? { ...values, children: children.map((child) => plain(child.value)) } : values;
  }

  it("a tray icon and its menu appear even if the desktop's panel starts after the app", async () => {
    const tray = new Tray(image);
    tray.setToolTip('Next: Now · Weekly');
    const quit = vi.fn();
    const bell = vi.fn();
    tray.setContextMenu(
      Menu.buildFromTemplate([
        { label: 'Open Mail_Box', enabled: false },
        { type: 'separator' },
        { label: 'hidden', visible: false },
        { type: 'separator' },
        { label: 'Bell', type: 'checkbox', checked: true, click: bell },
        { label: '&More', submenu: [{ label: 'Quit R&D', accelerator: 'CmdOrCtrl+Shift+Q', click: quit }] },
      ]),
    );

    const panel = bus.connect();
    const watcher = new FakeWatcher();
    panel.export('/StatusNotifierWatcher', watcher);
    // The tray waits for this name, so the object must be exported before the name is requested.
    await panel.requestName(WATCHER, 0);
    await expect.poll(() => watcher.icons.size).toBe(1);

    // The icon registers with the name of its own connection, which is also the address for
    // reading its objects.
    const [name = ''] = watcher.icons;
    const icon = await panel.getProxyObject(name, '/StatusNotifierItem');
    const properties = icon.getInterface('org.freedesktop.DBus.Properties');
    const all = await properties.GetAll?.('org.kde.StatusNotifierItem');
    // The bitmap has the bytes blue 3, green 2, red 1 and alpha 4. The panel gets them in the
    // reverse order, with alpha first.
    expect(all.IconPixmap.value).toEqual([[1, 1, Buffer.from([4, 1, 2, 3])]]);
    expect(all.ToolTip.value[2]).toBe('Next: Now · Weekly');

    const menu = (await panel.getProxyObject(name, all.Menu.value)).getInterface('com.canonical.dbusmenu');
    // Asks for the whole tree below the root item 0: the depth -1 means all levels, and the empty
    // list means all properties.
    const [revision, layout] = (await menu.GetLayout?.(0, -1, [])) ?? [];
    // The hidden item is left out, and so is one of the two separators around it. An underscore
    // marks the access key here, so the one in `Mail_Box` is doubled and `&More` becomes `_More`.
    expect(plain(layout)).toEqual({
      'children-display': 'submenu',
      children: [
        { label: 'Open Mail__Box', enabled: false },
        { type: 'separator' },
        { label: 'Bell', enabled: true, 'toggle-type': 'checkmark', 'toggle-state': 1 },
        {
          label: '_More',
          enabled: true,
          'children-display': 'submenu',
          children: [{ label: 'Quit R&D', enabled: true, shortcut: [['Control', 'Shift', 'q']] }],
        },
      ],
    });

    const [, , [disabled, , toggle, more]] = layout;
    const click = (id: number) => menu.Event?.(id, 'clicked', new Variant('i', 0), 0);
    // Listens before the clicks, so that the signal isn't missed. Clicking the checkbox changes
    // the layout, so the revision must grow.
    const changed = once(menu, 'LayoutUpdated');
    await click(disabled.value[0]);
    await click(more.value[2][0].value[0]);
    await click(toggle.value[0]);
    expect((await changed)[0]).toBeGreaterThan(revision);
    expect(quit).toHaveBeenCalledOnce();
    expect(bell.mock.lastCall?.[0].checked).toBe(false);

    const heard: string[] = [];
    for (const event of ['click', 'double-click', 'right-click'] as const) {
      tray.on(event, (_keys, _bounds, position) => heard.push(`${event} ${position.x},${position.y}`));
    }
    const item = icon.getInterface('org.kde.StatusNotifierItem');
    // Stops the clock. Otherwise, two clicks over a slow bus wouldn't count as a double click.
    vi.useFakeTimers({ toFake: ['performance'] });
    // The clock stands still, so the second click comes 0 ms after the first and also counts as a
    // double click. This resets the time of the last click, so the third click is a single one
    // again.
    for (let click = 0; click < 3; click++) await item.Activate?.(10, 20);
    vi.useRealTimers();
    expect(heard).toEqual(['click 10,20', 'click 10,20', 'double-click 10,20', 'click 10,20']);
    // The position comes from the last click. The panel reports no size, so both sides are 0.
    expect(tray.getBounds()).toEqual({ x: 10, y: 20, width: 0, height: 0 });

    // When the icon's connection closes, the panel must remove the icon.
    const daemon = (await panel.getProxyObject('org.freedesktop.DBus', '/org/freedesktop/DBus')).getInterface(
      'org.freedesktop.DBus',
    );
    tray.destroy();
    // The bus drops the name together with the connection, so this shows that the connection has
    // closed.
    await expect.poll(() => daemon.NameHasOwner?.(name)).toBe(false);
    // A call after `destroy` must not throw.
    tray.setToolTip('after the end');
    expect(tray.isDestroyed()).toBe(true);
  });
});
