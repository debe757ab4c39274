import { selectCurrentUserId } from '../../auth/authSelectors';
import { makeChannelOnce } from '../../channels/makeChannelOnce';
import { memberIdsOf } from '../../channels/memberIdsOf';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { navigationActionTypes } from '../../foundation/navigationActionTypes';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import { resetStartChatModal, startChatModalActionTypes as types } from '../../modals/startChatModal';
import { describeFailure, failureWords, toServerRefusal } from '../../server/chatAdapters/failures';
import type { PermissionCodes } from '../../server/chatAdapters/records';
import { isGroupRoom, roomDisplayName } from '../../server/chatAdapters/roomKinds';
import { toPermissionCodes } from '../../server/chatAdapters/toPermissionCodes';
import { isPayload, nonBlankOrNull, type Payload } from '../../server/chatAdapters/valueRules';
import { getRoom, startChat } from '../../server/chatService/rooms';
import type { Token } from '../../server/chatService/serviceAnswers';
import { handleCommonErr } from '../../server/handleCommonErr';
import { getPeopleDataAsync } from '../loadPeople';
import { showUnusedAddresses } from '../picker/showUnusedAddresses';
import { groupSettingsOf } from './groupChatSettingsTable';
import { toggleCreateGroupChatModal } from './startChatDialogs';

const TAG = '[StartModels Action createConversationAsync]';

export interface StartChatRequest extends PermissionCodes {
  add_member_ids: readonly string[];
  /**
   * IDs of groups and channels whose members are added to the conversation. A single one, without other people or a
   * name, is opened itself.
   */
  group_ids: readonly string[];
  /** Typed email addresses that belong to no colleague. The user is told that these are left out. */
  member_email_ids: readonly string[];
  /** Name of the conversation. With a name and several people, it becomes a private channel. */
  name?: string;
  /** Creates a new conversation even if there is already one with the same people. */
  create_new_conv_always?: boolean;
  /** Room settings that were imported together with a list of members. */
  import_settings?: object;
  photo_signed_id?: string;
}

interface StartedChat {
  new_conversation: boolean;
  is_group: 'true' | 'false';
  id: string;
  other_user_id: string | null;
  name: string;
  /** Error message when the conversation was created but its photo could not be saved. */
  photo_error: string | null;
  room: Payload;
}

const toIds = (values: readonly unknown[]): number[] => values.map(Number).filter(Boolean);

/** Returns the IDs of the chosen people and of all members of the chosen groups, except for the user. */
async function peopleOf({ add_member_ids, group_ids }: StartChatRequest, ownId: number, token: Token) {
  const groupIds = toIds(group_ids);
  const members = await Promise.all(groupIds.map((roomId) => memberIdsOf(token, roomId)));
  const people = new Set([...toIds(add_member_ids), ...members.flat()]);
  people.delete(ownId);
  if (groupIds.length > 0 && people.size < 2) {
    throw { error: { code: 'validation_error', message: translator.__('chat_start_needs_two_people') } };
  }
  return [...people];
}

/** Requests a conversation from the server, which returns an existing one or creates it. */
const startRoom =
  (request: StartChatRequest): AppThunk<ReturnType<typeof startChat>> =>
  async (dispatch, getState) => {
    const { sessionId } = getState().auth;
    const people = await peopleOf(request, Number(selectCurrentUserId(getState())), sessionId);
    const settings = { ...toPermissionCodes(request.import_settings), ...groupSettingsOf(request) };
    const { name, create_new_conv_always: isAlwaysNew, photo_signed_id: photo } = request;
    const post = (token: Token) => startChat(token, people, name, isAlwaysNew, settings, photo);
    // With a name, the server creates a channel, and `makeChannelOnce` prevents a retry from creating a second one.
    // Without a name, a retry is safe unless `isAlwaysNew` is set, because the server finds the existing group by its
    // members.
    return name?.trim() ? dispatch(makeChannelOnce({ name, isPublic: false, people }, post)) : post(sessionId);
  };

