import { openChat } from '../chats/lifecycle/openChat';
import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';

interface SiteRequest {
  isFirstTime?: boolean;
  payload?: { conversationId?: string | number; isGroupChat?: boolean };
}

/** Reads a request of the company's site, which writes it to the shared local storage. */
export function readSiteRequest(): SiteRequest {
  try {
    return JSON.parse(localStorage.getItem('webChat') ?? 'null') ?? {};
  } catch (failure) {
    log.warn('[navigation] webChat', (failure as Error).message);
    return {};
  }
}

/** Opens the chat that the site has requested, and deletes the request. */
export const openAskedChat = (): AppThunk => (dispatch) => {
  const { payload, ...request } = readSiteRequest();
  if (!payload?.conversationId) return;
  dispatch(openChat(payload.conversationId, payload.isGroupChat === true));
  localStorage.setItem('webChat', JSON.stringify({ ...request, payload: {} }));
};
