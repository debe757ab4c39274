import { EventEmitter } from 'node:events';
import { type MessageBus, sessionBus } from 'dbus-next';
import type { NativeImage as ElectronImage, Point, Rectangle } from 'electron';
import { app } from '../app/app';
import { dbusInterface, getSessionBus } from '../app/dbus';
import { type NativeImage, nativeImage } from '../app/nativeImage';
import { screen } from '../x11/screen';
import type { Menu } from './Menu';
import { onServiceChange } from './onServiceChange';
import { openMenuPopup } from './popup/openMenuPopup';
import { MenuService } from './tray/MenuService';
import { TrayService } from './tray/TrayService';
import { trayPixmaps } from './tray/trayPixmaps';

const WATCHER = 'org.kde.StatusNotifierWatcher';
const DOUBLE_CLICK_MS = 400;

const ICON_PATH = '/StatusNotifierItem';
const MENU_PATH = '/StatusNotifierItem/Menu';

const live = new Set<Tray>();
let following: Promise<void> | undefined;

/**
 * Opens a separate connection for each icon, because the desktop's panel removes an icon only when its connection
 * closes.
 */
function openConnection(): MessageBus | null {
  if (!getSessionBus()) return null;
  const bus = sessionBus();
  bus.on('error', () => {});
  return bus;
}

/** An icon in the desktop's panel. If no panel shows tray icons yet, the icon appears as soon as one does. */
export class Tray extends EventEmitter {
  private readonly menuService = new MenuService();
  private readonly service: TrayService;
  private readonly bus = openConnection();
  private menu: Menu | null = null;
  private openedMenu: Menu | null = null;
  private lastClickAt = Number.NEGATIVE_INFINITY;
  private isGone = false;
  private place: Point | null = null;

  constructor(image: ElectronImage | string) {
    super();
    this.service = new TrayService(app.getName(), app.getName(), MENU_PATH, {
      onActivate: (x, y) => this.onClick({ x, y }),
      onSecondaryActivate: (x, y) => this.tell('middle-click', { x, y }),
      onContextMenu: (x, y) => {
        this.tell('right-click', { x, y });
        if (this.menu) this.popUpContextMenu(this.menu, { x, y });
      },
    });
    this.setImage(image);
    this.bus?.export(ICON_PATH, this.service);
    this.bus?.export(MENU_PATH, this.menuService);
    live.add(this);
    following ??= onServiceChange(WATCHER, (isThere) => {
      if (isThere) for (const tray of live) void tray.register();
    });
    void following.then(() => this.register());
  }

  async register(): Promise<void> {
    const watcher = await dbusInterface(this.bus, WATCHER, '/StatusNotifierWatcher', WATCHER);
    if (this.isGone || !watcher) return;
    const { name } = this.bus as MessageBus & { name: string };
    await watcher.RegisterStatusNotifierItem?.(name).catch(() => {});
  }

  private tell(event: string, position: Point): void {
    this.place = position;
    const keys = { altKey: false, shiftKey: false, ctrlKey: false, metaKey: false };
    this.emit(event, keys, this.getBounds(), position);
  }

  /**
   * The desktop's panel doesn't report double clicks. If two clicks quickly follow each other, the second one also
   * emits `double-click`.
   */
  private onClick(position: Point): void {
    const isSecond = performance.now() - this.lastClickAt < DOUBLE_CLICK_MS;
    this.lastClickAt = isSecond ? Number.NEGATIVE_INFINITY : performance.now();
    this.tell('click', position);
    if (isSecond) this.tell('double-click', position);
  }

  destroy(): void {
    if (this.isGone) return;
    this.isGone = true;
    live.delete(this);
    this.closeContextMenu();
    this.bus?.disconnect();
  }
  isDestroyed = (): boolean => this.isGone;

  setImage(image: ElectronImage | string): void {
    const icon = typeof image === 'string' ? nativeImage.createFromPath(image) : (image as unknown as NativeImage);
    this.service.IconPixmap = trayPixmaps(icon);
    this.service.NewIcon();
  }

  setToolTip(text: string): void {
    this.service.ToolTip = ['', [], text, ''];
    this.service.NewToolTip();
  }

  /**
   * The desktop's panel doesn't show this title next to the icon. It uses the title in lists and for screen readers.
   */
  setTitle(title: string): void {
    this.service.Title = title;
    this.service.NewTitle();
  }

  setContextMenu(menu: Menu | null): void {
    this.menu = menu;
    this.menuService.setMenu(menu);
  }

  popUpContextMenu(menu: Menu | null = this.menu, position: Point | null = this.place): void {
    if (this.isGone || !menu) return;
    this.closeContextMenu();
    this.openedMenu = menu;
    openMenuPopup(menu, position ? { at: position } : {});
  }
  closeContextMenu(): void {
    this.openedMenu?.closePopup();
    this.openedMenu = null;
  }

  /**
   * Returns the position of the icon. The desktop's panel reports the position only with a click. Before the first
   * click, this is the corner of the primary display.
   */
  getBounds(): Rectangle {
    const { x, y } = this.place ?? screen.getPrimaryDisplay().bounds;
    return { x, y, width: 0, height: 0 };
  }
}
