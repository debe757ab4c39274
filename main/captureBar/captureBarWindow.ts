/*
 * Runs the capture bar's window: decides when it is visible, feeds its page and carries out what
 * the user does there. Changes of the capture or the main window lead to sync(), which calls
 * show() or hide(). The window appears once it is wanted and its page has loaded, whichever
 * happens last, and present() then places it, sends the look and the view, and starts a ticker
 * that renews the view. Messages from the page go the other way, through listen() to the handlers
 * and on to the hooks. Hiding keeps the window and its page.
 */
import { app, type BrowserWindow, Menu, nativeTheme, type Rectangle } from 'electron';
import { z } from 'zod';
import { captureBarChannels as channels } from '../../common/captureBarChannels';
import { clamp } from '../../common/clamp';
import { isRecord } from '../../common/isRecord';
import { zozuriChannels } from '../../common/zozuri/zozuriChannels';
import type { CaptureLevels, CaptureState, CaptureSurface, ToastTheme } from '../../common/zozuri/zozuriRecords';
import { traceWindowRaise } from '../diagnostics/windowRaiseTrace';
import { hostLog } from '../hostLog';
import { fromMainWindow, fromOwnPage, onPageMessage, type SenderRule } from '../ipc/pageMessages';
import { moveToastsAside, registerCornerWindow } from '../screencapture/windows/cornerWindows';
import { createInputWindow, unhideOtherWindows } from '../sideWindows/createInputWindow';
import { roundWindowCorners } from '../sideWindows/cutToShape';
import { loadSidePage } from '../sideWindows/loadSidePage';
import { repairDock } from '../sideWindows/repairDock';
import { onSignedInUserChange } from '../signedInUserKey';
import { hostState } from '../startup/hostState';
import { transcriptionProblems } from '../zozuri/captureRules';
import { fitCaptureBar, placeCaptureBar, saveCaptureBarPosition, savedPosition } from './captureBarPlacement';
import { captureBarView, cleanCaptureBarLine, type Translate } from './captureBarView';
import { createLineDelivery } from './createLineDelivery';

type Unsubscribe = () => void;

interface CaptureBarHooks {
  getMainWindow: () => BrowserWindow | null;
  showMainWindow: (source?: string) => void;
  translate: Translate;
  language: () => string;
  /** The file in which the bar's position is saved. */
  stateFile: string;
  getSurface: () => CaptureSurface | null;
  onSurfaceChange: (listener: () => void) => Unsubscribe;
  getState: () => CaptureState | null;
  observeCapture: (listener: (channel: string, payload: unknown) => void) => Unsubscribe;
  control: (command: 'pause' | 'resume' | 'finish' | 'keep-recording') => void;
  focusNote: () => void;
  retryTranscription: () => Promise<{ ok: boolean }>;
  openFix: (source: 'mic' | 'system') => unknown;
  /** Null until the main page has sent its theme. */
  getTheme: () => ToastTheme | null;
  onThemeChange: (listener: () => void) => Unsubscribe;
  copyText: (text: string) => void;
}

const TICK_MS = 1000;
const NOTICE_MS = 3000;
const RESHOW_MS = 50;
/** In pixels. Must match the rounded corners that the page draws. */
const RADIUS = 12;

const commands = ['pause-toggle', 'stop', 'keep-recording', 'open-note', 'more'] as const;
const fixes = ['transcription', 'engine', 'mic', 'system'] as const;
/**
 * Unusable numbers become 0 instead of failing the whole message, so an 'end' with a bad distance
 * still finishes the drag. 12.6 becomes 13, and 1,000,000 becomes 20,000.
 */
const distance = z.unknown().transform((value) => {
  const points = typeof value === 'number' && Number.isFinite(value) ? value : 0;
  return Math.round(clamp(points, -20_000, 20_000));
});
const dragSchema = z.object({ phase: z.enum(['start', 'move', 'end']), dx: distance, dy: distance });
/**
 * Anything but a literal `true` counts as a failure, so that the text goes back to the user in
 * doubtful cases.
 */
const lineAddedSchema = z.object({ id: z.string().min(1), ok: z.unknown().transform((value) => value === true) });

/**
 * The small window that shows a running meeting capture while the user isn't in the main window. The user can type
 * lines for the note in it. It also appears over the main window to ask whether the meeting is over, unless the note is
 * visible there. It opens without the keyboard focus, because the user may be typing in another window.
 */
