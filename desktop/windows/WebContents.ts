/*
 * Gives the host control of one page and turns what happens in the page into events. The object
 * exists before its page does: `attached` resolves once `attach` has set up `line`, which carries
 * messages to and from the page, and `loads`, which follows its navigation. Page reports arrive
 * through `onReport`, and each new document through `onDocument`, which sends it the settings that
 * it can't know. Loading waits for `attached`, then releases the old document, prepares the bridge
 * and only then navigates. Every ending that leads to `onGone` emits `destroyed` once.
 */
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { WebPreferences } from 'electron';
import { app } from '../app/app';
import { shell } from '../app/shell';
import type { DevToolsSession } from './chromium/DevToolsConnection';
import type { OpenedWindow } from './chromium/WindowPool';
import { BridgeConnection } from './contents/BridgeConnection';
import { Frame, FrameTree } from './contents/FrameTree';
import { followTheme } from './contents/followTheme';
import { PageActions } from './contents/PageActions';
import { PageLoads } from './contents/PageLoads';
import { PageMessages } from './contents/PageMessages';
import { PageNotices } from './contents/PageNotices';
import { serveFilePaths } from './contents/serveFilePaths';
import { waitAtMost } from './contents/waitAtMost';
import { watchConsole } from './contents/watchConsole';
import { watchResponsiveness } from './contents/watchResponsiveness';
import { createEvent } from './createEvent';
import type { Sender } from './ipcMain';
import { messageCodec } from './messageCodec';
import { type BridgeSource, readBridgeSource } from './page/pageScripts';
import type { PageReport } from './page/watchPage';
import type { Session } from './session';
import { type LivePage, livePages } from './session/livePages';
import { throwLater } from './throwLater';

/**
 * The handler's return value is ignored, so it can't make a window open.
 */
type WindowOpenHandler = (details: { url: string }) => unknown;

/**
 * Milliseconds to wait for the current document to answer `release`.
 */
const PATIENCE = 500;
/**
 * Milliseconds to wait until the page can run its bridge script. The limit is high for busy machines, because a page
 * without its bridge is useless.
 */
const LONGEST_BRIDGE_MS = 10_000;

let lastId = 0;
/**
 * Holds each page from its construction until `onGone`, for `webContents.fromId`.
 */
const contentsById = new Map<number, WebContents>();

/** The page of a window, with its events and everything that the host can do in it. */
export class WebContents extends PageActions implements LivePage, Sender {
  readonly id = ++lastId;
  /**
   * Has an empty id until `attach` fills in the target's id. The object itself stays the same, so
   * those who got it earlier see the change.
   */
  readonly mainFrame = new Frame('', null);
  private readonly frames = new FrameTree(this.mainFrame);
  /**
   * Rejects if the window couldn't open. Code that uses it must handle this.
   */
  protected readonly attached: Promise<DevToolsSession>;
  private readonly bridgeSource: BridgeSource | null;
  private readonly messages: PageMessages;
  private readonly notices = new PageNotices((id, event) => void this.line?.tell(`notice:${id} ${event}`));
  /**
   * Null until `attach`. Calls through `?.` before then do nothing, so a message sent that early
   * is dropped and not queued.
   */
  private line: BridgeConnection | null = null;
  private loads: PageLoads | null = null;
  private pendingUrl = '';
  private isGone = false;
  /**
   * This and `isReachable` are remembered because `onDocument` must repeat them to each new
   * document.
   */
  private isAwake = false;
  private isReachable = true;
  private hasCrashed = false;
  private windowOpenHandler: WindowOpenHandler | null = null;

