/*
 * Creates the quick note window ahead of time, shows it on request and turns its text into a
 * pending note when it closes. Page messages fill `draft`, `closeAndFile` moves it into
 * `store.pending`, and the delivery sends pending notes to the main window until an answer removes
 * them. `persist` does all writing to the disk. `install` must run first, because it listens for
 * the context message that makes the window available; until then, `open` shows nothing. `context`
 * tells who is signed in now and `openedFor` whose text is in the window, and the two can differ.
 */
import { randomUUID } from 'node:crypto';
import { app, type BrowserWindow, nativeTheme } from 'electron';
import { z } from 'zod';
import {
  quickNoteChannels as channels,
  cleanOwnerId,
  cleanQuickNoteDraft,
  cleanQuickNoteTheme,
  isBlankQuickNote,
  type PendingQuickNote,
  type QuickNoteDraft,
  type QuickNotePageData,
} from '../../common/quickNotes';
import { traceWindowRaise } from '../diagnostics/windowRaiseTrace';
import { hostLog } from '../hostLog';
import { fromOwnPage, onPageMessage, type SenderRule } from '../ipc/pageMessages';
import { moveToastsAside, moveToastsBack, registerCornerWindow } from '../screencapture/windows/cornerWindows';
import { createInputWindow, unhideOtherWindows } from '../sideWindows/createInputWindow';
import { loadSidePage } from '../sideWindows/loadSidePage';
import { repairDock } from '../sideWindows/repairDock';
import { hostState } from '../startup/hostState';
import { findQuickNoteBounds, SMALLEST } from './placeQuickNoteWindow';
import { createQuickNoteDelivery } from './quickNoteDelivery';
import { loadStore, MOST_PENDING, type QuickNoteStore, writeQuickNoteStore } from './quickNoteStore';
import { quickNoteStrings } from './quickNoteStrings';

interface QuickNoteHooks {
  getMainWindow: () => BrowserWindow | null;
  showMainWindow: (source?: string) => void;
  translate: (key: string) => string;
  language: () => string;
  stateFile: string;
  onAvailabilityChanged: (available: boolean) => void;
}

const PREWARM_MS = 1500;
const BLUR_MS = 150;
const BOUNDS_MS = 500;
const RESHOW_MS = 50;
const DRAFT_MS = 1000;
const READ_AGAIN_MS = 5000;

const noDraft: QuickNoteDraft = { title: '', body: '' };
const draftSchema = z.tuple([z.object({ title: z.string(), body: z.string() }).transform(cleanQuickNoteDraft)]);
/**
 * The fields accept unknown values and clean them, so one odd field doesn't make the whole message
 * invalid. Anything but a real `true` counts as not available.
 */
const contextSchema = z.tuple([
  z.object({
    available: z.unknown().transform((value) => value === true),
    userId: z.unknown().transform(cleanOwnerId),
    theme: z.unknown().transform(cleanQuickNoteTheme),
  }),
]);
const filedSchema = z.tuple([
  z.object({
    id: z.string().min(1),
    ok: z.unknown().transform((value) => value === true),
    retry: z.unknown().transform((value) => value === true),
  }),
]);

const background = () => (nativeTheme.shouldUseDarkColors ? '#1c1c1e' : '#ffffff');

/**
 * Each call makes a new ID and time. A draft that is written to the disk several times therefore
 * has a different ID in each write, and another one when it is finally queued.
 */
const waitingNote = ({ title, body }: QuickNoteDraft, ownerId: string | null, open = false): PendingQuickNote => ({
  id: randomUUID(),
  title: title.trim(),
  body,
  ownerId,
  open,
  createdAt: new Date().toISOString(),
});

function pagePlatform(): QuickNotePageData['platform'] {
  const { platform } = process;
  return platform === 'darwin' || platform === 'win32' ? platform : 'linux';
}

/**
 * The small window in which the user can write a note at any time. The text is kept on the disk until the main window
 * has saved it, even if the app restarts or another user signs in first.
 */
