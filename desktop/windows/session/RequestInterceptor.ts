import { STATUS_CODES } from 'node:http';
import type { Protocol } from 'devtools-protocol';
import type { DevToolsSession } from '../chromium/DevToolsConnection';
import { longLineOrigin } from '../contents/LongLine';
import { ASK_ADDRESS, askToken } from '../page/pageScripts';
import { allowConnection } from './allowConnection';
import type { FileAccess } from './FileAccess';
import type { RequestDetails, WebRequest } from './WebRequest';

type Paused = Protocol.Fetch.RequestPausedEvent;

/** What the interceptor asks of the page that a request belongs to. */
export interface RequestingPage {
  readonly id: number;
  isMainFrame(frameId: string): boolean;
  allowsNavigation(navigation: { url: string; frameId: string; isRedirect: boolean }): boolean;
  /** For an address that only another program can open. */
  leaveTo(navigation: { url: string; frameId: string; isRedirect: boolean }): void;
  onDocumentFailed(failure: { url: string; frameId: string; reason: string }): void;
  /** Answers a synchronous question of the page's bridge. */
  answer(question: string): Promise<string>;
}

interface InterceptorParts {
  browser: DevToolsSession;
  webRequest: WebRequest;
  fileAccess: FileAccess;
  findPage(frameId: string): RequestingPage | null;
  /** Serves the schemes that the host handles itself; null for all others. */
  serve(request: Protocol.Network.Request): Promise<Response | null>;
}

const resourceTypes: Record<string, string> = {
  Stylesheet: 'stylesheet',
  Image: 'image',
  Font: 'font',
  Script: 'script',
  Media: 'media',
  XHR: 'xhr',
  Fetch: 'xhr',
  Preflight: 'xhr',
  Ping: 'ping',
  CSPViolationReport: 'cspReport',
  WebSocket: 'webSocket',
};

/** Holds the requests of one browser process that somebody wants to see, and only those. */
export class RequestInterceptor {
  private readonly numbers = new Map<string, number>();
  private lastNumber = 0;

  constructor(private readonly parts: InterceptorParts) {
    parts.browser.on('Fetch.requestPaused', (paused) => {
      this.handle(paused).catch(() => {
        // The page went away, or a listener failed: the request must not hang.
        parts.browser.tell('Fetch.continueRequest', { requestId: paused.requestId });
      });
    });
  }

  async update(servedAddresses: readonly string[]): Promise<void> {
    const { browser, webRequest } = this.parts;
    const early = webRequest.wantedAddresses('onBeforeRequest', 'onBeforeSendHeaders');
    const late = webRequest.wantedAddresses('onHeadersReceived');
    await browser.send('Fetch.enable', {
      patterns: [
        { urlPattern: `${ASK_ADDRESS}*` },
        // Every new document: its page can refuse it, and must know when it fails.
        { urlPattern: '*', resourceType: 'Document' },
        { urlPattern: 'file:*' },
        ...[...servedAddresses, ...early].map((urlPattern) => ({ urlPattern })),
        ...late.map((urlPattern) => ({ urlPattern, requestStage: 'Response' as const })),
      ],
    });
  }

  private handle(paused: Paused): Promise<unknown> {
    const isAnswered = paused.responseStatusCode !== undefined || paused.responseErrorReason !== undefined;
    return isAnswered ? this.handleResponse(paused) : this.handleRequest(paused);
  }

  private async handleRequest(paused: Paused): Promise<unknown> {
    const { browser, webRequest, fileAccess } = this.parts;
    const { requestId, request, resourceType, frameId } = paused;
    const refuse = (errorReason: Protocol.Network.ErrorReason) =>
      browser.send('Fetch.failRequest', { requestId, errorReason });

    if (request.url.startsWith(ASK_ADDRESS)) return this.answerQuestion(paused);
    if (resourceType === 'Document') {
      const url = request.url + (request.urlFragment ?? '');
      const navigation = { url, frameId, isRedirect: paused.redirectedRequestId !== undefined };
      if (this.parts.findPage(frameId)?.allowsNavigation(navigation) === false) return refuse('Aborted');
    }
    // Only now: a page that the host keeps where it is must not end on an error page instead.
    if (request.url.startsWith('file:') && !fileAccess.allows(request.url)) return refuse('AccessDenied');
    const response = await this.parts.serve(request);
    if (response) return this.fulfil(requestId, response);

    const details = this.describe(paused);
    const before = await webRequest.ask('onBeforeRequest', details);
    if (before.cancel) return refuse('BlockedByClient');
    if (before.redirectURL) {
      const responseHeaders = [{ name: 'Location', value: before.redirectURL }];
      return browser.send('Fetch.fulfillRequest', { requestId, responseCode: 307, responseHeaders });
    }
    const sending = await webRequest.ask('onBeforeSendHeaders', { ...details, requestHeaders: request.headers });
    if (sending.cancel) return refuse('BlockedByClient');
    return browser.send('Fetch.continueRequest', {
      requestId,
      ...(sending.requestHeaders ? { headers: headerList(sending.requestHeaders) } : {}),
      interceptResponse:
        resourceType === 'Document' || webRequest.wants('onHeadersReceived', details.url, details.resourceType),
    });
  }