  constructor(
    readonly session: Session,
    preferences: WebPreferences,
    opened: Promise<OpenedWindow>,
  ) {
    super();
    this.setMaxListeners(0);
    const { preload, additionalArguments } = preferences;
    this.bridgeSource = preload ? readBridgeSource(preload, additionalArguments) : null;
    this.messages = new PageMessages(this, this.mainFrame, preload ?? '', ({ text, parts }) =>
      this.line?.send(text, parts),
    );
    this.attached = opened.then((window) => this.attach(window));
    // A window that fails to open ends like one that closes, so `destroyed` is emitted in both
    // cases.
    this.attached.catch(() => this.onGone());
    contentsById.set(this.id, this);
    livePages.add(this);
    // The page reports its keys only once somebody listens for them.
    this.on('newListener', (name) => {
      if (name === 'before-input-event') this.withPage(() => this.line?.watchKeys(true));
    });
  }

  private attach({ session: page, targetId, titleMark, browser }: OpenedWindow): DevToolsSession {
    this.targetId = targetId;
    this.browser = browser;
    // Set before the frames are watched and before any report can arrive, since both the frame
    // tree and `isMainFrame` rely on the target's id.
    this.mainFrame.id = targetId;
    page.tell('Page.enable', {});
    page.tell('Inspector.enable');
    this.frames.watch(page);
    this.line = new BridgeConnection(page, this.bridgeSource, {
      onMessage: (...message) => this.messages.receive(...message),
      onReport: (report) => this.onReport(JSON.parse(report)),
      onDocument: () => this.onDocument(page),
    });
    this.loads = new PageLoads(page, this.frames, this, titleMark);
    watchConsole(page, this);
    watchResponsiveness(page, this);
    followTheme(page);
    if (this.bridgeSource?.text.includes('getPathForFile')) serveFilePaths(page);
    page.once('disconnected', () => this.onGone());
    // The browser reports crashes of all its pages, so `onCrashed` compares the target's id.
    // `onGone` removes both listeners, because the browser may outlive this page.
    browser.on('Target.targetCrashed', this.onCrashed);
    browser.on('Target.targetDestroyed', this.onTargetDestroyed);
    return page;
  }

  private onDocument(page: DevToolsSession): void {
    // Simulates a click in the page. Before the first click, Chromium would close the page even if its `beforeunload`
    // listener prevents this, and wouldn't ask the host.
    page.tell('Runtime.evaluate', { expression: '0', userGesture: true });
    // Only values that differ from a new document's defaults are sent: awake, out of reach, or
    // zoomed.
    if (this.isAwake) void this.line?.tell('hideFocus');
    if (!this.isReachable) this.setReachable(false);
    if (this.zoomFactor !== 1) this.setZoomFactor(this.zoomFactor);
    if (this.bridgeSource?.error) {
      this.emit('preload-error', createEvent(), this.bridgeSource.path, this.bridgeSource.error);
    }
    this.session.askPermissions(this, this.mainFrame.url).catch(throwLater);
  }

  /**
   * An arrow function in a field, so that `off` in `onGone` gets the same function as `on` did.
   */
  private onCrashed = ({ targetId, status, errorCode }: { targetId: string; status: string; errorCode: number }) => {
    if (targetId !== this.targetId) return;
    // Set before the events, so that `isCrashed` is already true for their listeners.
    this.hasCrashed = true;
    const details = {
      reason: status === 'killed' ? 'killed' : status === 'oom' ? 'oom' : 'crashed',
      exitCode: errorCode,
    };
    this.emit('render-process-gone', createEvent(), details);
    app.emit('render-process-gone', createEvent(), this, details);
  };

  private onGone(): void {
    // Several endings can follow one another, such as a failed opening and a lost connection. Only
    // the first one counts.
    if (this.isGone) return;
    this.isGone = true;
    this.browser?.off('Target.targetCrashed', this.onCrashed);
    this.browser?.off('Target.targetDestroyed', this.onTargetDestroyed);
    // Removed before the event, so a listener for `destroyed` no longer finds this page by its id.
    livePages.delete(this);
    contentsById.delete(this.id);
    this.emit('destroyed', createEvent());
  }

  // Messages between page and host

