/*
 * Shows at most one toast at a time, in a small window that loads the host's page or the default
 * one. `open` closes the previous toast, creates a hidden window, stores it in `state.window` and
 * starts loading; the window becomes visible on `ready-to-show`. Handlers compare their own window
 * with `state.window`, because events of a replaced window can still arrive. No countdown is
 * started here: `state` is returned so that a caller can keep its timer in `autoCloseTimer`, and
 * closing the toast cancels it.
 */
import { existsSync } from 'node:fs';
import { BrowserWindow, screen } from 'electron';
import { cutText } from '../../../../common/cutText';
import { messageOf } from '../../../../common/messageOf';
import type { ManagerContext, MeetingToast } from '../agent/managerContext';
import { buildToastHTML } from './buildToastHTML';
import { resolveEffectiveToastCorner, resolveToastPosition } from './toastPosition';

type Showing = Parameters<MeetingToast['open']>[0];

const MOST_TITLE_CHARS = 120;
const MOST_TIME_CHARS = 40;

/**
 * Zero, negative, infinite and missing sizes give the fallback. Others are rounded, so 419.6
 * becomes 420.
 */
const sizeOr = (value: number | undefined, otherwise: number): number =>
  typeof value === 'number' && value > 0 && Number.isFinite(value) ? Math.round(value) : otherwise;

/**
 * Trims before cutting, so that spaces at the start don't use up the permitted length.
 */
const shortText = (value: unknown, most: number): string =>
  typeof value === 'string' ? cutText(value.trim(), most) : '';

/**
 * A notification above all windows that asks whether to take notes, or announces that this starts automatically. It
 * never takes the keyboard focus.
 */
