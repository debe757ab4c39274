import { hostTranslator } from '../hostTranslator';
import { sendToRenderer } from '../startup/hostState';

let wasShown = false;

/**
 * Tells the user why file transfers fail although chats work: the host doesn't know the proxy's password. Chromium has
 * asked the user for it, but doesn't share it.
 */
export function showProxyLoginError(): void {
  if (wasShown) return;
  wasShown = true;
  sendToRenderer('mainProcessError', hostTranslator.__('error_word'), hostTranslator.__('proxy_login_wanted'));
}
