import { hostTranslator } from '../hostTranslator';
import { sendToRenderer } from '../startup/hostState';

let isTold = false;

/**
 * Tells the user why file transfers fail although chats work. Chromium asks the user for the proxy's password, but
 * doesn't share it with the host.
 */
export function tellOfProxyLogin(): void {
  if (isTold) return;
  isTold = true;
  sendToRenderer('mainProcessError', hostTranslator.__('error_word'), hostTranslator.__('proxy_login_wanted'));
}
