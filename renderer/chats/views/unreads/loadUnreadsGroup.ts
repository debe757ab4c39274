import { moveRows } from '../../../foundation/inputGuard/movedRows';
import { log } from '../../../foundation/log/log';
import { whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { toServerRefusal } from '../../../server/chatAdapters/failures';
import { isChannelChat } from '../../../server/chatAdapters/roomKinds';
import { chatService } from '../../../server/chatService/chatService';
import { requireResponse } from '../../../server/requireResponse';
import { trackListRequest } from '../shared/listChanges';
import { unreadPreviewsOf } from './unreadPreviewsOf';
import { unreadsViewActions as actions } from './unreadsViewSlice';

const MOST_READ = 20;
const MOST_SHOWN = 5;

/** Loads the newest unread messages of one conversation. */
export const loadUnreadsGroup =
  (chatId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { chats, auth, unreadsView } = getState();
    const chat = chats.byId.get(chatId);
    const roomId = Number(chat?.teamId);
    const readFor = Number(chat?.unreadCount) || 0;
    if (!chat || !(roomId > 0) || readFor <= 0) return;
    const known = unreadsView.groups[chatId];
    if (known?.status === 'loading' && known.readFor === readFor) return;
    const stillSignedIn = whileSignedIn(getState);
    dispatch(actions.groupLoadStarted({ chatId, readFor }));
    const reading = trackListRequest();
    try {
      const options = { limit: MOST_READ, markRead: false, threads: isChannelChat(chat) };
      const response = requireResponse(await chatService.listMessages(auth.sessionId, roomId, options));
      if (!stillSignedIn()) return;
      const previews = unreadPreviewsOf(response.messages, auth.currentUserId);
      const rows = previews.slice(-Math.min(readFor, MOST_SHOWN));
      // Null when there are more unread messages than were loaded, because the first unread one is then unknown.
      const firstUnreadId = previews.at(-readFor)?.messageId ?? null;
      // The messages push the conversations below them down. A click on "Mark read" at this moment would hit another row.
      moveRows(() => dispatch(reading.take(actions.groupLoaded({ chatId, readFor, rows, firstUnreadId }))));
    } catch (failure) {
      log.warn('[unreadsView/load]', failure);
      const error = toServerRefusal(failure).message;
      if (stillSignedIn()) dispatch(actions.groupLoadFailed({ chatId, readFor, error }));
    } finally {
      reading.end();
    }
  };
