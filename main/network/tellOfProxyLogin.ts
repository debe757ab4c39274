import { hostTranslator } from '../hostTranslator';
import { sendToRenderer } from '../startup/hostState';

let isTold = false;

/**
 * When the proxy needs a password, the browser asks the user for it but doesn't share it with the host. Chats then
 * work, but file transfers don't, so this message explains why.
 */
export function tellOfProxyLogin(): void {
  if (isTold) return;
  isTold = true;
  sendToRenderer('mainProcessError', hostTranslator.__('error_word'), hostTranslator.__('proxy_login_wanted'));
}
