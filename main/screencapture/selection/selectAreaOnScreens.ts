/*
 * Covers the given displays, or the primary one if there are none, with overlay windows and waits
 * until the user has drawn a rectangle, cancels, or something fails. Listeners are registered
 * before the overlays open. Messages from the overlay pages, Escape, a sign-out, a timeout and
 * closed windows all lead to one settling step, which accepts only the first outcome, closes the
 * overlays and then resolves or rejects the promise. If the caller has supplied screenshots, the
 * selection may switch from them to the live screen on the way, and the result says so.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { BrowserWindow, type Display, type IpcMainEvent, ipcMain, type Point, type Size, screen } from 'electron';
import { areaOverlayChannels } from '../../../common/captureChannels';
import type { Area } from '../../../common/captureRecords';
import { AREA_CAPTURE_CANCELLED } from '../../../common/captureValues';
import { traceWindowRaise } from '../../diagnostics/windowRaiseTrace';
import { hostLog } from '../../hostLog';
import { repairDock } from '../../sideWindows/repairDock';
import { whenSignedOut } from '../../signedInUserKey';
import { frontmostApp } from '../focus/frontmostApp';
import { isRectangle } from '../payloadChecks';
import { captureBackdrops } from '../stills/captureBackdrops';
import type { FrameMap } from '../stills/displayFrames';
import { ensureAppVisibleForOverlay } from '../stills/ensureAppVisibleForOverlay';
import { engageFocusGuard } from '../stills/focusGuard';
import { registerGlobalEscape } from '../stills/registerGlobalEscape';
import { canUseTransparency } from '../windows/canUseTransparency';
import { AreaOverlay } from './AreaOverlay';
import { toScreenSelection } from './areaOverlayPages';
import { preloadDrawingWindows } from './drawingWindows';

/**
 * An unfinished selection is cancelled after this time, so that forgotten overlays don't keep
 * covering the screens.
 */
const LONGEST_SELECTION_MS = 120_000;
/**
 * Milliseconds to wait when an overlay has lost the keyboard focus, because the focus may only be moving to another
 * overlay.
 */
const FOCUS_SETTLES_MS = 250;
const COULD_NOT_OPEN = 'Could not open the region selector';

export interface AreaChoice {
  display: Display;
  /** In screen coordinates, which all displays share. */
  selection: Area;
  /**
   * True when the user has selected the area on the live screen, because the screenshots were removed or could not be
   * shown.
   */
  thawed: boolean;
}

/** Lets the user select a rectangle on any display. Rejects when they cancel. */
export async function selectAreaOnScreens(
  displays: readonly Display[],
  fixedSize?: Size,
  frames?: FrameMap,
  onShown: () => void = () => {},
): Promise<AreaChoice> {
  const stills = frames ?? (await captureBackdrops());
  const covered = displays.length > 0 ? displays : [screen.getPrimaryDisplay()];
  // `!!frames` is true only for screenshots from the caller. Those taken here are mere
  // backgrounds, so the selection doesn't count as frozen and never thaws.
  const selection = new AreaSelection(covered, stills, !!frames, onShown);
  return selection.run(fixedSize);
}

class AreaSelection {
  private readonly start = performance.now();
  /**
   * Keyed by the webContents ID of the overlay page, so that the sender of an IPC message leads to
   * its overlay.
   */
  private readonly overlays = new Map<number, AreaOverlay>();
  /**
   * Never reset. Code that continues after a wait checks it, because the selection may have ended
   * in the meantime.
   */
  private isSettled = false;
  private isThawed = false;
  /**
   * Stays null if Escape could not be registered. A lost keyboard focus then cancels the
   * selection, see onFocusLost.
   */
  private releaseEscape: (() => void) | null = null;
  private stopWatchingPerson = () => {};
  private lifetime: NodeJS.Timeout | undefined;
  private frontmostAtStart: ReturnType<typeof frontmostApp> | null = null;
  private pendingChoice: { resolve(choice: AreaChoice): void; reject(error: Error): void } | null = null;

  constructor(
    private readonly displays: readonly Display[],
    private readonly stills: FrameMap | undefined,
    private readonly isFrozen: boolean,
    private readonly onShown: () => void,
  ) {}

