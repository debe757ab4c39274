import type { Rectangle, Size } from 'electron';
import { x11Connection } from '../../x11/connectX11';
import { ShellPage } from '../pages/ShellPage';
import { type DrawnMenu, type MenuLine, menuPage } from './menuPage';

interface MenuWindowListener {
  /** `x` and `y` are the position of the pointer on the screen. */
  onPointer(kind: 'move' | 'press' | 'release', x: number, y: number): void;
  onKey(key: string): void;
}

/** Number of windows kept for reuse. This is enough for a menu with a submenu. */
const KEPT = 2;
/**
 * Both coordinates of unused windows, outside the screen. The windows aren't hidden, because a hidden window would be
 * blank for a moment when it is shown again.
 */
const ASIDE = -9000;

const kept: MenuWindow[] = [];

/** The window of one menu or submenu. Windows are reused, so that menus open at once. */
export class MenuWindow {
  bounds: Rectangle = { x: ASIDE, y: ASIDE, width: 1, height: 1 };
  private page!: ShellPage;
  private listener: MenuWindowListener | null = null;

  private constructor() {}

  static async take(listener: MenuWindowListener): Promise<MenuWindow> {
    const window = kept.pop() ?? (await MenuWindow.open());
    window.listener = listener;
    return window;
  }

  private static async open(): Promise<MenuWindow> {
    const window = new MenuWindow();
    const page = await ShellPage.open(menuPage, {
      pointer: (kind: 'move' | 'press' | 'release', x: number, y: number) =>
        window.listener?.onPointer(kind, window.bounds.x + x, window.bounds.y + y),
      key: (key: string) => window.listener?.onKey(key),
    });
    window.page = page;
    page.onClosed(() => kept.includes(window) && kept.splice(kept.indexOf(window), 1));
    const { native } = page;
    // Makes the window manager ignore the menu's window. Otherwise, the window manager would move it, add a frame or
    // give it the keyboard focus.
    x11Connection()?.tell((client) => client.ChangeWindowAttributes(native.id, { overrideRedirect: 1 }));
    native.setKind('popupMenu');
    native.setBounds(window.bounds);
    native.show(false);
    return window;
  }

  /** Draws the menu and shows it. `place` receives the menu's size and returns its position. */
  async show(lines: MenuLine[], place: (size: Size) => Rectangle): Promise<DrawnMenu['lines']> {
    const drawn = await this.page.call<DrawnMenu>('draw', lines);
    const bounds = place(drawn);
    const { native } = this.page;
    native.setBounds({ width: bounds.width, height: bounds.height });
    await this.page.call('shown', bounds.width);
    this.bounds = bounds;
    native.setBounds(bounds);
    native.moveTop();
    return drawn.lines;
  }

  /** Highlights the menu item with this index, or none for -1. Returns the new scroll position. */
  choose = (index: number): Promise<number> => this.page.call<number>('choose', index);
  scroll = (distance: number): Promise<number> => this.page.call<number>('scroll', distance);

  putAway(): void {
    this.listener = null;
    this.bounds = { ...this.bounds, x: ASIDE, y: ASIDE };
    this.page.native.setBounds(this.bounds);
    if (kept.length < KEPT && this.page.isOpen) kept.push(this);
    else this.page.close();
  }
}
