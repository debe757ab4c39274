import type { BrowserWindow, Tray } from 'electron';
import type { Edition } from '../../common/editions';
import type { HostLog } from '../hostLog';
import type { WindowPlaceKeeper } from '../startup/hostState';
import type { UpdateControls } from '../updates/updateControls';

export interface MenuParts {
  log: HostLog;
  mainWindow: BrowserWindow;
  windowState: WindowPlaceKeeper | null;
  tray: Tray | null;
  updateControls: UpdateControls;
  autoUpdateEnabled: boolean;
  brand: Edition | null;
  relaunchApp: () => void;
  showMainWindow: (source?: string) => void;
}

export function registerMenuItems(_parts: MenuParts): void {}
