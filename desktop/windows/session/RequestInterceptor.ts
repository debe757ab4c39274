import { STATUS_CODES } from 'node:http';
import type { Protocol } from 'devtools-protocol';
import type { DevToolsSession } from '../chromium/DevToolsConnection';
import { longMessageOrigin } from '../contents/LongMessageSocket';
import { askToken, SYNC_REQUEST_ADDRESS } from '../page/pageScripts';
import { allowConnection } from './allowConnection';
import { askForLogin, proxyLoginPattern } from './askForLogin';
import type { FileAccess } from './FileAccess';
import type { WebRequest } from './WebRequest';

type Paused = Protocol.Fetch.RequestPausedEvent;

export interface RequestingPage {
  isMainFrame(frameId: string): boolean;
  allowsNavigation(navigation: { url: string; frameId: string; isRedirect: boolean }): boolean;
  /** Called with an address that only another program can open. */
  leaveTo(navigation: { url: string; frameId: string; isRedirect: boolean }): void;
  onDocumentFailed(failure: { url: string; frameId: string; reason: string }): void;
  /** Returns the response to a synchronous request from the page's bridge. */
  respondTo(request: string): Promise<string>;
}

interface InterceptorParts {
  browser: DevToolsSession;
  webRequest: WebRequest;
  fileAccess: FileAccess;
  findPage(frameId: string): RequestingPage | null;
}

/**
 * Pauses some requests of a browser so that the host can check or change them. All other requests continue without
 * delay.
 */
export class RequestInterceptor {
  constructor(private readonly parts: InterceptorParts) {
    parts.browser.on('Fetch.requestPaused', (paused) => {
      this.handle(paused).catch(() => {
        // If the page has closed or a listener has thrown an error, the request continues unchanged. Otherwise, it
        // would never end.
        parts.browser.tell('Fetch.continueRequest', { requestId: paused.requestId });
      });
    });
    parts.browser.on('Fetch.authRequired', async (asked) => {
      const authChallengeResponse = await askForLogin(asked);
      parts.browser.tell('Fetch.continueWithAuth', { requestId: asked.requestId, authChallengeResponse });
    });
  }

  async update(): Promise<void> {
    const { browser, webRequest } = this.parts;
    await browser.send('Fetch.enable', {
      handleAuthRequests: true,
      patterns: [
        { urlPattern: `${SYNC_REQUEST_ADDRESS}*` },
        // All requests for documents are paused, because the host can block them and must know when they fail.
        { urlPattern: '*', resourceType: 'Document' },
        { urlPattern: 'file:*' },
        proxyLoginPattern,
        ...(webRequest.isHeard ? [{ urlPattern: '*', requestStage: 'Response' as const }] : []),
      ],
    });
  }

  private handle(paused: Paused): Promise<unknown> {
    const isResponseStage = paused.responseStatusCode !== undefined || paused.responseErrorReason !== undefined;
    return isResponseStage ? this.handleResponse(paused) : this.handleRequest(paused);
  }

  private async handleRequest(paused: Paused): Promise<unknown> {
    const { browser, webRequest, fileAccess } = this.parts;
    const { requestId, request, resourceType, frameId } = paused;
    const refuse = (errorReason: Protocol.Network.ErrorReason) =>
      browser.send('Fetch.failRequest', { requestId, errorReason });

    if (request.url.startsWith(SYNC_REQUEST_ADDRESS)) return this.respondToBridge(paused);
    if (resourceType === 'Document') {
      const url = request.url + (request.urlFragment ?? '');
      const navigation = { url, frameId, isRedirect: paused.redirectedRequestId !== undefined };
      if (this.parts.findPage(frameId)?.allowsNavigation(navigation) === false) return refuse('Aborted');
    }
    // The host is asked before this, because `AccessDenied` opens an error page. If the host prevents a navigation, the
    // current page must stay open.
    if (request.url.startsWith('file:') && !fileAccess.allows(request.url)) return refuse('AccessDenied');
    // Scripts and styles from the disk don't need the headers that the host adds. The app starts faster if their
    // responses aren't paused.
    const isOwnPart = request.url.startsWith('file:') && ['Script', 'Stylesheet'].includes(resourceType);
    const interceptResponse = resourceType === 'Document' || (webRequest.isHeard && !isOwnPart);
    return browser.send('Fetch.continueRequest', { requestId, interceptResponse });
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
    const { url, method } = request;
    const webContents = this.parts.findPage(frameId) ?? undefined;
    const verdict = await webRequest.ask({ url, method, webContents, responseHeaders });
    if (!verdict.responseHeaders && !verdict.statusLine) return browser.send('Fetch.continueResponse', { requestId });
    const [, code, phrase] = /^\S+ (\d{3}) ?(.*)$/.exec(verdict.statusLine ?? statusLine) ?? [];
    const headers = verdict.responseHeaders ?? responseHeaders;
    const isPage = paused.resourceType === 'Document';
    return browser.send('Fetch.continueResponse', {
      requestId,
      responseCode: Number(code ?? statusCode),
      responsePhrase: phrase || 'OK',
      responseHeaders: headerList(isPage ? allowConnection(headers, await longMessageOrigin()) : headers),
    });
  }

  /**
   * True for a redirect to another program's address. Also passes this address to the page's `leaveTo`. The redirect
   * itself must be blocked, because Chromium sends no request for such an address.
   */
  private leadsOutside({ request, frameId, responseStatusCode = 0, responseHeaders = [] }: Paused): boolean {
    const target = responseHeaders.find(({ name }) => /^location$/i.test(name))?.value;
    if (responseStatusCode < 300 || responseStatusCode > 399 || !target || !URL.canParse(target, request.url))
      return false;
    const url = new URL(target, request.url).href;
    if (/^(https?|file|data|about):/.test(url)) return false;
    this.parts.findPage(frameId)?.leaveTo({ url, frameId, isRedirect: true });
    return true;
  }

  /**
   * Responds to a synchronous request from the bridge. A request without the bridge's secret token comes from the
   * page's own scripts, and is blocked.
   */
  private async respondToBridge({ requestId, request, frameId }: Paused): Promise<unknown> {
    const { browser } = this.parts;
    const page = this.parts.findPage(frameId);
    const body = Buffer.concat(
      (request.postDataEntries ?? []).map(({ bytes }) => Buffer.from(bytes ?? '', 'base64')),
    ).toString();
    if (!page?.isMainFrame(frameId) || !body.startsWith(askToken)) {
      return browser.send('Fetch.failRequest', { requestId, errorReason: 'AccessDenied' });
    }
    const response = await page.respondTo(body.slice(askToken.length));
    return browser.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: 200,
      responseHeaders: headerList({
        'Access-Control-Allow-Origin': '*',
        'Content-Type': 'text/plain; charset=utf-8',
        'Cache-Control': 'no-store',
      }),
      body: Buffer.from(response).toString('base64'),
    });
  }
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
