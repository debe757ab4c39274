/*
 * Fills the shared menu state with the parts that belong to the current main window, draws the
 * menus once and then follows the update state.
 */
import type { BrowserWindow, Tray } from 'electron';
import type { Edition } from '../../common/editions';
import type { UpdateState } from '../../common/updateState';
import type { UpdateControls } from '../updates/updateControls';
import { startApplicationMenu } from './applicationMenu';
import { makeTrayActions } from './trayActions';
import { refreshTrayMenu } from './trayMenu';
import { changeMenuState, trayMenuState } from './trayMenuState';

interface MenuParts {
  mainWindow: BrowserWindow;
  tray: Tray | null;
  updateControls: UpdateControls;
  autoUpdateEnabled: boolean;
  brand: Edition | null;
  relaunchApp: () => void;
  showMainWindow: (source?: string) => void;
}

/**
 * Other changes of the update state leave both flags equal, so `changeMenuState` ignores them.
 */
const updateOf = ({ phase, held }: UpdateState) => ({ ready: phase === 'ready', held: held === true });

/**
 * Kept between calls, so that a new registration ends the subscription of the previous one.
 */
let stopFollowing: () => void = () => {};

/** Connects the tray, dock and menu bar to the main window. Must be called again for each new main window. */
export function registerMenuItems(parts: MenuParts): void {
  const { mainWindow, tray, updateControls, autoUpdateEnabled, brand, showMainWindow } = parts;
  stopFollowing();
  // Assigned directly, because `changeMenuState` compares values as JSON. Functions vanish there,
  // so the new actions would look the same as the old ones. No listener runs, hence the explicit
  // refresh below.
  Object.assign(trayMenuState, {
    tray,
    actions: makeTrayActions(parts),
    offersUpdates: autoUpdateEnabled,
    brandName: brand?.name ?? '',
    update: updateOf(updateControls.getState()),
  });
  startApplicationMenu(showMainWindow);
  refreshTrayMenu();
  stopFollowing = updateControls.subscribe((state) => changeMenuState({ update: updateOf(state) }));
  if (process.platform !== 'darwin') mainWindow.removeMenu();
}
