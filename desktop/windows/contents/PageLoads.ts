import type { DevToolsSession } from '../chromium/DevToolsConnection';
import { createEvent } from '../createEvent';
import type { Frame, FrameTree } from './FrameTree';
import { ABORTED, type LoadError, loadError } from './netErrors';

interface HostLoad {
  url: string;
  /** Of the document that it brings. */
  loaderId?: string;
  resolve: () => void;
  reject: (error: Error) => void;
}

interface LoadEvents {
  emit(name: string, ...values: unknown[]): unknown;
}

const aborted: LoadError = { code: ABORTED, description: 'ERR_ABORTED' };

const sameDocument = (first: string, second: string) => first.split('#')[0] === second.split('#')[0];

/** The loads of one page: tells their events, and which of them the host itself asked for. */
export class PageLoads {
  isLoading = false;
  private hostLoad: HostLoad | null = null;
  /** A reload or a step in the history: its address is not known beforehand. */
  private isHostMove = false;
  private hasFailed = false;
  private isLoaded = false;
  /** The main frame's latest documents, by their loads. */
  private documents: string[] = [];

  constructor(
    private readonly page: DevToolsSession,
    private readonly frames: FrameTree,
    private readonly contents: LoadEvents,
    /** The empty page that the window opened with. */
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

  /** Resolves when the page has loaded. */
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
    // Only the fragment changed: nothing loads.
    else if (!loaderId) this.settle(null);
    else {
      load.loaderId = loaderId;
      if (this.documents.at(-1) === loaderId && this.isLoaded) this.settle(null);
    }
  }

  /** The host has sent the page elsewhere, and the document before it still stands. */
  get isSentAway(): boolean {
    return this.isHostMove || this.hostLoad !== null;
  }

  expectMove(): void {
    this.isHostMove = true;
  }

  /** Asked before any document is fetched. */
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

  /** A document could not be fetched; the load that the host waits for tells it more exactly itself. */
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
    // It may be the document before that has loaded; or one that the wanted document itself led to.
    if (this.documents.includes(this.hostLoad?.loaderId ?? '')) this.settle(null);
  }

  private settle(error: LoadError | null): void {
    const load = this.hostLoad;
    this.hostLoad = null;
    if (!load) return;
    if (!error) load.resolve();
    else {
      const told = new Error(`${error.description} (${error.code}) loading '${load.url}'`);
      load.reject(Object.assign(told, { errno: error.code, code: error.description, url: load.url }));
    }
  }
}
