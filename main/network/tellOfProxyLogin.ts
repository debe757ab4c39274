import { hostTranslator } from '../hostTranslator';
import { sendToRenderer } from '../startup/hostState';

let isTold = false;

/** The browser asks the person for the proxy's password, and keeps it to itself: chats work, and files go on waiting. */
export function tellOfProxyLogin(): void {
  if (isTold) return;
  isTold = true;
  sendToRenderer('mainProcessError', hostTranslator.__('error_word'), hostTranslator.__('proxy_login_wanted'));
}
