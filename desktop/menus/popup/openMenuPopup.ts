import type { BaseWindow, Point, PopupOptions } from 'electron';
import { BrowserWindow } from '../../windows/BrowserWindow';
import { screen } from '../../x11/screen';
import { chooseItem } from '../chooseItem';
import type { Menu } from '../Menu';
import { grabInput } from './grabInput';
import { MenuPopup } from './MenuPopup';
import { MenuWindow } from './MenuWindow';

interface Options extends PopupOptions {
  /**
   * Position on the screen. If missing, the menu opens at `x` and `y`, which are relative to the window. If these are
   * missing too, it opens at the pointer.
   */
  at?: Point;
}

let opened: { menu: Menu; popup: MenuPopup } | null = null;

function placeOf({ at, x, y }: Options, window: BaseWindow | null): Point {
  if (at) return at;
  if (x === undefined || y === undefined) return screen.getCursorScreenPoint();
  const origin = window?.getContentBounds() ?? { x: 0, y: 0 };
  return { x: Math.round(origin.x + x), y: Math.round(origin.y + y) };
}

const leavings = ['blur', 'hide', 'minimize', 'closed'] as const;

/** Opens a menu, and first closes any other open menu. */
export function openMenuPopup(menu: Menu, options: Options): void {
  opened?.popup.close();
  const window = (options.window ?? BrowserWindow.getFocusedWindow()) as BrowserWindow | null;
  const place = placeOf(options, window as BaseWindow | null);
  const close = () => popup.close();
  const popup = new MenuPopup({
    takeWindow: () => MenuWindow.take(popup),
    area: screen.getDisplayNearestPoint(place).workArea,
    onDone: (item) => {
      letGo();
      for (const event of leavings) window?.off(event, close);
      opened = null;
      options.callback?.();
      if (item) chooseItem(item, { window: window as BaseWindow | null });
    },
  });
  const letGo = grabInput(popup);
  for (const event of leavings) window?.on(event, close);
  opened = { menu, popup };
  void popup.open(menu, place);
}

export function closeMenuPopup(menu: Menu): void {
  if (opened?.menu === menu) opened.popup.close();
}