  respondTo = (request: string): Promise<string> => this.messages.respondTo(request);

  send(channel: string, ...values: unknown[]): void {
    const parts: Uint8Array[] = [];
    // The encoder is given `parts`, so the text must be encoded before both are sent together.
    const text = `message:${messageCodec.encode([channel, ...values], parts)}`;
    this.line?.send(text, parts);
  }

  // Reports from the page

  private async askForContextMenu({ params, word }: Extract<PageReport, { kind: 'contextMenu' }>): Promise<void> {
    const corrections = await this.session.correctionsOf(word);
    // Without corrections, the spread below adds nothing. An empty list still counts as a
    // misspelled word, only without suggestions.
    const spelling = corrections && { misspelledWord: word, dictionarySuggestions: corrections };
    this.emit('context-menu', createEvent(), { ...params, ...spelling });
  }

  private onReport(report: PageReport): void {
    switch (report.kind) {
      case 'contextMenu':
        void this.askForContextMenu(report);
        break;
      case 'openWindow':
        this.openWindow(report.url);
        break;
      case 'openAddress':
        // Treated as a navigation of the main frame, so it passes the same check as the others in
        // `leaveTo`.
        this.leaveTo({ url: report.url, frameId: this.targetId, isRedirect: false });
        break;
      case 'key':
        this.emit('before-input-event', createEvent(), report.input);
        break;
      case 'title':
        this.emit('page-title-updated', createEvent(), report.title, true);
        break;
      case 'painted':
        this.emit('painted');
        break;
      case 'drag':
        this.emit('title-bar-dragged', report);
        break;
      case 'notice':
        void this.notices.show(report.notice);
        break;
      case 'noticeClosed':
        this.notices.close(report.id);
        break;
      case 'titleBarDoubleClicked':
        this.emit('title-bar-double-clicked');
        break;
      case 'closeAsked':
        this.emit('close-asked');
        break;
      case 'closeWanted':
        this.emit('close-wanted');
    }
  }

  setWindowOpenHandler(handler: WindowOpenHandler | null): void {
    this.windowOpenHandler = handler;
  }

  /**
   * Called when the page wants to open a window. Pages can't open any, so the host gets the address and decides what to
   * do.
   */
  openWindow(url: string): void {
    // Without a handler, nothing happens.
    this.windowOpenHandler?.({ url });
  }

  // Loading pages

  loadURL(url: string): Promise<void> {
    const loaded = this.load(url);
    // The host may ignore this promise and listen for `did-fail-load` instead. Without this line, a failed load would
    // then cause an uncaught error.
    loaded.catch(() => {});
    // `catch` made a second promise. This one still rejects, so a caller that awaits it learns of
    // the failure.
    return loaded;
  }

  private async load(url: string): Promise<void> {
    if (!URL.canParse(url)) {
      // Nothing has been awaited yet, so this event is emitted before `loadURL` returns. The
      // previous `pendingUrl` is kept.
      this.emit('did-fail-load', createEvent(), -300, 'ERR_INVALID_URL', url, true, 0, 0);
      throw Object.assign(new Error(`ERR_INVALID_URL (-300) loading '${url}'`), {
        errno: -300,
        code: 'ERR_INVALID_URL',
      });
    }
    const address = new URL(url);
    // Set before the first wait, so that `getURL` and `isLoading` can answer at once.
    this.pendingUrl = address.href;
    // Gives the session access to the file's folder before loading begins. The path is decoded
    // first: `/my%20app/index.html` allows `/my app`.
    if (address.protocol === 'file:') this.session.fileAccess.allow(dirname(decodeURIComponent(address.pathname)));
    await this.attached;
    // The old document must be released before it's replaced, or it could still ask the host
    // whether it may close.
    await this.releaseDocument();
    await waitAtMost(LONGEST_BRIDGE_MS, this.line?.openTo(address.href));
    await this.loads?.load(address.href);
  }

