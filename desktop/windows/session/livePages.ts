import type { RequestingPage } from './RequestInterceptor';

export interface LivePage extends RequestingPage {
  ownsFrame(frameId: string): boolean;
  openWindow(url: string): void;
}

/** All open pages. Events of the browser only name a frame, so its page is searched here. */
export const livePages = new Set<LivePage>();

export function findPage(frameId: string): LivePage | null {
  for (const page of livePages) if (page.ownsFrame(frameId)) return page;
  return null;
}
