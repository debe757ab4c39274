import type { RequestingPage } from './RequestInterceptor';

export interface LivePage extends RequestingPage {
  ownsFrame(frameId: string): boolean;
  openWindow(url: string): void;
}

/** Every page that lives, so that what the browser tells of a frame finds its page. */
export const livePages = new Set<LivePage>();

export function findPage(frameId: string): LivePage | null {
  for (const page of livePages) if (page.ownsFrame(frameId)) return page;
  return null;
}
