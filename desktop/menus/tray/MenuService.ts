/*
 * Publishes a menu on D-Bus, so that another process can draw it. The panel fetches the items with
 * `GetLayout` and reports clicks through `Event`, which runs the item's action. Items are known by
 * their `commandId`, and 0 stands for the menu itself. Nothing is cached: each answer is built
 * from the current menu. When the menu is replaced or a toggle is clicked, the revision goes up
 * and the `LayoutUpdated` signal tells the panel.
 */
import { interface as service, Variant } from 'dbus-next';
import { parseAccelerator } from '../accelerator';
import { chooseItem } from '../chooseItem';
import type { Menu, MenuItem } from '../Menu';
import { readMenuLabel } from '../menuLabel';
import { shownItems } from '../shownItems';
import { smallIcon } from '../smallIcon';

type Properties = Record<string, Variant>;
/**
 * Matches the D-Bus type `(ia{sv}av)`. The children are variants because a D-Bus type can't
 * contain itself.
 */
type Layout = [id: number, properties: Properties, children: Variant[]];

const ROOT = 0;
const ICON_HEIGHT = 16;

/** Returns a label with "_" before the letter that chooses the item, as the desktop's panel expects it. */
function labelText(label: string): string {
  const { text, accessKeyAt } = readMenuLabel(label);
  // A literal "_" is doubled, so that it isn't taken for the marker. The text is split before
  // this, since doubling would shift `accessKeyAt`. "Save_as" with index 5 becomes "Save___as".
  const escaped = (part: string) => part.replaceAll('_', '__');
  return accessKeyAt < 0 ? escaped(text) : `${escaped(text.slice(0, accessKeyAt))}_${escaped(text.slice(accessKeyAt))}`;
}

function shortcut(text: string): string[] | null {
  const accelerator = parseAccelerator(text);
  if (!accelerator) return null;
  const { control, alt, shift, meta, key } = accelerator;
  // Keys that aren't held are `false` here and drop out. Control with "+" gives `['Control',
  // 'plus']`.
  const held = [control && 'Control', alt && 'Alt', shift && 'Shift', meta && 'Super'].filter((name) => name !== false);
  return [...held, key === '+' ? 'plus' : key];
}

/**
 * Optional properties are left out when they don't apply, not sent empty. `shortcut` is a list of
 * key combinations, of which this sends one.
 */
function propertiesOf(item: MenuItem): Properties {
  if (item.type === 'separator') return { type: new Variant('s', 'separator') };
  const keys = item.accelerator ? shortcut(item.accelerator) : null;
  const icon = smallIcon(item.icon, ICON_HEIGHT)?.toPNG();
  const isToggle = item.type === 'checkbox' || item.type === 'radio';
  return {
    label: new Variant('s', labelText(item.label)),
    enabled: new Variant('b', item.enabled),
    ...(keys ? { shortcut: new Variant('aas', [keys]) } : {}),
    ...(icon ? { 'icon-data': new Variant('ay', icon) } : {}),
    ...(item.submenu ? { 'children-display': new Variant('s', 'submenu') } : {}),
    ...(isToggle
      ? {
          'toggle-type': new Variant('s', item.type === 'radio' ? 'radio' : 'checkmark'),
          'toggle-state': new Variant('i', item.checked ? 1 : 0),
        }
      : {}),
  };
}

/** The menu of the tray icon. The desktop's panel draws the menu, and reports which item the user has chosen. */
export class MenuService extends service.Interface {
  // The desktop's panel calls these methods and reads these properties, so their names are defined by its protocol.
  readonly Version = 3;
  readonly TextDirection = 'ltr';
  readonly Status = 'normal';
  readonly IconThemePath: string[] = [];
  /**
   * Sent with each layout and each signal, so that the panel can tell which layout is newer.
   */
  private revision = 1;
  private menu: Menu | null = null;

  constructor() {
    super('com.canonical.dbusmenu');
  }

  setMenu(menu: Menu | null): void {
    this.menu = menu;
    this.tellChange();
  }

  /**
   * The revision goes up before the signal, so a layout fetched in response carries the announced
   * number. `ROOT` means that the whole menu may have changed.
   */
  private tellChange(): void {
    this.revision++;
    this.LayoutUpdated(this.revision, ROOT);
  }

  /**
   * Null if there is no menu or no item has this ID, for example because the panel still shows an
   * earlier menu.
   */
  private itemOf(id: number): MenuItem | null {
    return this.menu?.findItem(({ commandId }) => commandId === id) ?? null;
  }

