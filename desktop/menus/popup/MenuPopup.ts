import type { Point, Rectangle } from 'electron';
import type { Menu, MenuItem } from '../Menu';
import { readMenuLabel } from '../menuLabel';
import { shownItems } from '../shownItems';
import { menuLine } from './menuLine';
import type { MenuLine } from './menuPage';
import { placeAt, placeBeside } from './placeMenu';

/** The window in which one menu is drawn. This is a `MenuWindow`, except in tests. */
export interface DrawnMenuWindow {
  bounds: Rectangle;
  show(
    lines: MenuLine[],
    place: (size: { width: number; height: number }) => Rectangle,
  ): Promise<Array<{ top: number; bottom: number }>>;
  choose(index: number): Promise<number>;
  scroll(distance: number): Promise<number>;
  putAway(): void;
}

interface Level {
  menu: Menu;
  items: MenuItem[];
  window: DrawnMenuWindow;
  /** Top and bottom of each menu item, measured from the top of the menu. Scrolling doesn't change these values. */
  lines: Array<{ top: number; bottom: number }>;
  scrolled: number;
  chosen: number;
}

interface PopupParts {
  takeWindow: () => Promise<DrawnMenuWindow>;
  /** Menus stay inside this part of the display. */
  area: Rectangle;
  /** Called when the menu closes, with the chosen item or null. */
  onDone: (item: MenuItem | null) => void;
}

/**
 * Milliseconds between pointing at a menu item and opening or closing a submenu. This lets the pointer cross other
 * items on its way into an open submenu.
 */
const HOVER_MS = 160;

const isChoosable = (item: MenuItem | undefined): boolean =>
  item?.enabled === true && item.type !== 'separator' && item.type !== 'header';

/** Handles keys and the pointer in an open menu and its submenus. */
export class MenuPopup {
  private readonly levels: Level[] = [];
  private hover: ReturnType<typeof setTimeout> | undefined;
  private isPressed = false;
  private isDone = false;
  /** Resolves when the menu that was opened last is visible. Key presses and further submenus wait for this. */
  private opening: Promise<void> = Promise.resolve();

  constructor(private readonly parts: PopupParts) {}

  open(menu: Menu, at: Point): Promise<void> {
    return this.add(menu, (size) => placeAt(at, size, this.parts.area), false);
  }

  private add(menu: Menu, place: Parameters<DrawnMenuWindow['show']>[1], isByKey: boolean): Promise<void> {
    const depth = this.levels.length;
    const open = async () => {
      if (this.isDone || this.levels.length !== depth) return;
      const window = await this.parts.takeWindow();
      const items = shownItems(menu);
      const lines = await window.show(items.map(menuLine), place);
      if (this.isDone || this.levels.length !== depth) return window.putAway();
      const level = { menu, items, window, lines, scrolled: 0, chosen: -1 };
      this.levels.push(level);
      if (isByKey) this.step(level, 1);
    };
    this.opening = this.opening.then(open).catch((error) => {
      console.error('A menu could not be opened.', error);
      this.close();
    });
    return this.opening;
  }

  close(item: MenuItem | null = null): void {
    if (this.isDone) return;
    this.isDone = true;
    clearTimeout(this.hover);
    this.closeBelow(-1);
    this.parts.onDone(item);
  }

  private closeBelow(depth: number): void {
    for (const level of this.levels.splice(depth + 1)) level.window.putAway();
  }

  private choose(level: Level, index: number): void {
    if (level.chosen === index) return;
    level.chosen = index;
    this.follow(level, level.window.choose(index));
  }

  /** Stores the new scroll position of a menu. If the menu's page has crashed, closes all menus. */
  private follow(level: Level, scrolling: Promise<number>): void {
    scrolling.then(
      (scrolled) => {
        level.scrolled = scrolled;
      },
      () => this.close(),
    );
  }

  /**
   * The menu that receives keys: the innermost one with a selected item, or the outermost one if nothing is selected.
   */
  private get active(): Level | undefined {
    return this.levels.findLast(({ chosen }) => chosen >= 0) ?? this.levels[0];
  }

  private openSubmenu(level: Level, isByKey: boolean): void {
    const item = level.items[level.chosen];
    const line = level.lines[level.chosen];
    const depth = this.levels.indexOf(level);
    const below = this.levels[depth + 1];
    if (below && below.menu === item?.submenu) {
      if (isByKey && below.chosen < 0) this.step(below, 1);
      return;
    }
    this.closeBelow(depth);
    if (!item?.submenu || !isChoosable(item) || !line || depth < 0) return;
    const { x, y, width } = level.window.bounds;
    const place = { x, y: y + line.top - level.scrolled, width, height: line.bottom - line.top };
    void this.add(item.submenu, (size) => placeBeside(place, size, this.parts.area), isByKey);
  }