export class QuickNoteWindowManager {
  private win: BrowserWindow | null = null;
  private isPageReady = false;
  private showWhenReady = false;
  private isShown = false;
  private draft = noDraft;
  /** ID of the user whose text is in the window. */
  private openedFor: string | null = null;
  private context: z.output<typeof contextSchema>[0] = { available: false, userId: null, theme: {} };
  private store: QuickNoteStore = { keepOnScreen: false, bounds: null, pending: [] };
  private isMenuOpen = false;
  private isInstalled = false;
  /**
   * Holds at most one timer per name. An entry exists only while its timer is running, so other
   * methods test it to see whether work is due.
   */
  private readonly timers: Partial<Record<'blur' | 'bounds' | 'draft' | 'prewarm' | 'read', NodeJS.Timeout>> = {};
  /**
   * The callbacks look up the store at each call, because `store` and its `pending` array are
   * replaced by new objects while the delivery lives on.
   */
  private readonly delivery = createQuickNoteDelivery({
    getMainWindow: () => this.hooks.getMainWindow(),
    pending: () => this.store.pending,
    mayGo: (note) => this.mayGo(note),
    remove: (id) => this.forget(id),
  });

  constructor(private readonly hooks: QuickNoteHooks) {}

  install(): void {
    if (this.isInstalled) return;
    this.isInstalled = true;
    this.store = loadStore(this.hooks.stateFile);
    // `persist` doubles as the reader here: it tries to load the file again and sets this timer
    // anew after each failure.
    if (this.store.isUnread) this.after('read', READ_AGAIN_MS, this.persist);
    this.listen();
    app.on('before-quit', this.persist);
    nativeTheme.on('updated', () => this.sendTheme());
    registerCornerWindow({ bounds: () => (this.isShown && this.win?.getBounds()) || null, makeRoom() {} });
    if (process.platform === 'darwin') app.on('did-resign-active', () => this.onAppResignedActive());
  }

  open(reason: string): void {
    if (!this.context.available) {
      hostLog.info(`[quickNote] ${reason} ignored — not available (signed out, or no AI Notepad)`);
      return;
    }
    hostLog.info(`[quickNote] open (${reason})`);
    if (this.isShown) {
      this.win?.focus();
      return;
    }
    if (!this.ensureWindow()) return;
    // A window whose page is still loading can't take the texts and the draft yet.
    // `did-finish-load` sees the flag and calls `present` then.
    if (this.isPageReady) this.present();
    else this.showWhenReady = true;
  }

  toggle(reason: string): void {
    if (this.isShown && this.win?.isFocused()) this.closeAndFile(reason);
    else this.open(reason);
  }

  /** Closes the window and saves its text as a note. `closing` is true when the window is already being closed. */
  closeAndFile(reason: string, { open = false, closing = false } = {}): void {
    this.stop('blur');
    const { draft } = this;
    const owner = this.openedFor ?? this.context.userId;
    // The draft and its owner are copied above, because this clears both. `isShown` must be false
    // before the window is hidden, so that the resulting blur doesn't close it a second time and
    // late drafts are ignored.
    Object.assign(this, { draft: noDraft, isShown: false, showWhenReady: false, openedFor: null });
    if (!closing) this.hide();
    moveToastsBack();
    const filed = !isBlankQuickNote(draft);
    const sizes = { titleChars: draft.title.length, bodyChars: draft.body.length };
    hostLog.info(`[quickNote] closed (${reason})`, { filed, ...sizes });
    // A running draft timer means that the text has changed since the last write. Without one, the
    // disk is already up to date.
    if (!filed) {
      // The user has deleted the text, so the draft on the disk must be deleted too.
      if (this.timers.draft) this.persist();
      return;
    }
    // This writes the store too. As `draft` is empty by now, the text is written once, as a
    // pending note, and not a second time as the open draft.
    this.enqueue(draft, owner, open);
    if (open) this.hooks.showMainWindow('quick-note:open-in-notepad');
    this.delivery.deliver();
  }

  owns(win: BrowserWindow): boolean {
    return win === this.win;
  }

  isAvailable(): boolean {
    return this.context.available;
  }

  pendingNotes(): readonly PendingQuickNote[] {
    return this.store.pending;
  }

