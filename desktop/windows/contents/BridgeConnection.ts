import type { DevToolsSession } from '../chromium/DevToolsConnection';
import { createMessageOrder } from '../page/createMessageOrder';
import {
  BINDING,
  BRIDGE_WORLD,
  type BridgeSource,
  bridgeWorldScript,
  LONG_TEXT_LENGTH,
  pageWorldScript,
  RECEIVER,
} from '../page/pageScripts';
import { LongMessageSocket } from './LongMessageSocket';

interface BridgeLineEvents {
  /** Called with a message from the page's bridge script, and with the address of the document that has sent it. */
  onMessage(text: string, documentUrl: string, parts: Uint8Array[]): void;
  /**
   * Called with an event that a document reports, such as a key press. The document can also be in a frame of the page.
   */
  onReport(report: string): void;
  onDocument(): void;
}

/**
 * The connection between the host and the bridge script of a page. Frames and other websites have no bridge script, so
 * they can only report events.
 */
export class BridgeConnection {
  home = '';
  keysWatched = false;
  longMessageAddress = '';
  private readonly hasBinding: Promise<unknown>;
  private installed: Promise<string>[] = [];
  /**
   * The addresses of the latest documents with a bridge, keyed by context ID. A closed document stays in the map for a
   * while, because its last messages may still arrive.
   */
  private readonly documents = new Map<number, string>();
  private current: number | null = null;
  private readonly outgoing: string[] = [];
  private readonly order = createMessageOrder<{ text: string; parts: Uint8Array[] }, string>(
    ({ text, parts }, documentUrl) => this.events.onMessage(text, documentUrl, parts),
  );
  private readonly longMessages = new LongMessageSocket((id, text, parts) => this.order.fillPlace(id, { text, parts }));
  private lastLongId = 0;

  constructor(
    private readonly page: DevToolsSession,
    private readonly source: BridgeSource | null,
    private readonly events: BridgeLineEvents,
  ) {
    this.hasBinding = Promise.all([
      // Without this command, a page that moves to another process could no longer reach the host.
      page.send('Runtime.enable'),
      page.send('Runtime.addBinding', { name: BINDING, executionContextName: BRIDGE_WORLD }),
    ]);
    this.hasBinding.catch(() => {});
    page.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      if (name === BINDING) this.receive(payload, executionContextId);
    });
    page.on('Inspector.targetCrashed', () => this.leaveDocument(null));
    page.once('disconnected', () => this.longMessages.close());
  }

  /**
   * Makes the bridge script run only in documents with the same protocol, domain and port as this address. Load the
   * document only after the promise has resolved. Otherwise, the document could open without the bridge script.
   */
  async openTo(url: string): Promise<void> {
    const { protocol, host } = new URL(url);
    const home = `${protocol}//${host}`;
    this.longMessageAddress ||= await this.longMessages.address();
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
    this.installed = [add(pageWorldScript), add(bridgeWorldScript(this.source, this), BRIDGE_WORLD)];
    for (const script of this.installed) script.catch(() => {});
  }

  private receive(text: string, contextId: number): void {
    const kind = text.slice(0, text.indexOf(':'));
    if (kind === 'report') this.events.onReport(text.slice(kind.length + 1));
    else if (kind === 'home' || kind === 'foreign') {
      this.leaveDocument(contextId);
      // An earlier document in another process may have had the same context ID. Its address must be deleted.
      this.documents.delete(contextId);
      if (kind === 'home') this.documents.set(contextId, text.slice(kind.length + 1));
      const [oldest] = this.documents.keys();
      if (this.documents.size > 3 && oldest !== undefined) this.documents.delete(oldest);
      this.events.onDocument();
    } else {
      const url = this.documents.get(contextId);
      if (url === undefined) return;
      // The long message of a closed document may never arrive, so other messages must not wait for it.
      if (kind === 'long') contextId === this.current && this.order.holdPlace(text.slice(kind.length + 1), url);
      else this.order.take({ text, parts: [] }, url);
    }
  }

  private leaveDocument(next: number | null): void {
    this.current = next;
    this.longMessages.forget();
    this.order.giveUp();
  }

  get hasBridge(): boolean {
    return this.current !== null && this.documents.has(this.current);
  }

  /**
   * Sends a message to the page. If the page has no bridge script, the message is dropped. Messages that follow each
   * other directly are sent together.
   */
  send(text: string, parts: readonly Uint8Array[]): void {
    if (!this.hasBridge) return;
    let word = text;
    if (parts.length > 0 || text.length > LONG_TEXT_LENGTH) {
      const id = String(++this.lastLongId);
      this.longMessages.offer(id, text, parts);
      word = `long ${id}`;
    }
    if (this.outgoing.push(word) === 1) process.nextTick(() => void this.tell(...this.outgoing.splice(0)));
  }

  watchKeys(on: boolean): void {
    if (on === this.keysWatched) return;
    this.keysWatched = on;
    if (this.installed.length > 0) this.install();
    void this.tell(on ? 'watchKeys' : 'ignoreKeys');
  }

  /** Sends commands or messages to the bridge in the page. Resolves when they have arrived. */
  async tell(...texts: string[]): Promise<void> {
    if (this.current === null) return;
    await this.page
      .send('Runtime.callFunctionOn', {
        functionDeclaration: `function (...texts) { texts.forEach(${RECEIVER}); }`,
        arguments: texts.map((value) => ({ value })),
        executionContextId: this.current,
        silent: true,
      })
      .catch(() => {});
  }
}
