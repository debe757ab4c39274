import type { BaseWindow, BrowserWindow, WebContents } from 'electron';
import { app } from '../app/app';

interface RoleTarget {
  window: BaseWindow | undefined;
  page: WebContents | undefined;
}

interface Role {
  label: string | (() => string);
  accelerator?: string;
  /**
   * True for keys, such as Ctrl+C, that the page itself handles. The menu only shows these keys. Listening for them
   * would delay the page's shortcuts.
   */
  isPageKey?: true;
  run?: (target: RoleTarget) => void;
}

const ZOOM_STEP = 0.5;

const edit = (label: string, run: (page: WebContents) => void, accelerator: string): Role => ({
  label,
  accelerator,
  isPageKey: true,
  run: ({ page }) => page && run(page),
});

const onPage = (label: string, accelerator: string, run: (page: WebContents) => void): Role => ({
  label,
  accelerator,
  run: ({ page }) => page && run(page),
});

const onWindow = (label: string, accelerator: string | undefined, run: (window: BrowserWindow) => void): Role => ({
  label,
  accelerator,
  run: ({ window }) => window && run(window as BrowserWindow),
});

/**
 * All known roles of menu items, such as "copy". Roles that have an action only on macOS have a label here, but do
 * nothing.
 */
const roles: Record<string, Role> = {
  cut: edit('Cut', (page) => page.cut(), 'CommandOrControl+X'),
  copy: edit('Copy', (page) => page.copy(), 'CommandOrControl+C'),
  paste: edit('Paste', (page) => page.paste(), 'CommandOrControl+V'),
  pasteandmatchstyle: edit('Paste and Match Style', (page) => page.pasteAndMatchStyle(), 'Shift+CommandOrControl+V'),
  selectall: edit('Select All', (page) => page.selectAll(), 'CommandOrControl+A'),
  resetzoom: onPage('Actual Size', 'CommandOrControl+0', (page) => page.setZoomLevel(0)),
  zoomin: onPage('Zoom In', 'CommandOrControl+Plus', (page) => page.setZoomLevel(page.getZoomLevel() + ZOOM_STEP)),
  zoomout: onPage('Zoom Out', 'CommandOrControl+-', (page) => page.setZoomLevel(page.getZoomLevel() - ZOOM_STEP)),
  togglefullscreen: onWindow('Toggle Full Screen', 'F11', (window) => window.setFullScreen(!window.isFullScreen())),
  minimize: onWindow('Minimize', 'CommandOrControl+M', (window) => window.minimize()),
  zoom: onWindow('Zoom', undefined, (window) => (window.isMaximized() ? window.unmaximize() : window.maximize())),
  close: onWindow('Close', 'CommandOrControl+W', (window) => window.close()),
  about: { label: () => `About ${app.getName()}` },
  quit: { label: 'Quit', accelerator: 'CommandOrControl+Q', run: () => app.quit() },
  hide: { label: () => `Hide ${app.getName()}`, accelerator: 'Command+H' },
  hideothers: { label: 'Hide Others', accelerator: 'Command+Alt+H' },
  unhide: { label: 'Show All' },
  front: { label: 'Bring All to Front' },
  togglespellchecker: { label: 'Check Spelling While Typing' },
  showsubstitutions: { label: 'Show Substitutions' },
  togglesmartquotes: { label: 'Smart Quotes' },
  togglesmartdashes: { label: 'Smart Dashes' },
  toggletextreplacement: { label: 'Text Replacement' },
  window: { label: 'Window' },
  help: { label: 'Help' },
};

/**
 * Returns the default label and action of a menu item's role. An unknown role gets its name as the label, and no
 * action.
 */
export function findRole(name: string | undefined): Role | undefined {
  return name ? (roles[name.toLowerCase()] ?? { label: name }) : undefined;
}

export const roleLabel = ({ label }: Role): string => (typeof label === 'function' ? label() : label);
