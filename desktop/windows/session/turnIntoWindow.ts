import type { DevToolsSession } from '../chromium/DevToolsConnection';
import { findPage } from './livePages';

interface StrayPage {
  targetId: string;
  /** The frame whose document asked for it. */
  openerId: string | undefined;
  url: string;
}

const LONGEST_WAIT_FOR_ADDRESS = 1000;

/**
 * A page that Chromium opened by itself, in a window with tabs: a form may do so, all else the bridge catches before.
 * It is closed, and the host is asked for its address as for any new window.
 */
export async function turnIntoWindow({ targetId, openerId, url }: StrayPage, browser: DevToolsSession) {
  if (!openerId && !/^(https?:|chrome:\/\/new)/.test(url)) return;
  const wanted = url || (await addressOf(targetId, browser));
  await browser.send('Target.closeTarget', { targetId });
  if (openerId) findPage(openerId)?.openWindow(wanted);
}

/** The address of the page's first request; an empty page has none. */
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