export class CaptureBarManager {
  /**
   * Can still point to a destroyed window, so methods that use the window get it from
   * liveWindow().
   */
  private win: BrowserWindow | null = null;
  /**
   * True once the page of the current window has loaded. Until then, no view or look is sent.
   */
  private pageReady = false;
  /**
   * Whether the bar should be on screen. It can be true while the window is still loading and
   * invisible.
   */
  private isWanted = false;
  private levels: CaptureLevels | null = null;
  private notice: string | null = null;
  private noticeTimer: NodeJS.Timeout | undefined;
  private ticker: NodeJS.Timeout | undefined;
  /**
   * True during a retry that the user has started, which blocks a second one. It also ends when a
   * new capture state has no transcription problem left, or when there is no recording.
   */
  private isModelBusy = false;
  /**
   * True after the user has closed the bar. The bar appears again when they next leave the main window, or when the app
   * has a new question about the meeting.
   */
  private isDismissed = false;
  /**
   * Deadline for the answer to the last question. A different deadline means that there is a new question, so the bar
   * appears even if the user has closed it.
   */
  private deadline: number | undefined;
  /**
   * Bounds of the bar when it was last placed or dragged. At the bottom of the screen, the bar moves up while it is
   * taller, and then returns to this position.
   */
  private place: Rectangle | null = null;
  /**
   * Bounds at the start of the current drag. Null when no drag is in progress.
   */
  private dragOrigin: Rectangle | null = null;
  private isInstalled = false;
  private subscriptions: Unsubscribe[] = [];
  /** The user for whom the window was created. Other users must not see the text that this user has typed. */
  private person: string | null = null;
  /**
   * The callbacks read `this.hooks` only when they run, because a field initializer can run before
   * the constructor has stored the hooks.
   */
  private readonly lines = createLineDelivery({
    getMainWindow: () => this.hooks.getMainWindow(),
    onResult: (isAdded, text) => this.tellLineResult(isAdded, text),
  });

  constructor(private readonly hooks: CaptureBarHooks) {}

  /**
   * Does its work once, however often it is called. The sync() at the end covers a capture that is
   * already running.
   */
  install(): void {
    if (this.isInstalled) return;
    this.isInstalled = true;
    this.listen();
    this.subscriptions = [
      this.hooks.onSurfaceChange(() => this.sync()),
      this.hooks.observeCapture((channel, payload) => this.onCapturePush(channel, payload)),
      this.hooks.onThemeChange(() => this.sendLook()),
      registerCornerWindow({
        // The `||` turns both `false` and `undefined` into null, so a bar that isn't wanted
        // reports no bounds.
        bounds: () => (this.isWanted && this.liveWindow()?.getBounds()) || null,
        makeRoom: () => this.putInPlace(),
      }),
    ];
    nativeTheme.on('updated', () => this.sendLook());
    onSignedInUserChange((person) => this.onPerson(person));
    if (process.platform === 'darwin') app.on('did-resign-active', () => this.onAppResignedActive());
    this.sync();
  }

  owns(win: BrowserWindow): boolean {
    return win === this.win;
  }

  isShowing(): boolean {
    return this.isWanted && this.liveWindow()?.isVisible() === true;
  }

  dispose(): void {
    for (const unsubscribe of this.subscriptions) unsubscribe();
    this.subscriptions = [];
    this.stopTicker();
    clearTimeout(this.noticeTimer);
    this.lines.dispose();
  }

  private listen(): void {
    // The window is looked up for each message, so the same handlers keep working after the window
    // has been replaced.
    const fromBar: SenderRule = (event) => event.sender === this.win?.webContents && fromOwnPage(event);
    const options = { from: fromBar };
    onPageMessage(
      channels.addLine,
      z.tuple([z.unknown().transform(cleanCaptureBarLine)]),
      (_event, text) => text && this.lines.add(text),
      options,
    );
    onPageMessage(channels.command, z.tuple([z.enum(commands)]), (_event, name) => this.onCommand(name), options);
    onPageMessage(channels.fix, z.tuple([z.enum(fixes)]), (_event, kind) => this.onFix(kind), options);
    onPageMessage(channels.drag, z.tuple([dragSchema]), (_event, drag) => this.onDrag(drag), options);
    onPageMessage(channels.height, z.tuple([z.number()]), (_event, height) => this.onHeight(height), options);
    // The main window's page sends this answer, not the bar, so it needs a different sender rule.
    onPageMessage(
      zozuriChannels.captureLineAdded,
      z.tuple([lineAddedSchema]),
      (_event, { id, ok }) => this.lines.onLineAdded(id, ok),
      { from: fromMainWindow },
    );
  }