  private listen(): void {
    onPageMessage(channels.context, contextSchema, (_event, context) => this.setContext(context));
    onPageMessage(channels.filed, filedSchema, (_event, result) => this.delivery.onFiled(result));
    // The window is looked up for each message, since it can be replaced after a crash. Messages
    // that change the draft, close the window or set `keepOnScreen` must come from its page.
    const fromNote: SenderRule = (event) => event.sender === this.win?.webContents && fromOwnPage(event);
    const options = { from: fromNote };
    onPageMessage(channels.draft, draftSchema, (_event, draft) => this.takeDraft(draft), options);
    const close = (draft: QuickNoteDraft, reason: string, open = false) => {
      // The page sends its latest text along with the request to close. It must be taken first,
      // because `closeAndFile` ends the time in which drafts are accepted.
      this.takeDraft(draft);
      this.closeAndFile(reason, { open });
    };
    onPageMessage(channels.close, draftSchema, (_event, draft) => close(draft, 'page'), options);
    onPageMessage(
      channels.openInNotepad,
      draftSchema,
      (_event, draft) => close(draft, 'open-in-notepad', true),
      options,
    );
    onPageMessage(
      channels.keep,
      z.tuple([z.boolean()]),
      (_event, keepOnScreen) => {
        this.store.keepOnScreen = keepOnScreen;
        this.persist();
      },
      options,
    );
  }

  /** Ignores drafts that arrive after the window has closed, because the text has already been saved as a note. */
  private takeDraft(draft: QuickNoteDraft): void {
    if (!this.isShown) return;
    this.draft = draft;
    // While the timer is running, typing doesn't restart it. Otherwise, the text would not be saved until the user
    // pauses.
    if (!this.timers.draft) this.after('draft', DRAFT_MS, this.persist);
  }

  private setContext(context: typeof this.context): void {
    const hasChanged = context.available !== this.context.available;
    // If the quick note's page has crashed, `draft` still contains its text. If another user signs in then, they must
    // not see this text.
    const isLeftByAnother = this.openedFor !== null && this.openedFor !== context.userId;
    // Must be set before `closeAndFile` and `deliver` run, since both read it. `openedFor` still
    // names the earlier user at that point.
    this.context = context;
    if (hasChanged) {
      hostLog.info(`[quickNote] ${context.available ? 'available' : 'not available'}`);
      try {
        this.hooks.onAvailabilityChanged(context.available);
      } catch (error) {
        hostLog.warn('[quickNote] availability listener threw', error);
      }
    }
    if (context.available) {
      // If A's text is in the window when B signs in, the note is queued with A as its owner.
      // `mayGo` then holds it back until A signs in again.
      if (isLeftByAnother) this.closeAndFile('another-person');
      this.sendTheme();
      this.prewarm();
    } else {
      if (this.isShown) this.closeAndFile('not-available');
      this.showWhenReady = false;
      this.stop('prewarm');
    }
    // Runs on every context message, because a newly signed-in user may own notes that have been
    // waiting.
    this.delivery.deliver();
  }

  private mayGo({ ownerId }: PendingQuickNote): boolean {
    // A note without an owner goes to whoever is signed in.
    return this.context.available && (!ownerId || ownerId === this.context.userId);
  }

  private enqueue(draft: QuickNoteDraft, ownerId: string | null, open: boolean): void {
    const { pending } = this.store;
    pending.push(waitingNote(draft, ownerId, open));
    if (pending.length > MOST_PENDING) {
      hostLog.warn(`[quickNote] more than ${MOST_PENDING} notes unfiled — the oldest is let go`);
      // When note 501 is added, the first one is dropped and 500 remain. The new array replaces
      // the old one in the store before it is written.
      this.store.pending = pending.slice(-MOST_PENDING);
    }
    this.persist();
  }

  private forget(id: string): void {
    const rest = this.store.pending.filter((note) => note.id !== id);
    // A note that was sent twice can be answered twice. The second answer finds nothing to remove
    // and causes no write.
    if (rest.length === this.store.pending.length) return;
    this.store.pending = rest;
    this.persist();
  }

