import { openChat } from '../chats/lifecycle/openChat';
import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';

interface SiteRequest {
  isFirstTime?: boolean;
  payload?: { conversationId?: string | number; isGroupChat?: boolean };
}

/** What the company's site asks of the tab that it has opened, in the storage that both share. */
export function readSiteRequest(): SiteRequest {
  try {
    return JSON.parse(localStorage.getItem('webChat') ?? 'null') ?? {};
  } catch (failure) {
    log.warn('[navigation] webChat', (failure as Error).message);
    return {};
  }
}

/** Opens the chat that the site has named, once. */
export const openAskedChat = (): AppThunk => (dispatch) => {
  const { payload, ...request } = readSiteRequest();
  if (!payload?.conversationId) return;
  dispatch(openChat(payload.conversationId, payload.isGroupChat === true));
  localStorage.setItem('webChat', JSON.stringify({ ...request, payload: {} }));
};