  private take(level: Level, isByKey: boolean): void {
    const item = level.items[level.chosen];
    if (!item || !isChoosable(item)) return;
    if (item.submenu) this.openSubmenu(level, isByKey);
    else this.close(item);
  }

  // Handling of the pointer

  private levelAt(x: number, y: number): Level | undefined {
    return this.levels.findLast(({ window: { bounds } }) => {
      const [right, down] = [x - bounds.x, y - bounds.y];
      return right >= 0 && down >= 0 && right < bounds.width && down < bounds.height;
    });
  }

  onPointer(kind: 'move' | 'press' | 'release', x: number, y: number): void {
    const level = this.levelAt(x, y);
    this.isPressed ||= kind === 'press';
    if (!level) {
      if (kind === 'press' && this.levels.length > 0) this.close();
      return;
    }
    const down = y - level.window.bounds.y + level.scrolled;
    const index = level.lines.findIndex(({ top, bottom }) => down >= top && down < bottom);
    this.point(level, isChoosable(level.items[index]) ? index : -1);
    // If the mouse button was pressed before the menu opened, releasing it must not choose an item.
    if (kind === 'release' && this.isPressed) this.take(level, false);
  }

  private point(level: Level, index: number): void {
    // On its way into a submenu, the pointer may have selected other items of the parent menu. So the item that has
    // opened the submenu is selected again.
    for (const [above, below] of this.levels.slice(1, this.levels.indexOf(level) + 1).entries()) {
      const parent = this.levels[above] as Level;
      this.choose(
        parent,
        parent.items.findIndex(({ submenu }) => submenu === below.menu),
      );
    }
    if (level.chosen === index) return;
    clearTimeout(this.hover);
    this.choose(level, index);
    this.hover = setTimeout(() => this.openSubmenu(level, false), HOVER_MS);
  }

  onWheel(x: number, y: number, distance: number): void {
    const level = this.levelAt(x, y);
    if (level) this.follow(level, level.window.scroll(distance));
  }

  // Handling of keys

  /** Handles a key press. If a menu is still opening, waits for it, because the key is meant for that menu. */
  onKey(key: string): void {
    void this.opening.then(() => this.press(key));
  }

  private press(key: string): void {
    if (this.isDone) return;
    const level = this.active;
    if (!level) return void (key === 'Escape' && this.close());
    clearTimeout(this.hover);
    const depth = this.levels.indexOf(level);
    if (key === 'ArrowDown' || key === 'Tab') this.step(level, 1);
    else if (key === 'ArrowUp') this.step(level, -1);
    else if (key === 'Home') this.step(level, 1, -1);
    else if (key === 'End') this.step(level, -1, level.items.length);
    else if (key === 'ArrowRight') this.openSubmenu(level, true);
    else if (depth > 0 && (key === 'ArrowLeft' || key === 'Escape')) this.closeBelow(depth - 1);
    else if (key === 'Escape') this.close();
    else if (key === 'Enter' || key === ' ') this.take(level, true);
    else this.chooseByLetter(level, key);
  }

  /** Selects the next or previous item that can be chosen. At the end of the menu, continues from the other end. */
  private step(level: Level, direction: 1 | -1, from = level.chosen): void {
    const { length } = level.items;
    const start = from < 0 && direction < 0 ? length : from;
    for (let distance = 1; distance <= length; distance++) {
      const index = (start + direction * distance + 2 * length) % length;
      if (!isChoosable(level.items[index])) continue;
      this.closeBelow(this.levels.indexOf(level));
      this.choose(level, index);
      return;
    }
  }

  /** Chooses the item with this access key. If there is none, selects the next item that starts with this letter. */
  private chooseByLetter(level: Level, key: string): void {
    if ([...key].length !== 1) return;
    const letter = key.toLocaleLowerCase();
    const places = [...level.items.keys()].filter((index) => isChoosable(level.items[index]));
    const label = (index: number) => readMenuLabel(level.items[index]?.label ?? '');
    const marked = places.find((index) => {
      const { text, accessKeyAt } = label(index);
      return text[accessKeyAt]?.toLocaleLowerCase() === letter;
    });
    const alike = places.filter((index) => label(index).text.toLocaleLowerCase().startsWith(letter));
    const next = marked ?? alike.find((index) => index > level.chosen) ?? alike[0];
    if (next === undefined) return;
    this.closeBelow(this.levels.indexOf(level));
    this.choose(level, next);
    if (marked !== undefined) this.take(level, true);
  }
}