  /**
   * Writes to the disk all notes that the main window has not saved yet, including the open draft, so that none is lost
   * when the app ends.
   */
  private persist = (): void => {
    // This write includes the draft, so a write that is still due for it would be superfluous.
    this.stop('draft');
    if (!this.isStoreRead()) {
      this.after('read', READ_AGAIN_MS, this.persist);
      return;
    }
    // Read only after `isStoreRead`, which may have replaced `this.store` with the merged one.
    const { draft, store } = this;
    // The open draft is added to the written copy only, not to `store.pending`, so it isn't sent
    // while the user is typing. After a restart, it is loaded like any other pending note and then
    // sent.
    const open = isBlankQuickNote(draft) ? [] : [waitingNote(draft, this.openedFor ?? this.context.userId)];
    writeQuickNoteStore(this.hooks.stateFile, { ...store, pending: [...store.pending, ...open] });
  };

  /**
   * True when the file with earlier notes was read. If that has failed before, tries again. An unread file must not be
   * overwritten, because its notes would be lost.
   */
  private isStoreRead(): boolean {
    if (!this.store.isUnread) return true;
    const found = loadStore(this.hooks.stateFile);
    if (found.isUnread) return false;
    // Notes queued while the file was unreadable are newer than those in it, so they go last to
    // keep the order from oldest to newest. The loaded store has no `isUnread` mark, which allows
    // writing again.
    this.store = { ...found, pending: [...found.pending, ...this.store.pending] };
    this.delivery.deliver();
    return true;
  }

  private after(name: keyof typeof this.timers, ms: number, run: () => void): void {
    // A new call replaces the running timer of the same name. If the window moves at 0 and 300 ms,
    // the bounds are saved once, at 800 ms.
    this.stop(name);
    this.timers[name] = setTimeout(() => {
      // The entry is removed before `run`, so that `run` can start a timer of the same name, as
      // `persist` does with `read`.
      delete this.timers[name];
      run();
    }, ms).unref();
  }

  private stop(name: keyof typeof this.timers): void {
    clearTimeout(this.timers[name]);
    delete this.timers[name];
  }

  /** Creates the window in advance, so that it opens at once later. */
  private prewarm(): void {
    if (this.win || this.timers.prewarm) return;
    this.after('prewarm', PREWARM_MS, () => {
      if (this.context.available) this.ensureWindow();
    });
  }

  private ensureWindow(): BrowserWindow | null {
    if (this.win && !this.win.isDestroyed()) return this.win;
    this.stop('prewarm');
    try {
      const win = this.makeWindow();
      this.win = win;
      // The listeners must be in place before the page starts to load, because `did-finish-load`
      // sets `isPageReady`. Without that, the window would never be presented.
      this.watch(win);
      loadSidePage(win, 'quick-note').catch((error) => hostLog.error('[quickNote] loadFile failed', error));
      repairDock();
      return win;
    } catch (error) {
      hostLog.error('[quickNote] could not make the window', error);
      return null;
    }
  }

  private makeWindow(): BrowserWindow {
    return createInputWindow({
      ...findQuickNoteBounds(this.store.bounds),
      minWidth: SMALLEST.width,
      minHeight: SMALLEST.height,
      backgroundColor: background(),
      title: this.hooks.translate('quick_note_heading'),
      bridge: 'quickNote.js',
      logTag: '[quickNote]',
    });
  }

