import { openChat } from '../chats/lifecycle/openChat';
import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';

interface SiteRequest {
  isFirstTime?: boolean;
  payload?: { conversationId?: string | number; isGroupChat?: boolean };
}

/**
 * Returns a request of the company's website to open a chat. In a browser tab, the app shares its local storage with
 * the website, which puts the request there.
 */
export function readSiteRequest(): SiteRequest {
  try {
    return JSON.parse(localStorage.getItem('webChat') ?? 'null') ?? {};
  } catch (failure) {
    log.warn('[navigation] webChat', (failure as Error).message);
    return {};
  }
}

/** Opens the chat that the company's website has requested, and deletes the request. */
export const openRequestedChat = (): AppThunk => (dispatch) => {
  const { payload, ...request } = readSiteRequest();
  if (!payload?.conversationId) return;
  dispatch(openChat(payload.conversationId, payload.isGroupChat === true));
  localStorage.setItem('webChat', JSON.stringify({ ...request, payload: {} }));
};
