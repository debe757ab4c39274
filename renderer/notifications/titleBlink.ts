import { log } from '../foundation/log/log';

const TITLE = 'WebChat';
const BLINK_MS = 1000;

let blinking: ReturnType<typeof setInterval> | undefined;

/**
 * Shows the number of unread chats in the title of the browser tab, because a tab has no app icon. The title blinks
 * when `flash` is true.
 */
export function blinkTitle(count: number, flash: boolean): void {
  try {
    clearInterval(blinking);
    if (!flash) {
      document.title = `${TITLE} ${count > 0 ? `(${count})` : ''}`;
      return;
    }
    const attention = `${count > 1 ? 'New Messages' : 'New Message'} (${count})`;
    blinking = setInterval(() => {
      document.title = document.title === TITLE ? attention : TITLE;
    }, BLINK_MS);
  } catch (error) {
    log.error(`[utils webChatTitleBarBlink] ${(error as Error).message}`);
  }
}
