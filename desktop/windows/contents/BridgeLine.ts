import type { DevToolsSession } from '../chromium/DevToolsConnection';
import {
  BINDING,
  BRIDGE_WORLD,
  type BridgeSource,
  bridgeWorldScript,
  pageWorldScript,
  RECEIVER,
} from '../page/pageScripts';

export interface BridgeLineEvents {
  /** A text of the window's bridge script, whose document has this address. */
  onMessage(text: string, documentUrl: string): void;
  /** What any document, of any frame, reports of itself. */
  onReport(report: string): void;
  onDocument(): void;
}

/** Chromium stops reading for good at a command of 100 MB, and takes small ones far faster. */
const LONGEST_PIECE = 1 << 20;

/** The line between the host and the bridge script of one page; only the main frame's current document holds it. */
export class BridgeLine {
  private home = '';
  private keysWatched = false;
  private readonly hasBinding: Promise<unknown>;
  private installed: Promise<string>[] = [];
  /** The latest documents with a bridge: one that is just left still says its last words. */
  private readonly documents = new Map<number, string>();
  private current: number | null = null;
  private readonly outgoing: string[] = [];

  constructor(
    private readonly page: DevToolsSession,
    private readonly source: BridgeSource | null,
    private readonly events: BridgeLineEvents,
  ) {
    this.hasBinding = Promise.all([
      // Without it the binding would not follow the page into its next process.
      page.send('Runtime.enable'),
      page.send('Runtime.addBinding', { name: BINDING, executionContextName: BRIDGE_WORLD }),
    ]);
    this.hasBinding.catch(() => {});
    page.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      if (name === BINDING) this.receive(payload, executionContextId);
    });
    page.on('Inspector.targetCrashed', () => {
      this.current = null;
    });
  }

  /**
   * The bridge script runs in documents of this protocol and host alone. Resolves when the next document will have it:
   * what the page's present process has not yet confirmed would not reach the next one.
   */
  async openTo(url: string): Promise<void> {
    const { protocol, host } = new URL(url);
    const home = `${protocol}//${host}`;
    if (home !== this.home || this.installed.length === 0) {
      this.home = home;
      this.install();
    }
    await Promise.all([this.hasBinding, ...this.installed]);
  }

  private install(): void {
    for (const script of this.installed) {
      script.then(
        (identifier) => this.page.tell('Page.removeScriptToEvaluateOnNewDocument', { identifier }),
        () => {},
      );
    }
    const add = async (source: string, worldName?: string) =>
      (await this.page.send('Page.addScriptToEvaluateOnNewDocument', { source, ...(worldName ? { worldName } : {}) }))
        .identifier;
    this.installed = [
      add(pageWorldScript),
      add(bridgeWorldScript(this.source, this.home, this.keysWatched), BRIDGE_WORLD),
    ];
    for (const script of this.installed) script.catch(() => {});
  }

  private receive(text: string, contextId: number): void {
    const kind = text.slice(0, text.indexOf(':'));
    if (kind === 'report') this.events.onReport(text.slice(kind.length + 1));
    else if (kind === 'home' || kind === 'foreign') {
      this.current = contextId;
      // Another process may have used the same number for a document of ours.
      this.documents.delete(contextId);
      if (kind === 'home') this.documents.set(contextId, text.slice(kind.length + 1));
      const [oldest] = this.documents.keys();
      if (this.documents.size > 3 && oldest !== undefined) this.documents.delete(oldest);
      this.events.onDocument();
    } else {
      const url = this.documents.get(contextId);
      if (url !== undefined) this.events.onMessage(text, url);
    }
  }

  get hasBridge(): boolean {
    return this.current !== null && this.documents.has(this.current);
  }

  /** Without a page that listens the text is dropped. Texts of the same moment travel together. */
  send(text: string): void {
    if (!this.hasBridge) return;
    if (this.outgoing.push(text) === 1) process.nextTick(() => void this.tell(...this.outgoing.splice(0)));
  }

  watchKeys(on: boolean): void {
    if (on === this.keysWatched) return;
    this.keysWatched = on;
    if (this.installed.length > 0) this.install();
    void this.tell(on ? 'watchKeys' : 'ignoreKeys');
  }

  /** Resolves when the page has taken the texts. */
  async tell(...texts: string[]): Promise<void> {
    const short = texts.filter((text) => text.length <= LONGEST_PIECE);
    if (short.length === texts.length) return this.call(`function (...texts) { texts.forEach(${RECEIVER}); }`, texts);
    await Promise.all(texts.map((text) => this.tellInPieces(text)));
  }

  /** Commands run in the order in which they were sent, so the pieces of one text stay together. */
  private async tellInPieces(text: string): Promise<void> {
    const pieces = Array.from({ length: Math.ceil(text.length / LONGEST_PIECE) || 1 }, (_, index) =>
      text.slice(index * LONGEST_PIECE, (index + 1) * LONGEST_PIECE),
    );
    const keep = 'function (piece, isFirst) { this.pieces = isFirst ? [piece] : [...this.pieces, piece]; }';
    await Promise.all([
      ...pieces.map((piece, index) => this.call(keep, [piece, index === 0])),
      this.call(`function () { const text = this.pieces.join(''); delete this.pieces; ${RECEIVER}(text); }`, []),
    ]);
  }

  private async call(functionDeclaration: string, values: unknown[]): Promise<void> {
    if (this.current === null) return;
    await this.page
      .send('Runtime.callFunctionOn', {
        functionDeclaration,
        arguments: values.map((value) => ({ value })),
        executionContextId: this.current,
        silent: true,
      })
      .catch(() => {});
  }
}
