import { selectChatAppAccessible } from '../../bootstrap/bootstrapSelectors';
import { channelsActions } from '../../channels/channelsSlice';
import { awaitView } from '../../foundation/inputGuard/intendedTextField';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { AppNav } from '../../foundation/session/AppNav';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import type { ChatLinkTarget } from '../../links/inAppLinks';
import { createViewOpener } from '../../navigation/createViewOpener';
import { toChannelRow } from '../../server/chatAdapters/channelRows';
import { describeFailure, toServerRefusal } from '../../server/chatAdapters/failures';
import { roomDisplayName } from '../../server/chatAdapters/roomKinds';
import { chatService } from '../../server/chatService/chatService';
import { openRoomAtMessage } from './openRoomAtMessage';

export const LINKS_TAG = '[messageActions/links]';

/**
 * Opens the conversation if it is in the chat list. Resolves to false when it isn't or when opening fails, so that the
 * caller can try something else.
 */
const openListed =
  (target: ChatLinkTarget): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    const result = await dispatch(openRoomAtMessage({ ...target, logTag: LINKS_TAG, quietIfUnlisted: true }));
    return result !== 'failed' && result !== 'room_not_in_list';
  };

/** Adds a room to the chat list and opens it. */
export const addAndOpenRoom =
  (room: unknown, target: ChatLinkTarget): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    dispatch(lateBound.getChatsActions().upsertRoom(room));
    return dispatch(openListed(target));
  };

/** Opens a channel of which the user is a member. For any other channel, asks whether to join. */
const openChannel =
  (target: ChatLinkTarget, bringUp: ReturnType<typeof createViewOpener>): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      const response = await awaitView(chatService.getChannel(getState().auth.sessionId, target.roomId));
      if (!stillSignedIn()) return true;
      const channel = toChannelRow(response?.channel);
      if (!channel) return false;
      if (channel.joined) {
        return (await bringUp(channel.name, () => dispatch(addAndOpenRoom(channel.raw, target)))) ?? true;
      }
      const { messageId, threadRootId = null } = target;
      // The dialog opens with the focus on "Join", so a user who is typing could press it by accident. While they type,
      // `bringUp` only shows a notice that opens the dialog.
      bringUp(channel.name, () => dispatch(channelsActions.linkJoinOpened({ channel, messageId, threadRootId })));
      return true;
    } catch (failure) {
      if (!stillSignedIn()) return true;
      const isGone = toServerRefusal(failure).code === 'room_not_found';
      if (isGone) showToast('chat_link_no_access', 'error');
      else log.warn(LINKS_TAG, `channel read failed: ${describeFailure(failure)}`);
      return isGone;
    }
  };

/** Opens a room that isn't in the chat list. */
const openUnlisted =
  (target: ChatLinkTarget): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const bringUp = createViewOpener(getState);
    try {
      const room = await awaitView(chatService.getRoom(getState().auth.sessionId, target.roomId));
      if (!stillSignedIn()) return true;
      // Some servers return public channels to everybody, but their messages only to members. So the user is asked to
      // join.
      if (room?.joined === false) return await dispatch(openChannel(target, bringUp));
      if (!room) return false;
      return (await bringUp(roomDisplayName(room), () => dispatch(addAndOpenRoom(room, target)))) ?? true;
    } catch (failure) {
      if (!stillSignedIn()) return true;
      const { code } = toServerRefusal(failure);
      if (code === 'forbidden') return dispatch(openChannel(target, bringUp));
      if (code === 'room_not_found') showToast('chat_link_room_unavailable', 'error');
      else log.warn(LINKS_TAG, `room read failed: ${describeFailure(failure)}`);
      return code === 'room_not_found';
    }
  };

const open =
  (target: ChatLinkTarget): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    try {
      return (await dispatch(openListed(target))) || (await dispatch(openUnlisted(target)));
    } catch (failure) {
      log.warn(LINKS_TAG, `open failed: ${describeFailure(failure)}`);
      return false;
    }
  };

/** Links that are being opened, keyed by the IDs of the room, message and thread. */
const underWay = new Map<string, Promise<boolean>>();
atSessionEnd(() => underWay.clear());

/**
 * Opens the conversation of a link in the app. Resolves to false when the link must be opened in the browser instead.
 */
export const openChatTargetAsync =
  ({ roomId, messageId, threadRootId }: ChatLinkTarget): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (!AppNav.Get().openChatLinksInApp || !selectChatAppAccessible(getState())) return false;
    const key = [roomId, messageId, threadRootId].join();
    // A second click on the same link waits for the first request instead of sending another one.
    const opening = underWay.get(key) ?? dispatch(open({ roomId, messageId, threadRootId }));
    underWay.set(key, opening);
    try {
      return await opening;
    } finally {
      if (underWay.get(key) === opening) underWay.delete(key);
    }
  };