  private onCapturePush(channel: string, payload: unknown): void {
    if (channel === zozuriChannels.captureLevels) {
      // Stored even while the bar is hidden, so that its first view after showing has recent
      // levels.
      if (isRecord(payload)) this.levels = payload as unknown as CaptureLevels;
      if (this.isWanted) this.pushView();
    } else if (channel === zozuriChannels.captureState) {
      const problems = this.hooks.getState()?.problems ?? [];
      if (!problems.some((problem) => transcriptionProblems.includes(problem))) this.isModelBusy = false;
      this.sync();
      // Updates even a hidden bar, because its page must add the user's unfinished line to the note when the meeting
      // ends.
      this.pushView();
    }
  }

  /** Shows or hides the bar after a change of the meeting capture or of the main window. */
  private sync(): void {
    const surface = this.hooks.getSurface();
    const state = this.hooks.getState();
    // The window is made as soon as a recording runs, even if the bar isn't wanted yet, so its
    // page can load in advance. Without a recording, everything that belonged to the last one is
    // reset.
    if (surface?.recording) this.ensureWindow();
    else Object.assign(this, { isDismissed: false, levels: null, isModelBusy: false });
    const deadline = state?.question?.deadline;
    // The deadline identifies the question. If the stored one is 5000, a further update with 5000
    // leaves a closed bar closed, while 9000 brings it back.
    if (!surface?.wantsFloatingBar || (deadline && deadline !== this.deadline)) this.isDismissed = false;
    this.deadline = deadline;
    // Without a state, the surface's `recording` alone decides.
    const isRunning = !state || (state.recording && !state.finishing);
    if (surface?.recording && surface.wantsFloatingBar && isRunning && !this.isDismissed) this.show();
    else this.hide();
  }

  /** Closes the window when another user signs in, because it may contain text that the previous user has typed. */
  private onPerson(person: string | null): void {
    // A sign-out or a repeated report of the same user leaves the window as it is.
    if (!person || person === this.person) return;
    const { win } = this;
    this.person = person;
    // Drops the lines that still wait for an answer, so that no late result carries the previous
    // user's text into the new window.
    this.lines.dispose();
    if (!win) return;
    // After this, the 'closed' handler finds nothing to clear. destroy() doesn't emit 'close', so
    // the bar doesn't count as closed by the user, and sync() can make a new one.
    this.forget(win);
    if (!win.isDestroyed()) win.destroy();
    this.sync();
  }

  private liveWindow(): BrowserWindow | null {
    return this.win && !this.win.isDestroyed() ? this.win : null;
  }

  /**
   * Returns the existing window or makes one. After a failure it returns null, and the next sync()
   * with a running recording tries again.
   */
  private ensureWindow(): BrowserWindow | null {
    const existing = this.liveWindow();
    if (existing) return existing;
    try {
      const win = this.makeWindow();
      this.win = win;
      this.pageReady = false;
      this.watch(win);
      repairDock();
      // Not awaited: the 'did-finish-load' handler in watch() continues from here.
      loadSidePage(win, 'capture-bar').catch((error) => hostLog.error('[captureBar] loadFile failed', error));
      hostLog.info('[captureBar] window made');
      return win;
    } catch (error) {
      hostLog.error('[captureBar] could not make the window', error);
      return null;
    }
  }

  private makeWindow(): BrowserWindow {
    const win = createInputWindow({
      ...this.findPlace(),
      resizable: false,
      movable: true,
      hasShadow: true,
      backgroundColor: this.background(),
      title: this.hooks.translate('capture_bar_title'),
      bridge: 'captureBar.js',
      logTag: '[captureBar]',
      staysInDock: true,
    });
    roundWindowCorners(win, RADIUS);
    return win;
  }

  private watch(win: BrowserWindow): void {
    const { webContents } = win;
    // Keeps the translated title from makeWindow(), which the page's own title would otherwise
    // replace.
    win.on('page-title-updated', (event) => event.preventDefault());
    win.on('close', () => {
      // Quitting the app closes the window too, but that isn't the user's choice to close the bar.
      if (!hostState.isQuitting) this.isDismissed = true;
    });
    win.on('closed', () => this.forget(win));
    webContents.on('did-finish-load', () => {
      this.pageReady = true;
      // Covers a show() that came before the page was ready. If the page is ready first, show()
      // calls present() itself.
      if (this.isWanted) this.present();
    });
    webContents.on('did-fail-load', (_event, code, description, _address, isMainFrame) => {
      if (isMainFrame) hostLog.error('[captureBar] page failed to load', { code, description });
    });
    webContents.on('render-process-gone', (_event, { reason }) => {
      hostLog.error('[captureBar] page gone', { reason });
      this.forget(win);
      win.destroy();
    });
  }

