import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { handOffDraftAsync } from '../../composer/drafts/serverDrafts';
import { toForwardTarget } from '../../conversation/forward/forwardMessage';
import { openRoomAtMessage } from '../../conversation/links/openRoomAtMessage';
import { lateBound } from '../../foundation/lateBound';
import { escapeHtmlText } from '../../foundation/messageText/editorHtml';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { chatService } from '../../server/chatService/chatService';

/** Returns the ID of a room's chat. Loads the room if it is not in the chat list yet. Null while the server is down. */
export const listAskAiRoomAsync =
  (roomId: number): AppThunk<Promise<string | null>> =>
  async (dispatch, getState) => {
    const listed = findChatByRoomId(getState(), roomId);
    if (listed) return listed.id;
    const stillSignedIn = whileSignedIn(getState);
    const room = await chatService.getRoom(getState().auth.sessionId, roomId);
    return room && stillSignedIn() ? dispatch(lateBound.getChatsActions().upsertRoom(room)) : null;
  };

/**
 * Opens a chat and adds a text to the user's draft in it. Stops when `isAlive` returns false, for example because the
 * user has closed the dialog. Rejects when the user is not allowed to write in this chat.
 */
export const openAskAiChatDraftAsync =
  (roomId: number, text: string, isAlive: () => boolean): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const isWanted = () => isAlive() && stillSignedIn();
    // The room is loaded again, because the user may no longer be allowed to write there.
    const room = await chatService.getRoom(getState().auth.sessionId, roomId);
    if (!isWanted()) return false;
    const target = toForwardTarget(room);
    const chatId = target && !target.blockedReason ? dispatch(lateBound.getChatsActions().upsertRoom(room)) : null;
    if (!chatId) throw new Error(target?.blockedReason ?? translator.__('ask_ai_share_failed'));
    const html = escapeHtmlText(text).replace(/\r?\n/g, '<br>');
    if (!(await dispatch(handOffDraftAsync({ chatId, roomId, html, isCurrent: isWanted })))) return false;
    return (await dispatch(openRoomAtMessage({ roomId, logTag: '[askAi/share-draft]' }))) === 'opened';
  };
