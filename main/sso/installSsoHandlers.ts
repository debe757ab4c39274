import { z } from 'zod';
import { handlePageRequest, onPageMessage } from '../ipc/pageMessages';
import { openSsoInBrowser } from './openSsoInBrowser';
import { clearSsoSession, openSsoWindow } from './openSsoWindow';
import { openTwofaWindow, twofaRequest } from './openTwofaWindow';
import { cancelSso, completeSsoCallback } from './ssoAttempt';
import { startSsoLoopback } from './ssoLoopback';
import { ssoResultPageOptions } from './ssoResultPage';

const text = z.string().catch('');
/**
 * A request to open a sign-in page. If it is only an address, the page opens in the browser. An address that isn't a
 * string becomes empty, so that the sign-in fails at once.
 */
const openRequest = z.union([
  z.object({ url: text, embedded: z.boolean().catch(false), state: text }),
  text.transform((url) => ({ url, embedded: false, state: '' })),
]);

export function installSsoHandlers(): void {
  handlePageRequest('ssoLoopbackStart', z.tuple([ssoResultPageOptions]), (_event, options) =>
    startSsoLoopback(completeSsoCallback, options),
  );
  onPageMessage('openSso', z.tuple([openRequest]), (_event, { url, embedded, state }) =>
    embedded ? openSsoWindow(url, state) : openSsoInBrowser(url, state),
  );
  onPageMessage('cancelSso', z.tuple([]), cancelSso);
  onPageMessage('ssoClearSession', z.tuple([]), clearSsoSession);
  onPageMessage('openTwofaWindow', z.tuple([twofaRequest]), (_event, request) => openTwofaWindow(request));
}
