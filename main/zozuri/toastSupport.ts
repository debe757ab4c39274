/*
 * Serves the toast that announces a meeting: it supplies texts and colours and enlarges the window
 * on request. A theme from the main page is reduced to its valid colours, stored, and then passed
 * to the listeners and the current toast. A toast becomes the current one when it asks for its
 * context, and that answer already contains the stored theme. The handlers exist only after
 * `installToastHandlers` has run.
 */
import { BrowserWindow, ipcMain, nativeTheme, type Rectangle, screen, type WebContents } from 'electron';
import { z } from 'zod';
import { isRecord } from '../../common/isRecord';
import { meetingAppDisplayName } from '../../common/zozuri/meetingAppDisplayName';
import { isToastCorner } from '../../common/zozuri/toastCorners';
import { type ToastTexts, toastTextKeys } from '../../common/zozuri/toastTextKeys';
import { zozuriChannels as channels } from '../../common/zozuri/zozuriChannels';
import type { ToastContext, ToastTheme } from '../../common/zozuri/zozuriRecords';
import { hostLog } from '../hostLog';
import { hostTranslator } from '../hostTranslator';
import { canUseChannel, fromMainPage, fromOwnPage, onPageMessage, type PageEvent } from '../ipc/pageMessages';
import { getPopupCorner, setPopupCorner } from '../screencapture/uploads/popupCorner';
import { moveToastsAside } from '../screencapture/windows/cornerWindows';
import { roundWindowCorners } from '../sideWindows/cutToShape';

/**
 * URLs have forward slashes on Windows too, so this text can be compared on each platform.
 */
const TOAST_PAGE = '/_zozuriPanel/zozuriToast.html';
const TALLEST_TOAST = 260;
/** In pixels. Must match the styles of the toast's page. */
const CARD = { radius: 12, margin: 8 };

/**
 * Fields that aren't listed here are dropped from a theme.
 */
const colourFields = ['accent', 'accentTint', 'surface', 'text', 'muted', 'border'] as const;
/**
 * Must match the whole text. Brackets may hold digits and separators but no letters, so `rgb(1, 2,
 * 3)` passes and `url(evil)` doesn't. A plain word isn't compared with the colour names of CSS.
 */