  private async handleResponse(paused: Paused): Promise<unknown> {
    const { browser, webRequest } = this.parts;
    const { requestId, request, frameId, responseErrorReason: reason } = paused;
    if (reason) {
      if (paused.resourceType === 'Document') {
        this.parts.findPage(frameId)?.onDocumentFailed({ url: request.url, frameId, reason });
      }
      return browser.send('Fetch.continueResponse', { requestId });
    }
    const statusCode = paused.responseStatusCode ?? 200;
    const responseHeaders = headerRecord(paused.responseHeaders ?? []);
    if (paused.resourceType === 'Document' && this.leadsOutside(paused)) {
      return browser.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    }
    const statusLine = `HTTP/1.1 ${statusCode} ${paused.responseStatusText || STATUS_CODES[statusCode] || ''}`.trim();
    const verdict = await webRequest.ask('onHeadersReceived', {
      ...this.describe(paused),
      statusCode,
      statusLine,
      responseHeaders,
    });
    if (verdict.cancel) return browser.send('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' });
    if (!verdict.responseHeaders && !verdict.statusLine) return browser.send('Fetch.continueResponse', { requestId });
    const [, code, phrase] = /^\S+ (\d{3}) ?(.*)$/.exec(verdict.statusLine ?? statusLine) ?? [];
    const headers = verdict.responseHeaders ?? responseHeaders;
    const isPage = paused.resourceType === 'Document';
    return browser.send('Fetch.continueResponse', {
      requestId,
      responseCode: Number(code ?? statusCode),
      responsePhrase: phrase || 'OK',
      responseHeaders: headerList(isPage ? allowConnection(headers, await longLineOrigin()) : headers),
    });
  }

  /** A redirect to another program's address makes no request that could be refused. */
  private leadsOutside({ request, frameId, responseStatusCode = 0, responseHeaders = [] }: Paused): boolean {
    const target = responseHeaders.find(({ name }) => /^location$/i.test(name))?.value;
    if (responseStatusCode < 300 || responseStatusCode > 399 || !target || !URL.canParse(target, request.url))
      return false;
    const url = new URL(target, request.url).href;
    if (/^(https?|file|data|about):/.test(url)) return false;
    this.parts.findPage(frameId)?.leaveTo({ url, frameId, isRedirect: true });
    return true;
  }

  /** The page waits in a synchronous request. Whoever lacks the token is the page itself, not its bridge. */
  private async answerQuestion({ requestId, request, frameId }: Paused): Promise<unknown> {
    const { browser } = this.parts;
    const page = this.parts.findPage(frameId);
    const body = bodyOf(request).toString('utf8');
    if (!page?.isMainFrame(frameId) || !body.startsWith(askToken)) {
      return browser.send('Fetch.failRequest', { requestId, errorReason: 'AccessDenied' });
    }
    const answer = await page.answer(body.slice(askToken.length));
    return browser.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: 200,
      responseHeaders: headerList({
        'Access-Control-Allow-Origin': '*',
        'Content-Type': 'text/plain; charset=utf-8',
        'Cache-Control': 'no-store',
      }),
      body: Buffer.from(answer).toString('base64'),
    });
  }

  private async fulfil(requestId: string, response: Response): Promise<unknown> {
    return this.parts.browser.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: response.status,
      responseHeaders: [...response.headers].map(([name, value]) => ({ name, value })),
      body: Buffer.from(await response.arrayBuffer()).toString('base64'),
    });
  }

  private describe({ requestId, networkId, request, resourceType, frameId }: Paused): RequestDetails {
    const page = this.parts.findPage(frameId);
    const frameType = page?.isMainFrame(frameId) ? 'mainFrame' : 'subFrame';
    return {
      id: this.numberOf(networkId ?? requestId),
      url: request.url,
      method: request.method,
      resourceType: resourceType === 'Document' ? frameType : (resourceTypes[resourceType] ?? 'other'),
      referrer: request.headers.Referer ?? '',
      timestamp: Date.now(),
      ...(page ? { webContentsId: page.id, webContents: page } : {}),
    };
  }

  /** The same number at every stage of a request; old ones are forgotten. */
  private numberOf(id: string): number {
    const number = this.numbers.get(id) ?? ++this.lastNumber;
    this.numbers.set(id, number);
    const [oldest] = this.numbers.keys();
    if (this.numbers.size > 500 && oldest) this.numbers.delete(oldest);
    return number;
  }
}

export function bodyOf(request: Protocol.Network.Request): Buffer {
  return Buffer.concat((request.postDataEntries ?? []).map(({ bytes }) => Buffer.from(bytes ?? '', 'base64')));
}

function headerRecord(headers: readonly Protocol.Fetch.HeaderEntry[]): Record<string, string[]> {
  const record: Record<string, string[]> = {};
  for (const { name, value } of headers) {
    record[name] ??= [];
    record[name].push(value);
  }
  return record;
}

function headerList(headers: Record<string, string | string[]>): Protocol.Fetch.HeaderEntry[] {
  return Object.entries(headers).flatMap(([name, values]) =>
    [values].flat().map((value) => ({ name, value: String(value) })),
  );
}