  loadFile(path: string, { query = {} }: { query?: object } = {}): Promise<void> {
    const url = pathToFileURL(path);
    // `{ tab: 2 }` becomes `?tab=2`. Characters such as `#` in the path itself have already been
    // escaped by `pathToFileURL`.
    url.search = new URLSearchParams(Object.entries(query)).toString();
    return this.loadURL(url.href);
  }

  /**
   * Lets the current document close without asking the host. Called when the host itself closes or replaces the
   * document.
   */
  async releaseDocument(): Promise<void> {
    // A crashed page can't answer, so waiting for it would only cost time.
    if (!this.hasCrashed) await waitAtMost(PATIENCE, this.line?.tell('release'));
  }

  /**
   * With `on` set to true, the page keeps running while its window is hidden or minimised. For this, Chromium treats
   * the page as focused, but the page itself believes that it has no focus.
   */
  async stayAwake(on: boolean): Promise<void> {
    this.isAwake = on;
    // The page must hide its focus before Chromium starts to emulate it, and may show it again
    // only after the emulation has ended. Otherwise it would briefly notice the false focus.
    if (on) await this.line?.tell('hideFocus');
    // Another call may have changed the wish during the wait. If `stayAwake(false)` follows
    // `stayAwake(true)` at once, the first call stops here and leaves the rest to the second.
    if (this.isAwake !== on) return;
    await this.attached
      .then((page) => page.send('Emulation.setFocusEmulationEnabled', { enabled: on }))
      .catch(() => {});
    if (!this.isAwake) await this.line?.tell('showFocus');
  }

  focus(): void {
    void this.attached.then((page) => page.send('Page.bringToFront')).catch(() => {});
  }

  /** With `on` set to false, the page ignores the pointer, so that a hidden window shows no tooltips. */
  setReachable(on: boolean): void {
    this.isReachable = on;
    void this.line?.tell(on ? 'putWithinReach' : 'putOutOfReach');
  }

  get isSentAway(): boolean {
    return this.loads?.isSentAway ?? false;
  }

  reload(): void {
    this.reloadPage().catch(() => {});
  }

  private async reloadPage(): Promise<void> {
    await this.attached;
    await this.releaseDocument();
    // Cleared only after `releaseDocument`, which needs to know that the old page has crashed.
    this.hasCrashed = false;
    // Comes before the command, so that `loads` already expects the navigation when it begins.
    this.loads?.expectMove();
    this.tell('Page.reload');
  }

  /**
   * Before `attach`, a page counts as loading as soon as it has been given a valid address.
   */
  isLoading = (): boolean => this.loads?.isLoading ?? this.pendingUrl !== '';
  getURL = (): string => this.mainFrame.url || this.pendingUrl;
  isDestroyed = (): boolean => this.isGone;
  isCrashed = (): boolean => this.hasCrashed;

  // Called by `RequestInterceptor`

  ownsFrame = (frameId: string): boolean => this.frames.find(frameId) !== null;
  isMainFrame = (frameId: string): boolean => frameId === this.targetId;
  /**
   * Before `attach`, there is nothing to judge by, and every navigation is allowed.
   */
  allowsNavigation = (navigation: { url: string; frameId: string; isRedirect: boolean }): boolean =>
    this.loads?.allows(navigation) ?? true;
  leaveTo(navigation: { url: string; frameId: string; isRedirect: boolean }): void {
    if (!this.allowsNavigation(navigation)) return;
    // These addresses have a meaning only inside the browser, so the page loads them itself. All
    // others go to the system's program for them.
    if (/^(about|blob):/i.test(navigation.url)) this.loadURL(navigation.url).catch(() => {});
    else void shell.openExternal(navigation.url);
  }
  onDocumentFailed = (failure: { url: string; frameId: string; reason: string }): void =>
    this.loads?.onFetchFailed(failure);
}

export const webContents = {
  fromId: (id: number): WebContents | undefined => contentsById.get(id),
};