  /**
   * `depth` is the number of levels to include. 0 gives no children, and 1 gives the direct
   * children with empty lists. A depth of -1 never reaches 0 on the way down, so it gives the
   * whole tree.
   */
  private layout(id: number, properties: Properties, menu: Menu | null, depth: number): Layout {
    const items = menu && depth !== 0 ? shownItems(menu) : [];
    const children = items.map((item) => {
      const child = this.layout(item.commandId, propertiesOf(item), item.submenu, depth - 1);
      return new Variant('(ia{sv}av)', child);
    });
    return [id, properties, children];
  }

  /**
   * An ID without an item, such as `ROOT`, gets the layout of the whole menu. The requested names
   * are ignored and all properties are sent.
   */
  GetLayout(parentId: number, depth: number, _names: string[]): [number, Layout] {
    const parent = this.itemOf(parentId);
    if (parent) return [this.revision, this.layout(parentId, propertiesOf(parent), parent.submenu, depth)];
    const root = { 'children-display': new Variant('s', 'submenu') };
    return [this.revision, this.layout(ROOT, root, this.menu, depth)];
  }

  /**
   * Unknown IDs are omitted, so the result can be shorter than `ids`.
   */
  GetGroupProperties(ids: number[], _names: string[]): Array<[number, Properties]> {
    const items = ids.map((id) => this.itemOf(id)).filter((item) => item !== null);
    return items.map((item) => [item.commandId, propertiesOf(item)]);
  }

  /**
   * The D-Bus method must return a value, so a missing item or property still gets a string
   * variant.
   */
  GetProperty(id: number, name: string): Variant {
    const item = this.itemOf(id);
    return (item && propertiesOf(item)[name]) ?? new Variant('s', '');
  }

  Event(id: number, kind: string, _data: Variant, _time: number): void {
    const item = this.itemOf(id);
    // Other kinds of events are ignored, as are clicks on disabled items and on items that open a
    // submenu.
    if (kind !== 'clicked' || !item?.enabled || item.submenu) return;
    // The desktop's panel waits until this method returns. The action of the menu item may take long, so it runs
    // afterwards.
    setImmediate(() => {
      chooseItem(item);
      // The action may have changed which items are checked, and the panel only learns this from a
      // new layout.
      if (item.type === 'checkbox' || item.type === 'radio') this.tellChange();
    });
  }

  /**
   * Returns the IDs that have no item. If only item 5 exists, events for 0, 5 and 9 return `[9]`.
   */
  EventGroup(events: Array<[number, string, Variant, number]>): number[] {
    for (const event of events) this.Event(...event);
    return events.map(([id]) => id).filter((id) => id !== ROOT && !this.itemOf(id));
  }

  /** Called before the desktop's panel shows the menu. False means that the panel already has the latest layout. */
  AboutToShow(_id: number): boolean {
    // Changes are announced by `LayoutUpdated` as they happen, so there is nothing to fetch at
    // this point.
    return false;
  }

  AboutToShowGroup(ids: number[]): [number[], number[]] {
    for (const id of ids) this.AboutToShow(id);
    return [[], []];
  }

  /**
   * `configureMembers` wraps this method, so that calling it emits the signal with the returned
   * values.
   */
  LayoutUpdated(revision: number, parentId: number): [number, number] {
    return [revision, parentId];
  }
}

const read = (signature: string) => ({ signature, access: service.ACCESS_READ as 'read' });

// TypeScript types don't exist at run time, so the D-Bus types are given here and must match the
// parameters above: `isvu` is the ID, kind, data and time of `Event`. Members that aren't listed,
// such as `setMenu`, can't be called over the bus.
MenuService.configureMembers({
  properties: { Version: read('u'), TextDirection: read('s'), Status: read('s'), IconThemePath: read('as') },
  methods: {
    GetLayout: { inSignature: 'iias', outSignature: 'u(ia{sv}av)' },
    GetGroupProperties: { inSignature: 'aias', outSignature: 'a(ia{sv})' },
    GetProperty: { inSignature: 'is', outSignature: 'v' },
    Event: { inSignature: 'isvu' },
    EventGroup: { inSignature: 'a(isvu)', outSignature: 'ai' },
    AboutToShow: { inSignature: 'i', outSignature: 'b' },
    AboutToShowGroup: { inSignature: 'ai', outSignature: 'aiai' },
  },
  signals: { LayoutUpdated: { signature: 'ui' } },
});