  run(fixedSize: Size | undefined): Promise<AreaChoice> {
    // Asked before the overlays open, because they may change which program is in front. The
    // promise is kept without waiting for it, so that opening isn't delayed.
    if (this.isFrozen) this.frontmostAtStart = frontmostApp();
    ipcMain.on(areaOverlayChannels.complete, this.onComplete);
    ipcMain.on(areaOverlayChannels.cancel, this.onCancel);
    this.releaseEscape = registerGlobalEscape(this.cancel);
    this.stopWatchingPerson = whenSignedOut(this.cancel);
    this.lifetime = setTimeout(() => {
      const ms = LONGEST_SELECTION_MS;
      hostLog.info('[screencapture] area selection exceeded its lifetime — cancelling', { ms });
      this.cancel();
    }, LONGEST_SELECTION_MS);
    return new Promise((resolve, reject) => {
      // Must be set before the overlays open, because a failure there is reported through it.
      this.pendingChoice = { resolve, reject };
      // An uncaught error would reject the promise too, but would leave the listeners and the
      // overlays opened so far in place. fail() removes them first.
      try {
        this.open(fixedSize);
      } catch (error) {
        hostLog.error('[screencapture] failed to build the selection overlays', error);
        this.fail((error instanceof Error && error.message) || COULD_NOT_OPEN);
      }
    });
  }

  private open(fixedSize: Size | undefined): void {
    const wasHidden = ensureAppVisibleForOverlay('area-selection-overlay');
    const pointer = screen.getCursorScreenPoint();
    for (const display of this.displays) this.cover(display, pointer, fixedSize);
    repairDock();
    hostLog.info('[screencapture] area selection overlays created', { displays: this.displays.length, wasHidden });
    this.focusAt(pointer);
  }

  private cover(display: Display, pointer: Point, fixedSize: Size | undefined): void {
    const overlay = new AreaOverlay(display, this.stills?.get(String(display.id)), pointer, fixedSize);
    const { window } = overlay;
    // Read now, because the webContents can't be used any more when the `closed` event arrives.
    const pageId = window.webContents.id;
    this.overlays.set(pageId, overlay);
    window.webContents.on('before-input-event', (_event, { type, key }) => {
      if (type === 'keyDown' && key === 'Escape') this.cancel();
    });
    window.on('blur', () => void this.onFocusLost());
    window.on('closed', () => {
      this.overlays.delete(pageId);
      // Also runs for overlays closed by tearDown. The map is empty by then, but cancelling has no
      // effect once the selection is settled.
      if (this.overlays.size === 0) this.cancel();
    });
    overlay.loaded.then(
      () => this.onLoaded(overlay, pointer),
      (error) => {
        if (this.isSettled) return;
        hostLog.error('[screencapture] failed to load the selection overlay', error);
        // One overlay that doesn't load ends the whole selection, even if the others work.
        this.fail(COULD_NOT_OPEN);
      },
    );
  }

  private async onLoaded(overlay: AreaOverlay, pointer: Point): Promise<void> {
    const { display } = overlay;
    const facts = () => ({ displayId: display.id, ms: Math.round(performance.now() - this.start) });
    hostLog.info('[screencapture:timing] selection overlay ready', facts());
    // The selection may have thawed while this page was loading. Showing the still now would put
    // the old screenshot back over the live screen.
    if (overlay.hasStill && !this.isSettled && !this.isThawed) {
      try {
        await overlay.showStill();
        hostLog.info('[screencapture:timing] frozen preview shown', facts());
      } catch (error) {
        if (this.isSettled) return;
        hostLog.warn('[screencapture] could not show the frozen frame', error);
        this.thaw();
      }
    }
    if (this.isSettled) return;
    // Without transparency, the overlay appears only after the attempt to show its still. It also
    // gets the focus only now, because focusAt skips windows that aren't visible.
    if (!canUseTransparency()) {
      overlay.appear();
      this.focusAt(pointer);
    }
    // Runs for each overlay that gets this far, so with two displays the caller may be notified
    // twice.
    this.onShown();
  }

  private focusAt(pointer: Point): void {
    const { id } = screen.getDisplayNearestPoint(pointer);
    const overlays = [...this.overlays.values()];
    // The pointer may be on a display that has no overlay, if the caller has passed only some of
    // the displays.
    const nearest = overlays.find(({ display }) => display.id === id) ?? overlays[0];
    if (!nearest?.window.isVisible()) return;
    traceWindowRaise('capture:area-overlay:focus', nearest.window);
    nearest.window.focus();
  }

