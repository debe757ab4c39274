import type { DevToolsSession } from '../chromium/DevToolsConnection';
import { findPage } from './livePages';

interface StrayPage {
  targetId: string;
  /** ID of the frame that has opened the page. */
  openerId: string | undefined;
  url: string;
}

const LONGEST_WAIT_FOR_ADDRESS = 1000;

/**
 * Closes a page that Chromium has opened in a normal browser window with tabs, and lets the host open the address
 * instead. Chromium opens such a window, for example, for the result of a form.
 */
export async function turnIntoWindow({ targetId, openerId, url }: StrayPage, browser: DevToolsSession) {
  if (!openerId && !/^(https?:|chrome:\/\/new)/.test(url)) return;
  const wanted = url || (await addressOf(targetId, browser));
  await browser.send('Target.closeTarget', { targetId });
  if (openerId) findPage(openerId)?.openWindow(wanted);
}

/** Returns the address that the new page begins to load, or "about:blank" if it loads none. */
function addressOf(targetId: string, browser: DevToolsSession): Promise<string> {
  return new Promise((resolve) => {
    const look = ({ frameId, request }: { frameId: string; request: { url: string } }) => {
      if (frameId === targetId) finish(request.url);
    };
    const finish = (url: string) => {
      clearTimeout(timer);
      browser.off('Fetch.requestPaused', look);
      resolve(url);
    };
    const timer = setTimeout(() => finish('about:blank'), LONGEST_WAIT_FOR_ADDRESS);
    browser.on('Fetch.requestPaused', look);
  });
}
