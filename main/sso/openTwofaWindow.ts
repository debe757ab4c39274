import type { BrowserWindow } from 'electron';
import { z } from 'zod';
import { setLoginCookie } from '../calls/setLoginCookie';
import { hostLog } from '../hostLog';
import { hostTranslator } from '../hostTranslator';
import { openExternalGuarded } from '../links/openExternalGuarded';
import { restrictNavigationToWeb } from '../links/restrictNavigationToWeb';
import { hostNetwork } from '../network/hostNetwork';
import { sendToRenderer } from '../startup/hostState';
import { createSignInWindow } from './createSignInWindow';

export const twofaRequest = z.object({
  domain: z.string().min(1),
  /** Session token. The session is valid only after the second sign-in step. */
  token: z.string().min(1),
  userId: z.union([z.string(), z.number()]).transform(String),
  /** Address of the page for the second sign-in step, on the company's site. */
  url: z.string(),
});
type TwofaRequest = z.output<typeof twofaRequest>;

const RESPONSE_TIMEOUT_MS = 20_000;
const ASK_AGAIN_MS = 3000;
const ABORTED = -3;

let waiting: BrowserWindow | null = null;

/** Closes the window for the second sign-in step, without a message to the main page. */
export function closeTwofaWindow(): void {
  const win = waiting;
  waiting = null;
  // `close` would wait until the page has loaded, so the window is destroyed instead.
  if (win && !win.isDestroyed()) win.destroy();
}

/**
 * Asks the server whether the user has completed the second sign-in step. Throws when the server doesn't respond or
 * returns a status of 500 or more.
 */
async function isPassed(company: string, { token, userId }: TwofaRequest): Promise<boolean> {
  const response = await hostNetwork.fetch(`${company}/api/webchatdata.json?tsp=${Date.now()}`, {
    headers: { accept: 'application/json', authorization: `Bearer ${token}` },
    signal: AbortSignal.timeout(RESPONSE_TIMEOUT_MS),
  });
  if (response.status >= 500) throw new Error(`status ${response.status}`);
  const body = await response.json().catch(() => null);
  const user = (body?.ms_success ?? body?.ms_response)?.user;
  return String(user?.id) === userId && user.do_2fa === false;
}

/**
 * Repeats `isPassed` until the server responds. Otherwise, a single failed request could leave the sign-in waiting
 * forever.
 */
async function retryUntilResponse(company: string, request: TwofaRequest, isWanted: () => boolean): Promise<boolean> {
  while (isWanted()) {
    try {
      return await isPassed(company, request);
    } catch (error) {
      hostLog.warn('[twofa] no answer:', error);
      await new Promise((resolve) => setTimeout(resolve, ASK_AGAIN_MS));
    }
  }
  return false;
}

/**
 * Opens the page for the second sign-in step in a window. The step succeeds only when the server confirms it, whatever
 * the page claims.
 */
export async function openTwofaWindow(request: TwofaRequest): Promise<void> {
  closeTwofaWindow();
  const win = createSignInWindow();
  waiting = win;
  const end = (channel: string, ...values: unknown[]) => {
    if (waiting !== win) return;
    closeTwofaWindow();
    sendToRenderer(channel, ...values);
  };
  const fail = (reason: unknown) => {
    hostLog.error('[twofa] page not loaded:', reason);
    end('twofaFailed', `${hostTranslator.__('could_not_connect_session')} (${reason})`);
  };
  const company = URL.parse(`https://${request.domain}`)?.origin ?? '';
  const isCompany = (address: string) => URL.parse(address)?.origin === company;

  let pages = 0;
  const onPage = async () => {
    pages += 1;
    const page = pages;
    // False as soon as the next page has loaded, because `onPage` then runs again and sends its own requests.
    const isWanted = () => waiting === win && !win.isDestroyed() && page === pages;
    if (await retryUntilResponse(company, request, isWanted)) end('twofaSuccess');
  };
  const keepToCompany = (event: { preventDefault(): void }, address: string) => {
    if (isCompany(address)) return;
    event.preventDefault();
    void openExternalGuarded(address);
    if (pages === 0) fail(address);
  };
  const { webContents } = win;
  webContents.on('will-navigate', keepToCompany);
  webContents.on('will-redirect', (event, address, _isInPlace, isMainFrame) => {
    if (isMainFrame) keepToCompany(event, address);
  });
  // `restrictNavigationToWeb` must come last, so that it ignores navigations that the listeners above have already
  // prevented.
  restrictNavigationToWeb(webContents);
  webContents.on('did-navigate', (_event, address) => isCompany(address) && void onPage());
  webContents.on('did-fail-load', (_event, code, reason, _address, isMainFrame) => {
    if (isMainFrame && code !== ABORTED) fail(reason);
  });
  win.once('closed', async () => {
    if (waiting !== win) return;
    // The user may have completed the second sign-in step just before closing the window, so the server is asked once
    // more.
    const isDone = await isPassed(company, request).catch(() => false);
    end(isDone ? 'twofaSuccess' : 'twofaClosed');
  });

  const address = URL.parse(request.url, company);
  if (address?.origin !== company) return fail(request.url);
  await setLoginCookie(hostLog, request.token, request.domain);
  // A failed load needs no handling here, because the `did-fail-load` listener reports it.
  if (waiting === win) win.loadURL(address.href).catch(() => {});
}