const COLOUR = /^(?:#[\da-f]{3,8}|(?:rgb|hsl)a?\([\d\-.%\s,/]+\)|[a-z]{3,20})$/i;
const MOST_COLOUR_CHARS = 64;

let popupTheme: ToastTheme | null = null;
const themeListeners = new Set<(theme: ToastTheme) => void>();
/** The page of the last toast that has announced a meeting. It receives each change of the theme. */
let toastPage: WebContents | null = null;

export function isZozuriToastWindow(win: BrowserWindow | null | undefined): boolean {
  try {
    return !!win && !win.isDestroyed() && win.webContents.getURL().includes(TOAST_PAGE);
  } catch {
    return false;
  }
}

function zozuriToastStrings(): ToastTexts {
  const words = Object.entries(toastTextKeys).map(([word, key]) => [word, hostTranslator.__(key)]);
  return Object.fromEntries(words) as ToastTexts;
}

/**
 * The main page's theme replaces the system's dark setting completely, even if it contains no
 * colours.
 */
const toastContext = (app: unknown, theme: ToastTheme | null, dark: boolean): ToastContext => ({
  appName: meetingAppDisplayName(app),
  theme: theme ?? { dark },
});

/**
 * Keeps only the valid colours of a theme, because other text could add CSS rules to the toast's page. Null when the
 * value isn't an object.
 */
export function sanitizeToastTheme(value: unknown): ToastTheme | null {
  if (!isRecord(value)) return null;
  const theme: ToastTheme = { dark: value.dark === true };
  for (const field of colourFields) {
    const given = value[field];
    // The empty text doesn't match the pattern, so a value of another type is left out.
    const colour = typeof given === 'string' ? given.trim() : '';
    if (colour.length <= MOST_COLOUR_CHARS && COLOUR.test(colour)) theme[field] = colour;
  }
  return theme;
}

/** Returns the new bounds of a toast that needs more height. Null when the toast is already tall enough. */
export function grownToastBounds(bounds: Rectangle, height: unknown, workArea: Rectangle): Rectangle | null {
  if (typeof height !== 'number' || !Number.isFinite(height)) return null;
  const grown = Math.min(Math.ceil(height), TALLEST_TOAST);
  const extra = grown - bounds.height;
  if (extra <= 0) return null;
  // The start of the work area counts, because a screen can lie below another one. If the area
  // begins at 1080 and is 1000 high, its middle is at 1580, and a toast at 1096 still grows
  // downwards.
  const isLow = bounds.y + bounds.height / 2 > workArea.y + workArea.height / 2;
  return { ...bounds, y: isLow ? bounds.y - extra : bounds.y, height: grown };
}

/** Returns the colours of the toasts. Null until the main page has sent its theme. */
export const getPopupTheme = (): ToastTheme | null => popupTheme;

/**
 * The listener isn't called with the present theme, which `getPopupTheme` returns. Call the
 * returned function to unsubscribe.
 */
export function onPopupThemeChange(listener: (theme: ToastTheme) => void): () => void {
  themeListeners.add(listener);
  return () => void themeListeners.delete(listener);
}

function setPopupTheme(value: unknown): void {
  const theme = sanitizeToastTheme(value);
  // An invalid value leaves the previous theme in place.
  if (!theme) return;
  popupTheme = theme;
  for (const listener of themeListeners) {
    try {
      listener(theme);
    } catch (error) {
      hostLog.error('[zozuri] theme listener threw', error);
    }
  }
  try {
    if (toastPage && !toastPage.isDestroyed()) toastPage.send(channels.toastTheme, theme);
  } catch (error) {
    hostLog.warn('[zozuri] toast theme push failed: ', error);
  }
}

function setToastCorner(corner: unknown): void {
  if (!isToastCorner(corner) || corner === getPopupCorner()) return;
  setPopupCorner(corner);
  hostLog.info(`[zozuri] toast corner → ${corner}`);
}

function fitToast(page: WebContents, height: unknown): void {
  const win = BrowserWindow.fromWebContents(page);
  // Other pages of the host may pass the channel's check too, so the window itself is checked
  // here.
  if (!win || !isZozuriToastWindow(win)) return;
  const bounds = win.getBounds();
  const grown = grownToastBounds(bounds, height, screen.getDisplayMatching(bounds).workArea);
  if (grown) win.setBounds(grown);
  // These steps need the final size, so they follow `setBounds`. They also run when the toast
  // keeps its height.
  moveToastsAside();
  roundWindowCorners(win, CARD.radius, CARD.margin);
}

/** Handles a synchronous message from the toast's page, which can't draw anything before the response. */
function onSyncMessage(channel: string, respond: (event: PageEvent, value: unknown) => unknown): void {
  ipcMain.on(channel, (event, value) => {
    // The page is blocked until this value is set, so a refused sender gets null instead of no
    // response.
    event.returnValue = canUseChannel(channel, fromOwnPage, event) ? respond(event, value) : null;
  });
}

/**
 * Call it once, because each call adds further synchronous listeners.
 */
export function installToastHandlers(): void {
  const anything = z.tuple([z.unknown()]);
  onSyncMessage(channels.toastStrings, zozuriToastStrings);
  onSyncMessage(channels.toastContext, ({ sender }, value) => {
    // A newer toast replaces the earlier one, which then gets no more changes of the theme.
    toastPage = sender;
    return toastContext(isRecord(value) ? value.app : null, popupTheme, nativeTheme.shouldUseDarkColors);
  });
  // The schema only demands a single argument, so each handler checks the value itself.
  onPageMessage(channels.setToastTheme, anything, (_event, theme) => setPopupTheme(theme), { from: fromMainPage });
  onPageMessage(channels.setToastCorner, anything, (_event, corner) => setToastCorner(corner));
  onPageMessage(channels.toastHeight, anything, ({ sender }, height) => fitToast(sender, height), {
    from: fromOwnPage,
  });
}