  /**
   * An arrow function in a field keeps `this` and is the same object each time, which ipcMain.off
   * needs to find the listener again.
   */
  private onComplete = ({ sender }: IpcMainEvent, payload: unknown): void => {
    const overlay = this.overlays.get(sender.id);
    if (!overlay) return;
    if (!isRectangle(payload)) {
      this.fail('Invalid area selection payload');
      return;
    }
    const { display, origin } = overlay;
    // For a display at 1920, 0 and an overlay with its origin at 1920, 25, the offset is 0, 25.
    // The selection is converted with the overlay's origin, not with the corner of the display.
    const offset = { x: origin.x - display.bounds.x, y: origin.y - display.bounds.y };
    if (offset.x !== 0 || offset.y !== 0) {
      hostLog.info('[screencapture] area overlay is offset from its display', { displayId: display.id, ...offset });
    }
    const choice = { display, selection: toScreenSelection(payload, origin), thawed: this.isThawed };
    void this.settle(() => this.pendingChoice?.resolve(choice));
  };

  private onCancel = ({ sender }: IpcMainEvent): void => {
    if (this.overlays.has(sender.id)) this.cancel();
  };

  /**
   * Cancelling is a failure with a fixed message, so it takes the same path as an error.
   */
  private cancel = (): void => this.fail(AREA_CAPTURE_CANCELLED);

  private fail(message: string): void {
    void this.settle(() => this.pendingChoice?.reject(new Error(message)));
  }

  /** Ends the selection, and calls `tell` after all overlays have closed. Only the first call has an effect. */
  private async settle(tell: () => void): Promise<void> {
    if (this.isSettled) return;
    this.isSettled = true;
    // An error while tearing down is only logged, because the caller would otherwise wait forever
    // for an answer.
    try {
      await this.tearDown();
    } catch (error) {
      hostLog.error('[screencapture] ending the area selection failed', error);
    }
    tell();
  }

  private async tearDown(): Promise<void> {
    ipcMain.off(areaOverlayChannels.complete, this.onComplete);
    ipcMain.off(areaOverlayChannels.cancel, this.onCancel);
    this.releaseEscape?.();
    this.stopWatchingPerson();
    clearTimeout(this.lifetime);
    const overlays = [...this.overlays.values()];
    this.overlays.clear();
    // The overlays must close even if the guard fails, or they would stay on the screen.
    try {
      // Must come before the overlays close. Otherwise, macOS would move the keyboard focus to another window of this
      // app.
      await engageFocusGuard(new Set(overlays.map(({ window }) => window)));
    } finally {
      for (const overlay of overlays) overlay.close();
      repairDock();
      void preloadDrawingWindows();
    }
  }

  /**
   * Shows the live screen instead of the screenshots that were taken at the start. The capture then shows the live
   * screen too.
   */
  private thaw(): void {
    // On systems without transparent windows, the screenshots must stay, because the overlays would otherwise hide the
    // screen.
    if (this.isThawed || !this.isFrozen || !canUseTransparency()) return;
    // Set before the overlays change, so that a page that finishes loading from now on skips its
    // still.
    this.isThawed = true;
    hostLog.info('[screencapture] selection thawed — capturing the live screen on release');
    for (const overlay of this.overlays.values()) {
      overlay.thaw().catch((error) => hostLog.warn('[screencapture] could not thaw a selection overlay', error));
    }
  }

  private async onFocusLost(): Promise<void> {
    await wait(FOCUS_SETTLES_MS);
    const focused = BrowserWindow.getFocusedWindow();
    if (this.isSettled || [...this.overlays.values()].some(({ window }) => window === focused)) return;
    if (!this.releaseEscape) {
      // Without the keyboard focus or a global shortcut, the overlays don't receive Escape. The user could no longer
      // cancel the selection, so it is cancelled now.
      hostLog.info('[screencapture] overlay lost focus with no global Escape — cancelling');
      this.cancel();
    } else if (this.isFrozen && !this.isThawed) {
      // If no window of this app has the focus, the user has gone elsewhere. If another of its
      // windows has it, the selection thaws only when a different program is in front than at the
      // start.
      if (!focused || (await this.hasFrontmostChanged())) this.thaw();
    }
  }

  private async hasFrontmostChanged(): Promise<boolean> {
    const [before, now] = await Promise.all([this.frontmostAtStart, frontmostApp()]);
    // An unknown program on either side counts as a change. With process 400 before and 400 now
    // the result is false, with 400 and null it is true.
    return !this.isSettled && !(before && now && before.pid === now.pid);
  }
}