export function createMeetingToast(
  context: Pick<ManagerContext, 'options' | 'log' | 'current' | 'gate'>,
): MeetingToast {
  const { options } = context;
  const state: { window: BrowserWindow | null; autoCloseTimer: NodeJS.Timeout | null } = {
    window: null,
    autoCloseTimer: null,
  };
  const log = (...parts: unknown[]) => context.log('log', ...parts);
  const repairDock = () => options.repairDock?.();

  // Describes the toast to the host's page. Query values have to be strings, hence '0' and '1' for
  // `persistent`. If no app is matched at the moment, the last matched one is named.
  function pageQuery({ mode, autoCloseMs }: Showing): Record<string, string> {
    const { current, gate } = context;
    const names = current.diagnostics.otherRecorderNames;
    const meeting = options.getMeetingContext?.();
    return {
      mode,
      autoCloseMs: String(autoCloseMs),
      persistent: mode === 'auto' ? '0' : '1',
      otherRecorder: Array.isArray(names) ? names.join(', ') : '',
      meetingTitle: shortText(meeting?.title, MOST_TITLE_CHARS),
      meetingStartsAt: shortText(meeting?.startsAt, MOST_TIME_CHARS),
      app: (current.matchedApp || gate.state.lastMatchedApp).toLowerCase(),
    };
  }

  function makeWindow(): BrowserWindow {
    const width = sizeOr(options.toastWidth, 320);
    const height = sizeOr(options.toastHeight, 80);
    // The corner is resolved again for each toast, so a changed setting applies from the next one
    // on.
    const corner = resolveEffectiveToastCorner(options.getToastCorner, options.toastCorner);
    const { workArea } = screen.getPrimaryDisplay();
    const win = new BrowserWindow({
      ...resolveToastPosition({ corner, workArea, toastW: width, toastH: height }),
      width,
      height,
      frame: false,
      transparent: true,
      alwaysOnTop: true,
      skipTaskbar: true,
      resizable: false,
      focusable: false,
      hasShadow: false,
      show: false,
      ...(process.platform === 'darwin' && { type: 'panel' }),
      webPreferences: {
        preload: options.toastBridgePath,
        contextIsolation: true,
        nodeIntegration: false,
        sandbox: true,
        // Otherwise, Chromium would slow down the countdown while the toast is in the background.
        backgroundThrottling: false,
      },
    });
    // The host gets the window while it is still hidden. The calls below come later, so they
    // override a window level that the host sets here.
    options.onToastPlaced?.(win);
    // Raising the toast above full-screen apps is optional. If it fails, the window is still used
    // with `alwaysOnTop` from its options.
    try {
      win.setVisibleOnAllWorkspaces(true, { visibleOnFullScreen: true, skipTransformProcessType: true });
      win.setAlwaysOnTop(true, 'screen-saver');
    } catch (error) {
      context.log('warn', `[zozuri] could not raise toast above full-screen: ${messageOf(error)}`);
    }
    return win;
  }

  async function loadOwnPage(win: BrowserWindow, { autoCloseMs }: Showing): Promise<void> {
    const page = buildToastHTML({ branding: options.branding, autoCloseMs });
    // The page contains `#` in its colours and selectors. Unencoded, the first one would end the
    // data URL's content and start a fragment.
    await win.loadURL(`data:text/html;charset=utf-8,${encodeURIComponent(page)}`);
  }

  async function loadPage(win: BrowserWindow, showing: Showing): Promise<void> {
    const path = options.toastHtmlPath;
    if (!path || !existsSync(path)) return loadOwnPage(win, showing);
    log(`[zozuri] loading host toast path: ${path}`);
    // `pageQuery` runs inside this block too, so an error thrown by the host's `getMeetingContext`
    // also leads to the default page.
    try {
      await win.loadFile(path, { query: pageQuery(showing) });
    } catch (error) {
      // Closing a window while it loads makes `loadFile` fail as well. That isn't worth reporting,
      // and a destroyed window can't load another page.
      if (win.isDestroyed()) return;
      context.log('error', `[zozuri] toast loadFile failed: ${messageOf(error)}`);
      // The host's page could not be loaded, so the default page is shown. Without any page, the toast would be
      // invisible, but could still start a recording when its countdown ends.
      await loadOwnPage(win, showing);
    }
  }

  // Can be called at any time. Without a window or timer it returns before logging, which lets
  // `open` call it every time.
  function closeZozuriNotification(): void {
    if (!state.window && !state.autoCloseTimer) return;
    log('[zozuri] closeZozuriNotification called');
    if (state.autoCloseTimer) clearTimeout(state.autoCloseTimer);
    state.autoCloseTimer = null;
    const win = state.window;
    // Cleared before `close()`, so that `isOpen` is false at once, even while the window is still
    // closing.
    state.window = null;
    try {
      if (win && !win.isDestroyed()) win.close();
    } catch {
      // The window has already closed, so there is nothing to do.
    }
  }

  function open(showing: Showing): void {
    closeZozuriNotification();
    try {
      const win = makeWindow();
      state.window = win;
      win.once('ready-to-show', () => {
        // The toast may have been closed or replaced while its page was loading, and must not
        // appear after that.
        if (state.window !== win) return;
        log('[window-raise] zozuri-toast:showInactive');
        // Unlike `show()`, this doesn't activate the window, so the user can go on typing
        // elsewhere.
        win.showInactive();
        log('[zozuri] toast window displayed on screen');
        repairDock();
      });
      win.once('closed', () => {
        log('[zozuri] toast window closed');
        // If a newer toast has already taken this place, its reference must stay. Otherwise it
        // could no longer be closed from here.
        if (state.window === win) state.window = null;
        repairDock();
      });
      // Not awaited, so `open` returns before the page has loaded. The handler is needed because a
      // failure of the default page would otherwise be an unhandled rejection.
      loadPage(win, showing).catch((error) => {
        if (!win.isDestroyed()) context.log('error', `[zozuri] toast page failed: ${messageOf(error)}`);
      });
    } catch (error) {
      // A failure to create the window isn't thrown to the caller. `state.window` stays null then,
      // so `isOpen` returns false.
      context.log('error', `[zozuri] error creating toast window: ${messageOf(error)}`);
    }
  }

  return {
    open,
    closeZozuriNotification,
    isOpen: (): boolean => state.window !== null && !state.window.isDestroyed(),
    state,
  };
}
