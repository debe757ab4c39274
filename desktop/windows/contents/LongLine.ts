import { randomUUID } from 'node:crypto';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type WebSocket, WebSocketServer } from 'ws';

type OnLongMessage = (id: string, text: string, parts: Uint8Array[]) => void;

const linesByPath = new Map<string, LongLine>();
let port: Promise<number> | null = null;

/** One socket server for all pages, on this machine alone. Only who knows a line's secret path gets in. */
function listen(): Promise<number> {
  const server = createServer((_request, response) => response.writeHead(404).end());
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 0, perMessageDeflate: false });
  server.on('upgrade', (request, socket, head) => {
    const line = linesByPath.get(request.url ?? '');
    if (line) sockets.handleUpgrade(request, socket, head, (page) => line.adopt(page));
    else socket.destroy();
  });
  // The server alone keeps no application alive.
  server.unref();
  return new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(0, '127.0.0.1', () => resolve((server.address() as AddressInfo).port));
  });
}

export async function longLineOrigin(): Promise<string> {
  port ??= listen();
  return `ws://127.0.0.1:${await port}`;
}

/**
 * Carries what is long between the host and one page: Chromium's debugging pipe takes a second for 20 MB. A message is a
 * text, headed by its name and the number of its parts, and then these. The ordinary line tells its place among the rest,
 * and a page asks for what it was told of: so nothing goes to a document that has just been left.
 */
export class LongLine {
  private readonly path = `/${randomUUID()}`;
  private readonly pages = new Set<WebSocket>();
  private readonly outgoing = new Map<string, { text: string; parts: readonly Uint8Array[] }>();

  constructor(private readonly onMessage: OnLongMessage) {
    linesByPath.set(this.path, this);
  }

  async address(): Promise<string> {
    return (await longLineOrigin()) + this.path;
  }

  /** A document of the page connects. */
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
        if (name === 'want') return this.answer(page, content.slice(colon + 1));
        [id, text, missing] = [name, content.slice(colon + 1), Number(count)];
        parts = [];
      }
      if (missing === 0) this.onMessage(id, text, parts);
    });
    page.on('error', () => {});
    page.on('close', () => this.pages.delete(page));
  }

  private answer(page: WebSocket, id: string): void {
    const { text, parts } = this.outgoing.get(id) ?? { text: '', parts: [] };
    this.outgoing.delete(id);
    for (const piece of [`${id} ${parts.length}:${text}`, ...parts]) page.send(piece);
  }

  /** Keeps a message until the page asks for it. */
  offer(id: string, text: string, parts: readonly Uint8Array[]): void {
    this.outgoing.set(id, { text, parts });
  }

  /** Drops the texts that were meant for a document that has gone. */
  forget(): void {
    this.outgoing.clear();
  }

  close(): void {
    this.forget();
    for (const page of this.pages) page.terminate();
    linesByPath.delete(this.path);
  }
}