  private watch(win: BrowserWindow): void {
    const { webContents } = win;
    // Keeps the translated title when the page has a title of its own.
    win.on('page-title-updated', (event) => event.preventDefault());
    win.on('blur', () => this.onBlur());
    win.on('focus', () => {
      this.isMenuOpen = false;
    });
    // Opening the context menu can take the focus from the window. The flag keeps `onBlur` from
    // closing it then, and is cleared when the focus returns.
    webContents.on('context-menu', () => {
      this.isMenuOpen = true;
    });
    // The cast only selects one typed overload of `on`. At run time, both events are registered.
    for (const event of ['move', 'resize'] as const) win.on(event as 'move', () => this.saveBoundsSoon());
    win.on('close', () => {
      // When the app quits, the draft is just written to the disk, and the next start queues it.
      // Otherwise the text is filed now, without hiding a window that is closing anyway.
      if (hostState.isQuitting) this.persist();
      else if (this.isShown) this.closeAndFile('window-close', { closing: true });
    });
    win.on('closed', () => this.onGone(win));
    webContents.on('did-finish-load', () => {
      this.isPageReady = true;
      if (this.showWhenReady) this.present();
    });
    webContents.on('did-fail-load', (_event, code, description, _address, isMainFrame) => {
      if (isMainFrame) hostLog.error('[quickNote] page failed to load', { code, description });
    });
    webContents.on('render-process-gone', (_event, { reason }) => {
      hostLog.error('[quickNote] page gone', reason);
      // Clears `this.win` before the window is destroyed, so the `closed` event that follows finds
      // another value there and does nothing.
      this.onGone(win);
      win.destroy();
    });
  }

  /**
   * Called when the window has closed or its page has crashed. After a crash, the draft is kept and appears in the next
   * window.
   */
  private onGone(win: BrowserWindow): void {
    if (this.win !== win) return;
    // `draft` and `openedFor` are left out on purpose: the next window shows the text again, and
    // `setContext` can still tell whose it is.
    Object.assign(this, { win: null, isPageReady: false, isShown: false, showWhenReady: false });
    if (!hostState.isQuitting && this.context.available) this.prewarm();
  }

  private present(): void {
    const { win, context } = this;
    if (!win || win.isDestroyed()) return;
    // A window that is already visible stays where it is.
    if (!win.isVisible()) win.setBounds(findQuickNoteBounds(this.store.bounds));
    win.setBackgroundColor(background());
    const show: QuickNotePageData = {
      strings: quickNoteStrings(this.hooks.translate),
      lang: this.hooks.language(),
      platform: pagePlatform(),
      dark: nativeTheme.shouldUseDarkColors,
      theme: context.theme,
      keepOnScreen: this.store.keepOnScreen,
      draft: this.draft,
    };
    win.webContents.send(channels.show, show);
    Object.assign(this, { isShown: true, showWhenReady: false, openedFor: context.userId });
    traceWindowRaise('quick-note:show', win);
    unhideOtherWindows(this.hooks.getMainWindow());
    if (process.platform === 'darwin') win.showInactive();
    else win.show();
    win.focus();
    moveToastsAside();
    repairDock();
  }

  private hide(): void {
    try {
      this.win?.webContents.send(channels.reset);
      this.win?.hide();
    } catch (error) {
      // An error here must not reach `closeAndFile`, which has yet to queue the text.
      hostLog.warn('[quickNote] could not hide the window', error);
    }
  }

  private onBlur(): void {
    const isLeft = () => this.isShown && !this.store.keepOnScreen && !this.isMenuOpen;
    if (!isLeft()) return;
    // The focus may return within 150 ms, and the pin or the menu may change, so everything is
    // checked again before closing.
    this.after('blur', BLUR_MS, () => {
      if (isLeft() && !this.win?.isFocused()) this.closeAndFile('clicked-away');
    });
  }

  private onAppResignedActive(): void {
    setTimeout(() => {
      // A pinned window that has disappeared along with the app's focus is shown again, without
      // taking the focus back.
      if (this.isShown && this.store.keepOnScreen && !this.win?.isVisible()) this.win?.showInactive();
    }, RESHOW_MS).unref();
  }

  private saveBoundsSoon(): void {
    if (!this.isShown) return;
    this.after('bounds', BOUNDS_MS, () => {
      // The window may have been closed or hidden during the delay.
      if (!this.win || !this.isShown) return;
      this.store.bounds = this.win.getBounds();
      this.persist();
    });
  }

  private sendTheme(): void {
    // Nothing is lost before the page has loaded, because `present` sends the current theme with
    // the other page data.
    if (!this.win || !this.isPageReady) return;
    try {
      this.win.setBackgroundColor(background());
      const look = { dark: nativeTheme.shouldUseDarkColors, theme: this.context.theme };
      this.win.webContents.send(channels.theme, look);
    } catch (error) {
      hostLog.warn('[quickNote] theme send failed', error);
    }
  }
}
