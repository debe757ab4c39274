import type { DevToolsSession } from '../chromium/DevToolsConnection';
import { createEvent } from '../createEvent';
import type { Frame, FrameTree } from './FrameTree';
import { ABORTED, type LoadError, loadError } from './netErrors';

interface HostLoad {
  url: string;
  /** Chromium's ID for the document that is being loaded. */
  loaderId?: string;
  resolve: () => void;
  reject: (error: Error) => void;
}

interface LoadEvents {
  emit(name: string, ...values: unknown[]): unknown;
}

const aborted: LoadError = { code: ABORTED, description: 'ERR_ABORTED' };

const sameDocument = (first: string, second: string) => first.split('#')[0] === second.split('#')[0];

/** Emits events when a page loads, and tracks the loads that the host has started. */
export class PageLoads {
  isLoading = false;
  private hostLoad: HostLoad | null = null;
  /** True when the host itself reloads the page, so that it isn't asked whether the page may load. */
  private isHostMove = false;
  private hasFailed = false;
  private isLoaded = false;
  /** Chromium's IDs for the latest documents in the main frame, the current one last. */
  private documents: string[] = [];

  constructor(
    private readonly page: DevToolsSession,
    private readonly frames: FrameTree,
    private readonly contents: LoadEvents,
    /** Every new window first loads an empty page with this text in its address. This page doesn't count as loaded. */
    private readonly titleMark: string,
  ) {
    page.on('Page.frameStartedLoading', ({ frameId }) => this.onLoading(frameId, true));
    page.on('Page.frameStoppedLoading', ({ frameId }) => this.onLoading(frameId, false));
    page.on('Page.frameNavigated', ({ frame }) => {
      if (frame.url.includes(titleMark)) return;
      if (!frame.parentId) {
        this.isLoaded = false;
        this.documents = [...this.documents.slice(-4), frame.loaderId];
      }
      this.onNavigated(this.frames.find(frame.id), frame.unreachableUrl);
    });
    page.on('Page.loadEventFired', () => this.onLoaded());
    page.once('disconnected', () => this.settle(aborted));
  }

  private get isShown(): boolean {
    const { url } = this.frames.main;
    return url !== '' && !url.includes(this.titleMark);
  }

  /** Loads an address. Resolves when the page has loaded. */
  load(url: string): Promise<void> {
    this.settle(aborted);
    return new Promise((resolve, reject) => {
      const load = { url, resolve, reject };
      this.hostLoad = load;
      this.navigate(load).catch(() => this.settle(aborted));
    });
  }

  private async navigate(load: HostLoad): Promise<void> {
    const { errorText, loaderId } = await this.page.send('Page.navigate', { url: load.url });
    if (this.hostLoad !== load) return;
    const error = errorText ? loadError(errorText) : null;
    if (error) this.fail(this.frames.main, load.url, error);
    // Only the part after # has changed, so no document is loaded.
    else if (!loaderId) this.settle(null);
    else {
      load.loaderId = loaderId;
      if (this.documents.at(-1) === loaderId && this.isLoaded) this.settle(null);
    }
  }

  /**
   * True while the host loads another address or reloads the page. If Chromium then asks whether the document may
   * close, this load is the reason, and not a click on the window's close button.
   */
  get isSentAway(): boolean {
    return this.isHostMove || this.hostLoad !== null;
  }

  expectMove(): void {
    this.isHostMove = true;
  }

  /** Called before the page or one of its frames loads a document. Returns false when the host prevents this. */
  allows({ url, frameId, isRedirect }: { url: string; frameId: string; isRedirect: boolean }): boolean {
    const frame = this.frames.find(frameId);
    if (!frame) return true;
    const isMainFrame = frame === this.frames.main;
    this.contents.emit('did-start-navigation', createEvent(), url, false, isMainFrame);
    const event = createEvent({ url });
    if (isRedirect) {
      this.contents.emit('will-redirect', event, url, false, isMainFrame);
      return !event.defaultPrevented;
    }
    if (isMainFrame && (this.isHostMove || (this.hostLoad && sameDocument(this.hostLoad.url, url)))) {
      this.isHostMove = false;
      return true;
    }
    if (isMainFrame) this.contents.emit('will-navigate', event, url);
    return !event.defaultPrevented;
  }

  /**
   * Reports to the host that a document couldn't be loaded. Does nothing if the host itself has started the load,
   * because `navigate` then reports a more precise error.
   */
  onFetchFailed({ url, frameId, reason }: { url: string; frameId: string; reason: string }): void {
    const frame = this.frames.find(frameId);
    if (frame === this.frames.main && this.hostLoad) return;
    this.fail(frame, url, loadError(reason));
  }

  private fail(frame: Frame | null, url: string, error: LoadError): void {
    const isMainFrame = frame === this.frames.main;
    this.contents.emit('did-fail-load', createEvent(), error.code, error.description, url, isMainFrame);
    if (isMainFrame) this.settle(error);
  }

  private onLoading(frameId: string, isLoading: boolean): void {
    if (this.frames.find(frameId) === this.frames.main) this.isLoading = isLoading;
  }

  private onNavigated(frame: Frame | null, unreachableUrl: string | undefined): void {
    const isMainFrame = frame === this.frames.main;
    if (isMainFrame) this.hasFailed = unreachableUrl !== undefined;
    if (isMainFrame && unreachableUrl === undefined) this.contents.emit('did-navigate', createEvent(), frame.url);
  }

  private onLoaded(): void {
    if (!this.isShown || this.hasFailed) return;
    this.contents.emit('did-finish-load', createEvent());
    this.isLoaded = true;
    // If this event still belongs to the previous document, `hostLoad` isn't finished yet.
    if (this.documents.includes(this.hostLoad?.loaderId ?? '')) this.settle(null);
  }

  private settle(error: LoadError | null): void {
    const load = this.hostLoad;
    this.hostLoad = null;
    if (!load) return;
    if (!error) {
      // Otherwise, the "Back" button of a mouse or keyboard would leave the app for the empty page of a new window.
      this.page.tell('Page.resetNavigationHistory');
      load.resolve();
    } else {
      const told = new Error(`${error.description} (${error.code}) loading '${load.url}'`);
      load.reject(Object.assign(told, { errno: error.code, code: error.description, url: load.url }));
    }
  }
}
