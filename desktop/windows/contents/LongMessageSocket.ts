import { randomUUID } from 'node:crypto';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type WebSocket, WebSocketServer } from 'ws';

type OnLongMessage = (id: string, text: string, parts: Uint8Array[]) => void;

const socketsByPath = new Map<string, LongMessageSocket>();
let port: Promise<number> | null = null;

/**
 * Starts the WebSocket server for all pages. The server accepts only connections from this machine, and each page has
 * its own secret path.
 */
function listen(): Promise<number> {
  const server = createServer((_request, response) => response.writeHead(404).end());
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 0, perMessageDeflate: false });
  server.on('upgrade', (request, socket, head) => {
    const line = socketsByPath.get(request.url ?? '');
    if (line) sockets.handleUpgrade(request, socket, head, (page) => line.adopt(page));
    else socket.destroy();
  });
  // An open server would keep the app running after everything else has ended.
  server.unref();
  return new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(0, '127.0.0.1', () => resolve((server.address() as AddressInfo).port));
  });
}

export async function longMessageOrigin(): Promise<string> {
  port ??= listen();
  return `ws://127.0.0.1:${await port}`;
}

/**
 * Transfers long messages between the host and one page through a WebSocket, because Chromium's DevTools pipe needs a
 * second for 20 MB. The pipe still announces each of them, so that all messages stay in order.
 */
export class LongMessageSocket {
  private readonly path = `/${randomUUID()}`;
  private readonly pages = new Set<WebSocket>();
  private readonly outgoing = new Map<string, { text: string; parts: readonly Uint8Array[] }>();

  constructor(private readonly onMessage: OnLongMessage) {
    socketsByPath.set(this.path, this);
  }

  async address(): Promise<string> {
    return (await longMessageOrigin()) + this.path;
  }

  /** Called when a document of the page connects to the WebSocket server. */
  adopt(page: WebSocket): void {
    this.pages.add(page);
    (page as WebSocket & { _socket?: { unref(): void } })._socket?.unref();
    let [id, text, missing] = ['', '', 0];
    let parts: Uint8Array[] = [];
    page.on('message', (data: Buffer, isBinary) => {
      if (isBinary) {
        parts.push(new Uint8Array(data.buffer, data.byteOffset, data.length));
        missing -= 1;
      } else {
        const content = data.toString('utf8');
        const colon = content.indexOf(':');
        const [name = '', count] = content.slice(0, colon).split(' ');
        if (name === 'want') return this.respond(page, content.slice(colon + 1));
        [id, text, missing] = [name, content.slice(colon + 1), Number(count)];
        parts = [];
      }
      if (missing === 0) this.onMessage(id, text, parts);
    });
    page.on('error', () => {});
    page.on('close', () => this.pages.delete(page));
  }

  private respond(page: WebSocket, id: string): void {
    const { text, parts } = this.outgoing.get(id) ?? { text: '', parts: [] };
    this.outgoing.delete(id);
    for (const piece of [`${id} ${parts.length}:${text}`, ...parts]) page.send(piece);
  }

  /** Keeps a message until the page requests it. */
  offer(id: string, text: string, parts: readonly Uint8Array[]): void {
    this.outgoing.set(id, { text, parts });
  }

  /** Drops messages that the closed document never requested. */
  forget(): void {
    this.outgoing.clear();
  }

  close(): void {
    this.forget();
    for (const page of this.pages) page.terminate();
    socketsByPath.delete(this.path);
  }
}
