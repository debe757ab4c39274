/*
 * Keeps one handler per URL scheme and answers browser requests with it. Each `handle` or
 * `unhandle` calls `onChange`, after the map has changed, so `handledAddresses` is already up to
 * date by then.
 */
import type { Protocol as DevTools } from 'devtools-protocol';
import { bodyOf } from './RequestInterceptor';

export type ProtocolHandler = (request: Request) => Response | Promise<Response>;

export interface CustomScheme {
  scheme: string;
  privileges?: object;
}

/** Addresses that the host serves itself. */
export class ProtocolHandlers {
  private readonly handlers = new Map<string, ProtocolHandler>();

  constructor(private readonly onChange: () => void) {}

  /** Only Chromium's own schemes can carry pages here; those of the host are links from outside. */
  registerSchemesAsPrivileged(_schemes: CustomScheme[]): void {}

  handle(scheme: string, handler: ProtocolHandler): void {
    // A handler is never replaced silently: `unhandle` must come first.
    if (this.handlers.has(scheme)) throw new Error(`The scheme '${scheme}' is already handled.`);
    this.handlers.set(scheme, handler);
    this.onChange();
  }

  unhandle(scheme: string): void {
    this.handlers.delete(scheme);
    this.onChange();
  }

  isProtocolHandled = (scheme: string): boolean => this.handlers.has(scheme);

  handledAddresses(): string[] {
    // The scheme 'app' becomes the pattern 'app:*'.
    return [...this.handlers.keys()].map((scheme) => `${scheme}:*`);
  }

  async serve(request: DevTools.Network.Request): Promise<Response | null> {
    const handler = this.handlers.get(request.url.slice(0, request.url.indexOf(':')));
    if (!handler) return null;
    const { url, method, headers } = request;
    // The `Request` constructor throws if a GET or HEAD request has a body, even an empty one.
    const body = /^(GET|HEAD)$/.test(method) ? null : new Uint8Array(bodyOf(request));
    return handler(new Request(url, { method, headers, body }));
  }
}
