/*
 * Turns menu templates into a tree of `Menu` and `MenuItem` objects that hold the state of the
 * menu. `buildFromTemplate` checks and orders a template and creates the items, whose constructor
 * builds nested templates the same way. `insert` gives an item the reference back to its menu,
 * which a radio item needs to uncheck the others in its group. Ordering, roles, accelerators and
 * popups are left to the imported functions.
 */
import type {
  BaseWindow,
  KeyboardEvent as ClickEvent,
  MenuItemConstructorOptions,
  NativeImage,
  PopupOptions,
  WebContents,
} from 'electron';
import { setApplicationAccelerators } from './applicationAccelerators';
import { orderTemplate } from './menuOrder';
import { closeMenuPopup, openMenuPopup } from './popup/openMenuPopup';
import { findRole, roleLabel } from './roles';

type Template = ReadonlyArray<MenuItemConstructorOptions | MenuItem>;

const types = ['normal', 'separator', 'submenu', 'checkbox', 'radio', 'header', 'palette'];

export class MenuItem {
  private static lastCommandId = 0;

  readonly commandId = ++MenuItem.lastCommandId;
  /**
   * The field defaults are set before the constructor copies the options, so they stay for options
   * that are missing or undefined.
   */
  id = '';
  type: NonNullable<MenuItemConstructorOptions['type']>;
  label: string;
  sublabel = '';
  icon?: NativeImage | string;
  accelerator: string | null;
  registerAccelerator: boolean;
  enabled = true;
  visible = true;
  submenu: Menu | null = null;
  menu!: Menu;
  /** Runs the item's action. Without `window` and `page`, roles such as `copy` do nothing. */
  readonly click: (event?: Partial<ClickEvent>, window?: BaseWindow, page?: WebContents) => void;
  private isChecked = false;

  constructor(options: MenuItemConstructorOptions) {
    const role = findRole(options.role);
    // These three are stored in another form than they are given: `submenu` becomes a `Menu`,
    // `click` is wrapped, and `checked` goes to a private field.
    const { submenu: given, click, checked = false, ...others } = options;
    // Copies all options, because callers can add fields of their own to an item.
    for (const [name, value] of Object.entries(others)) if (value !== undefined) Object.assign(this, { [name]: value });
    this.type = options.type ?? (given ? 'submenu' : 'normal');
    if (!types.includes(this.type)) throw new TypeError(`Unknown menu item type: ${this.type}`);
    if (this.type === 'submenu' && !given) throw new TypeError('Invalid submenu');
    this.submenu = given ? (given instanceof Menu ? given : Menu.buildFromTemplate(given as Template)) : null;
    this.label = options.label ?? (role ? roleLabel(role) : '');
    this.accelerator = options.accelerator ?? role?.accelerator ?? null;
    // The accelerator of a role with `isPageKey` is not registered unless the options ask for it.
    // Without a role, the default is true.
    this.registerAccelerator = options.registerAccelerator ?? !role?.isPageKey;
    this.isChecked = checked;
    // The checked state changes before the action runs, so a handler already reads the new state.
    // If the role has an action of its own, the handler from the options isn't called.
    this.click = (event = {}, window, page) => {
      if (this.type === 'checkbox') this.isChecked = !this.isChecked;
      if (this.type === 'radio') this.checked = true;
      if (role?.run) role.run({ window, page });
      else click?.(this as never, window, event);
    };
  }

  get checked(): boolean {
    return this.isChecked;
  }

  set checked(on: boolean) {
    // The group includes this item, so its own state must be set after the loop, or the loop would
    // clear it again. An item that isn't in a menu yet has no group to clear.
    if (on && this.type === 'radio') for (const other of this.menu?.radioGroup(this) ?? []) other.isChecked = false;
    this.isChecked = on;
  }
}

export class Menu {
  private static applicationMenu: Menu | null = null;

  items: MenuItem[] = [];

  static buildFromTemplate(template: Template): Menu {
    if (!Array.isArray(template)) throw new TypeError('Invalid template for Menu: Menu template must be an array');
    // An empty label is enough, because only undefined counts as missing. The whole list is
    // checked before the first of its items is created.
    if (template.some((item) => !item || !(item.label !== undefined || item.role || item.type))) {
      throw new TypeError('Invalid template for MenuItem: must have at least one of label, role or type');
    }
    const menu = new Menu();
    for (const item of orderTemplate(template)) {
      menu.append(item instanceof MenuItem ? item : new MenuItem(item));
    }
    return menu;
  }

  /**
   * Sets the menu whose accelerators work in all windows. No menu bar is drawn, because the app has one only on macOS.
   */
  static setApplicationMenu(menu: Menu | null): void {
    Menu.applicationMenu = menu;
    setApplicationAccelerators(menu);
  }

  static getApplicationMenu = (): Menu | null => Menu.applicationMenu;

  append(item: MenuItem): void {
    this.insert(this.items.length, item);
  }

  insert(position: number, item: MenuItem): void {
    this.items.splice(position, 0, item);
    item.menu = this;
  }

  getMenuItemById(id: string): MenuItem | null {
    return this.findItem((item) => item.id === id);
  }

  /** Returns the first matching item, also from submenus. */
  findItem(matches: (item: MenuItem) => boolean): MenuItem | null {
    // Searches depth first: an item comes before the items of its submenu, and these come before
    // the next item.
    for (const item of this.items) {
      const found = matches(item) ? item : item.submenu?.findItem(matches);
      if (found) return found;
    }
    return null;
  }

  /** Returns all radio items in the same group as this item. Any item of another type separates two groups. */
  radioGroup(item: MenuItem): MenuItem[] {
    const isOther = ({ type }: MenuItem) => type !== 'radio';
    const position = this.items.indexOf(item);
    // In a menu with radio, radio, separator, radio, the item at 1 gives start 0 and end 2. The
    // item at 3 gives start 3 and finds no end. The -1 must then become undefined, because `slice`
    // would otherwise leave out the last item.
    const start = this.items.findLastIndex((other, index) => index < position && isOther(other)) + 1;
    const end = this.items.findIndex((other, index) => index > position && isOther(other));
    return this.items.slice(start, end < 0 ? undefined : end);
  }

  popup(options: PopupOptions = {}): void {
    openMenuPopup(this, options);
  }

  /**
   * The window is ignored, because the menu alone tells which popup to close.
   */
  closePopup(_window?: BaseWindow): void {
    closeMenuPopup(this);
  }
}