const createConversationAjax =
  (request: StartChatRequest): AppThunk<Promise<StartedChat>> =>
  async (dispatch, getState) => {
    const { add_member_ids: people, group_ids: groups, name, create_new_conv_always: isAlwaysNew } = request;
    // A group or channel that is chosen alone is opened itself. Otherwise, its members would get a new group.
    const isOneRoom = groups.length === 1 && people.length === 0 && !name?.trim() && !isAlwaysNew;
    const response = isOneRoom
      ? { room: await getRoom(getState().auth.sessionId, Number(groups[0])) }
      : await dispatch(startRoom(request));
    const room = response?.room;
    if (!isPayload(room)) throw new Error('no answer');
    return {
      new_conversation: Boolean(response?.created),
      is_group: isGroupRoom(room.room_type, room) ? 'true' : 'false',
      id: String(room.id),
      other_user_id: room.other_user_id ? String(room.other_user_id) : null,
      name: roomDisplayName(room),
      photo_error: nonBlankOrNull(response?.photo_error),
      room,
    };
  };

/** Returns the error message to show when a conversation could not be started. */
function wordsFor(failure: unknown, request: StartChatRequest): string {
  const { code, message } = toServerRefusal(failure);
  // Errors from the server are plain objects. An `Error` means that there was no response.
  if (failure instanceof Error) return translator.__('chat_start_unreachable');
  if (code !== 'feature_disabled' || message) return failureWords(failure);
  const { add_member_ids: people, group_ids: groups, member_email_ids: addresses } = request;
  const isGroup = groups.length > 0 || people.length + addresses.length > 1;
  return translator.__(isGroup ? 'group_chat_creation_disabled' : 'one_to_one_chat_unavailable');
}

const open =
  ({ is_group: isGroup, id, other_user_id: userId, room }: StartedChat): AppThunk =>
  (dispatch, getState) => {
    const { upsertRoom, openChat } = lateBound.getChatsActions();
    dispatch(upsertRoom(room));
    if (isGroup === 'true') {
      dispatch(openChat(id, true));
      return;
    }
    if (!userId) return;
    if (!getState().peopleData.peopleById.has(userId)) void dispatch(getPeopleDataAsync(userId));
    dispatch(openChat(userId, false));
  };

/**
 * Opens a conversation with the chosen people, and creates it if it doesn't exist. If `isAwaited` returns false after
 * the response, the user is busy with something else, so the conversation is only added to the chat list.
 */
export const createConversationAsync =
  (
    request: StartChatRequest,
    onSuccess?: () => void,
    onFailure?: (message: string) => void,
    isAwaited = () => true,
  ): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const addresses = request.member_email_ids;
    if (addresses.length > 0) {
      log.warn('[StartModals/createConversation] member_email_ids are not supported by start_chat and were ignored', {
        count: addresses.length,
      });
    }
    const tellOfAddresses = () => addresses.length > 0 && showUnusedAddresses(addresses);
    if (addresses.length > 0 && request.add_member_ids.length + request.group_ids.length === 0) {
      tellOfAddresses();
      return;
    }
    const stillSignedIn = whileSignedIn(getState);
    dispatch({ type: types.SET_IS_PROCESSING_SUBMIT, bool: true });
    try {
      const started = await dispatch(createConversationAjax(request));
      if (!stillSignedIn()) return;
      if (!isAwaited()) {
        dispatch(lateBound.getChatsActions().upsertRoom(started.room));
        return;
      }
      onSuccess?.();
      tellOfAddresses();
      if (started.photo_error) showToast(started.photo_error, 'warning');
      dispatch(resetStartChatModal());
      dispatch(toggleCreateGroupChatModal(false));
      // Clears the search in the chat list, because it could hide the new conversation.
      if (getState().chats.chatSearchString) dispatch(lateBound.getChatsActions().clearChatSearch());
      dispatch(open(started));
    } catch (failure) {
      if (!stillSignedIn()) return;
      log.error('[StartModals/actions] createConversationAsync', describeFailure(failure));
      const message = wordsFor(failure, request);
      if (!toServerRefusal(failure).code) dispatch(handleCommonErr(failure, TAG));
      if (!isAwaited()) return;
      if (onFailure) onFailure(message);
      else dispatch(handleCommonErr({ error: message, errorType: navigationActionTypes.PEOPLE_CHAT_CREATOR }, TAG));
    } finally {
      if (stillSignedIn() && isAwaited()) dispatch({ type: types.SET_IS_PROCESSING_SUBMIT, bool: false });
    }
  };