  private forget(win: BrowserWindow): void {
    // A late event from an old window must not clear the state of its successor.
    if (this.win !== win) return;
    Object.assign(this, { win: null, pageReady: false, isWanted: false, dragOrigin: null });
    this.stopTicker();
  }

  private findPlace(): Rectangle {
    this.place = placeCaptureBar(savedPosition(this.hooks.stateFile));
    return this.place;
  }

  private putInPlace(): void {
    const win = this.liveWindow();
    // The place from findPlace() has the lowest height, so the current height is applied again.
    // Otherwise a bar that had grown for its page would shrink.
    win?.setBounds(fitCaptureBar(this.findPlace(), win.getBounds().height));
  }

  private show(): void {
    this.isWanted = true;
    const win = this.ensureWindow();
    if (win && this.pageReady && !win.isVisible()) this.present();
  }

  /**
   * A visible bar isn't placed again. The look and the view are sent before the window is shown,
   * and showInactive() leaves the keyboard focus where it is.
   */
  private present(): void {
    const win = this.liveWindow();
    if (!win || !this.isWanted) return;
    if (!win.isVisible()) this.putInPlace();
    this.sendLook();
    this.pushView();
    traceWindowRaise('capture-bar:show', win);
    unhideOtherWindows(this.hooks.getMainWindow());
    win.showInactive();
    moveToastsAside();
    this.startTicker();
    hostLog.info('[captureBar] shown');
  }

  private hide(): void {
    const wasWanted = this.isWanted;
    // Cleared before the window is hidden, so that a pending onAppResignedActive() timer doesn't
    // show it again.
    this.isWanted = false;
    this.stopTicker();
    try {
      const win = this.liveWindow();
      if (win?.isVisible()) win.hide();
    } catch (error) {
      hostLog.warn('[captureBar] could not hide the window', error);
    }
    if (wasWanted) hostLog.info('[captureBar] hidden');
  }

  /**
   * Shows the bar again if it has become invisible as the app lost its active state on macOS. The
   * conditions are checked after the delay, because the bar may have been hidden or replaced
   * meanwhile.
   */
  private onAppResignedActive(): void {
    setTimeout(() => {
      const win = this.liveWindow();
      if (win && this.isWanted && this.pageReady && !win.isVisible()) win.showInactive();
    }, RESHOW_MS).unref();
  }

  private startTicker(): void {
    // `??=` keeps a single interval, however often present() runs. unref() lets the process exit
    // while it is running.
    this.ticker ??= setInterval(() => this.pushView(), TICK_MS).unref();
  }

  private stopTicker(): void {
    clearInterval(this.ticker);
    this.ticker = undefined;
  }

  /**
   * Can be called at any time: it does nothing without a window, a loaded page or a capture state.
   */
  private pushView(): void {
    const win = this.liveWindow();
    const state = this.hooks.getState();
    if (!win || !this.pageReady || !state) return;
    const { translate, language } = this.hooks;
    const { levels, notice, isModelBusy: modelBusy } = this;
    const { platform } = process;
    const facts = { state, levels, now: Date.now(), translate, language: language(), platform, notice, modelBusy };
    try {
      win.webContents.send(channels.view, captureBarView(facts));
    } catch (error) {
      hostLog.warn('[captureBar] view send failed', error);
    }
  }

  private look(): ToastTheme {
    // Until the main page has sent a theme, the system's dark setting decides.
    return this.hooks.getTheme() ?? { dark: nativeTheme.shouldUseDarkColors };
  }

  private background(): string {
    const { surface, dark } = this.look();
    return surface ?? (dark ? '#252528' : '#ffffff');
  }

  private sendLook(): void {
    const win = this.liveWindow();
    if (!win || !this.pageReady) return;
    try {
      win.setBackgroundColor(this.background());
      win.webContents.send(channels.look, this.look());
    } catch (error) {
      hostLog.warn('[captureBar] look send failed', error);
    }
  }

  /** Shows a message for three seconds in place of the text field's placeholder. */
  private setNotice(text: string | null): void {
    // Without this, the timer of an earlier message would remove a newer one. A message at 0 s
    // followed by another at 2 s now disappears at 5 s, not at 3 s.
    clearTimeout(this.noticeTimer);
    this.notice = text;
    if (text) this.noticeTimer = setTimeout(() => this.setNotice(null), NOTICE_MS).unref();
    this.pushView();
  }

