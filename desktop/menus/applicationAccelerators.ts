/*
 * Chooses a menu item when its accelerator is pressed in a browser window. Key events from each
 * listening window reach `onInput`, which searches `current`, the one menu shared by all windows,
 * and passes a match to `chooseItem`. A window gets its listener when it is created or when a menu
 * is set, provided that `current` isn't null then.
 */
import type { Input } from 'electron';
import { app } from '../app/app';
import { BrowserWindow } from '../windows/BrowserWindow';
import type { CancelableEvent } from '../windows/createEvent';
import { isPressed, parseAccelerator } from './accelerator';
import { chooseItem } from './chooseItem';
import type { Menu, MenuItem } from './Menu';

let current: Menu | null = null;

function isTriggeredBy(item: MenuItem, input: Input): boolean {
  if (!item.accelerator || !item.registerAccelerator || !item.enabled || item.submenu) return false;
  const accelerator = parseAccelerator(item.accelerator);
  return accelerator !== null && isPressed(accelerator, input);
}

function onInput(window: BrowserWindow, event: CancelableEvent, input: Input): void {
  if (input.type !== 'keyDown' || input.isComposing) return;
  const item = current?.findItem((each) => isTriggeredBy(each, input));
  if (!item) return;
  event.preventDefault();
  chooseItem(item, { window: window as never, triggeredByAccelerator: true });
}

/**
 * Holds the windows that already have a listener, because a second one would choose the item twice
 * per key press. Listeners stay when the menu changes, as they read `current` anew for each key.
 */
const listening = new WeakSet<BrowserWindow>();

function listenTo(window: BrowserWindow): void {
  if (!current || listening.has(window)) return;
  listening.add(window);
  window.webContents.on('before-input-event', (event: CancelableEvent, input: Input) => onInput(window, event, input));
}

app.on('browser-window-created', (_event, window: BrowserWindow) => listenTo(window));

/**
 * Makes the menu's accelerators work in every window. Windows listen for keys only if the menu has accelerators,
 * because listening delays the shortcuts of their pages.
 */
export function setApplicationAccelerators(menu: Menu | null): void {
  current = menu?.findItem((item) => Boolean(item.accelerator && item.registerAccelerator)) ? menu : null;
  for (const window of BrowserWindow.getAllWindows()) listenTo(window);
}