  private tellLineResult(ok: boolean, text: string): void {
    try {
      this.liveWindow()?.webContents.send(channels.lineResult, { ok, text });
    } catch {
      // If the bar's page has closed, its text field can't get the typed line back.
    }
    this.setNotice(this.hooks.translate(ok ? 'capture_bar_line_added' : 'capture_bar_line_failed'));
  }

  private onCommand(name: (typeof commands)[number]): void {
    const { control } = this.hooks;
    switch (name) {
      case 'pause-toggle':
        // Decided by the current capture state, not by what the page showed when the user clicked.
        control(this.hooks.getState()?.paused ? 'resume' : 'pause');
        break;
      case 'stop':
        hostLog.info('[captureBar] stop and write notes');
        control('finish');
        // Hides the bar at once instead of waiting for the capture to report that it is finishing.
        this.hide();
        break;
      case 'keep-recording':
        control('keep-recording');
        break;
      case 'open-note':
        this.openNote();
        break;
      case 'more':
        this.openMenu();
    }
  }

  private openNote(): void {
    this.hooks.focusNote();
    this.hooks.showMainWindow('capture-bar');
  }

  private openMenu(): void {
    const win = this.liveWindow();
    if (!win) return;
    const { translate } = this.hooks;
    try {
      Menu.buildFromTemplate([
        { label: translate('ai_notepad_copy_consent_message'), click: () => this.copyConsentMessage() },
        { type: 'separator' },
        { label: translate('capture_bar_open_note'), click: () => this.openNote() },
      ]).popup({ window: win });
    } catch (error) {
      hostLog.warn('[captureBar] menu failed', error);
    }
  }

  private copyConsentMessage(): void {
    const { translate, copyText } = this.hooks;
    try {
      // If copying throws, the next line is skipped, so the user isn't told that the message was
      // copied.
      copyText(translate('ai_notepad_consent_message'));
      this.setNotice(translate('ai_notepad_consent_message_copied'));
    } catch (error) {
      hostLog.warn('[captureBar] copy failed', error);
    }
  }

  private async onFix(kind: (typeof fixes)[number]): Promise<void> {
    // Sound problems are solved outside the bar, through the hook. The other two kinds share one
    // retry of the transcription.
    if (kind === 'mic' || kind === 'system') {
      this.hooks.openFix(kind);
      return;
    }
    if (this.isModelBusy) return;
    this.isModelBusy = true;
    this.pushView();
    // A rejected retry is treated as a failed one, so the busy flag is still cleared below.
    const { ok } = await this.hooks.retryTranscription().catch(() => ({ ok: false }));
    this.isModelBusy = false;
    // A failed engine retry sends just a new view. The notice is about the model, so it is kept
    // for the 'transcription' kind.
    if (ok || kind === 'engine') this.pushView();
    else this.setNotice(this.hooks.translate('capture_bar_model_failed'));
  }

  private onDrag({ phase, dx, dy }: z.output<typeof dragSchema>): void {
    const win = this.liveWindow();
    if (!win) return;
    if (phase === 'start') this.dragOrigin = win.getBounds();
    if (phase === 'start' || !this.dragOrigin) return;
    // The distances count from the start of the drag, not from the previous message. With an
    // origin of 500, a `dx` of 10 and then 25 puts the bar at 525, not 535.
    const place = { x: this.dragOrigin.x + dx, y: this.dragOrigin.y + dy };
    // Read again for each message, because the page can change the bar's height during a drag.
    const { width, height } = win.getBounds();
    this.place = { ...place, width, height };
    win.setBounds(this.place);
    // The position is written to the file only when the drag ends.
    if (phase === 'move') return;
    this.dragOrigin = null;
    try {
      saveCaptureBarPosition(this.hooks.stateFile, place);
    } catch (error) {
      hostLog.warn('[captureBar] could not keep its place', error);
    }
  }

  private onHeight(height: number): void {
    const win = this.liveWindow();
    if (!win || !this.place) return;
    // Starts from `place`, not from the current bounds, so that the bar can return. On a work area
    // from 0 to 1000, a bar at 940 that grows from 48 to 120 moves up to 880. Back at 48, it is at
    // 940 again.
    const fitted = fitCaptureBar(this.place, height);
    if (fitted.height === win.getBounds().height) return;
    win.setBounds(fitted);
    moveToastsAside();
    roundWindowCorners(win, RADIUS);
  }
}
