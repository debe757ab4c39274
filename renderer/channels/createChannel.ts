/*
 * Holds the thunks behind the dialog for a new channel: opening and closing it, finding similar
 * channels, suggesting a picture, listing groups, and creating, opening or joining a channel. The
 * last three put the room in the store, close the dialog and then select the chat. After a wait,
 * they check that the user is still signed in before they touch the store or show a message.
 * Failures become an error in the dialog, a toast or an empty result, so callers don't have to
 * catch them.
 */
import { awaitView } from '../foundation/inputGuard/intendedTextField';
import { recordAutomaticMove } from '../foundation/inputGuard/pointerActivity';
import { lateBound } from '../foundation/lateBound';
import { log } from '../foundation/log/log';
import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { fillTemplate } from '../foundation/text/fillTemplate';
import { translator } from '../foundation/text/translator';
import { showToast } from '../foundation/utils/showToast';
import { createViewOpener } from '../navigation/createViewOpener';
import { selectChatId } from '../navigation/selectChatId';
import { toSimilarChannel } from '../server/chatAdapters/channelRows';
import { describeFailure, failureWords } from '../server/chatAdapters/failures';
import type { AvatarSuggestion } from '../server/chatAdapters/records';
import { eachOf, isPayload, textOrEmpty, trimmedText } from '../server/chatAdapters/valueRules';
import type { NewChannel } from '../server/chatService/channels';
import { chatService } from '../server/chatService/chatService';
import { requireResponse } from '../server/requireResponse';
import { askToJoin } from './askToJoin';
import { channelsActions } from './channelsSlice';
import { discardUnfinishedChannel } from './create/unfinishedChannel';
import { findChatIdByRoomId } from './findChatIdByRoomId';
import { makeChannelOnce } from './makeChannelOnce';

/**
 * Minimum number of letters in a name for which similar channels are searched. Shorter texts would match too many
 * names.
 */
const SHORTEST_SIMILAR = 3;

/**
 * Sequence number of the newest search. It also changes when the dialog opens or closes, so that late results are
 * ignored.
 */
let similarGeneration = 0;

export const openCreateChannel = (): AppThunk => (dispatch) => {
  similarGeneration += 1;
  dispatch(channelsActions.createOpened());
};

/**
 * Closing also deletes the kept form, so this runs after a success as well as when the user gives
 * up. A failed creation doesn't come here, and what the user entered is kept.
 */
export const closeCreateChannel = (): AppThunk => (dispatch) => {
  discardUnfinishedChannel();
  similarGeneration += 1;
  dispatch(channelsActions.createClosed());
};

export const similarChannelsAsync =
  (text: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const q = text.trim();
    // Counts up before the length is checked, so that a short text also makes a running search
    // outdated. If `ops` is being searched and the user deletes a letter, the list is emptied and
    // the late answer for `ops` is ignored.
    const asked = ++similarGeneration;
    if (q.length < SHORTEST_SIMILAR) {
      dispatch(channelsActions.similarLoaded({ q, channels: [] }));
      return;
    }
    const stillSignedIn = whileSignedIn(getState);
    // Both conditions can change during the request, so this is a function that is called after
    // the wait, on success and on failure.
    const isCurrent = () => asked === similarGeneration && stillSignedIn();
    try {
      const response = await chatService.similarChannels(getState().auth.sessionId, q);
      if (!isCurrent()) return;
      // Recorded before the list changes, because new rows move the fields below them without any
      // action by the user.
      recordAutomaticMove();
      dispatch(channelsActions.similarLoaded({ q, channels: eachOf(response?.channels, toSimilarChannel) }));
    } catch (failure) {
      if (!isCurrent()) return;
      log.warn('[channels/similar]', describeFailure(failure));
      // Similar channels are only a hint, so a failure empties the list and shows no error.
      // Otherwise the rows of an earlier name would stay.
      dispatch(channelsActions.similarLoaded({ q, channels: [] }));
    }
  };

/** Suggests a picture for the new channel. Null when there is no suggestion. */
export const suggestChannelAvatarAsync =
  (name: string, topic = ''): AppThunk<Promise<AvatarSuggestion | null>> =>
  async (_dispatch, getState) => {
    if (!name.trim()) return null;
    try {
      return await chatService.suggestChannelAvatar(getState().auth.sessionId, { name, topic });
    } catch (failure) {
      // A missing picture must not disturb the form, so the failure is logged and looks to the
      // caller like no suggestion.
      log.warn('[channels/avatarSuggestion]', describeFailure(failure));
      return null;
    }
  };

/** Tells the user if the server has not yet added the members of the selected group to the new channel. */
function showGroupNotice(sync: unknown, name: string, group: string): void {
  // Translates the server's state into a text key. `queued` and `failed` each have a text. A
  // missing state becomes the string `undefined`, which has none, so no toast appears.
  const key = { queued: 'chat_channel_group_adding', failed: 'chat_channel_group_add_later' }[String(sync)];
  if (key) showToast(fillTemplate(key, { name, group }), 'info');
}

/** Creates a channel and opens it. Returns false after an error, which the dialog shows. */
export const createChannelAsync =
  (request: NewChannel, groupName = ''): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    // Taken before the request, so that the check afterwards refers to the session in which the
    // user started it.
    const stillSignedIn = whileSignedIn(getState);
    dispatch(channelsActions.createStarted());
    try {
      const { name, isPublic, recipientGroupId, memberUserIds = [] } = request;
      // Null means that a group provides the members, and an empty array means that nobody was
      // selected. The comparison with `==` treats a missing group id like null.
      const people = recipientGroupId == null ? memberUserIds : null;
      const result = await dispatch(
        makeChannelOnce({ name, isPublic, people }, (token) => chatService.createChannel(token, request)),
      );
      if (!stillSignedIn()) return false;
      const room = result?.room;
      // A response without a usable room can't be opened, so it counts as an error even though the
      // request itself did not fail.
      if (!isPayload(room)) {
        dispatch(channelsActions.createFailed(translator.__('something_went_wrong')));
        return false;
      }
      // The room has to be in the store before its chat can be selected, and this call also
      // returns the chat's id.
      const chatId = dispatch(lateBound.getChatsActions().upsertRoom(room));
      dispatch(closeCreateChannel());
      if (chatId) dispatch(selectChatId(chatId));
      const photoError = trimmedText(result?.photo_error);
      // The channel exists even if its photo was not accepted. This is therefore a warning, and
      // the function still returns true.
      if (photoError) showToast(photoError, 'warning');
      if (request.recipientGroupId) {
        // The name in the server's answer comes first, and the requested name is used if that one
        // is empty.
        showGroupNotice(result?.members_sync, textOrEmpty(room.name) || request.name, groupName);
      }
      return true;
    } catch (failure) {
      // After a sign-out the error concerns nobody on the screen, so it is neither logged nor
      // shown.
      if (!stillSignedIn()) return false;
      log.warn('[channels/create]', describeFailure(failure));
      dispatch(channelsActions.createFailed(failureWords(failure)));
      return false;
    }
  };

/** Opens a channel of which the user is already a member. */
export const openChannelAsync =
  (roomId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    // Shared by both paths below, so that a known room and a loaded one close the dialog and
    // select the chat in the same order.
    const open = (chatId: string) => {
      dispatch(closeCreateChannel());
      dispatch(selectChatId(chatId));
    };
    const known = findChatIdByRoomId(getState(), roomId);
    // A room that is already in the store is opened at once, without a request.
    if (known) return open(known);
    const stillSignedIn = whileSignedIn(getState);
    const bringUp = createViewOpener(getState);
    try {
      const room = requireResponse(await awaitView(chatService.getRoom(getState().auth.sessionId, roomId)));
      if (!stillSignedIn()) return;
      const chatId = dispatch(lateBound.getChatsActions().upsertRoom(room));
      // Opening goes through `bringUp` because the user may have turned to something else while
      // the room was loading. The dialog stays open until `open` is called.
      if (chatId) bringUp(textOrEmpty(room.name), () => open(chatId));
    } catch (failure) {
      if (!stillSignedIn()) return;
      log.warn('[channels/open]', describeFailure(failure));
      // Shown as a toast, because this thunk never put the dialog into its started state.
      showToast(failureWords(failure), 'error');
    }
  };

/** Joins an existing channel and opens it. */
export const joinSimilarChannelAsync =
  (roomId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    // Joining uses the same started and failed states as creating, so the dialog shows its errors
    // in the same place.
    dispatch(channelsActions.createStarted());
    try {
      const response = await askToJoin(getState().auth.sessionId, roomId);
      if (!stillSignedIn()) return;
      const taken = isPayload(response?.room) ? dispatch(lateBound.getChatsActions().upsertRoom(response.room)) : null;
      // If the answer has no usable room, or storing it gave no chat id, the chat is looked up
      // among those already in the store. If that fails too, the dialog closes and no chat is
      // selected.
      const chatId = taken ?? findChatIdByRoomId(getState(), roomId);
      dispatch(closeCreateChannel());
      if (chatId) dispatch(selectChatId(chatId));
    } catch (failure) {
      if (!stillSignedIn()) return;
      log.warn('[channels/join-similar]', describeFailure(failure));
      dispatch(channelsActions.createFailed(failureWords(failure)));
    }
  };

export interface ChannelGroup {
  id: number;
  name: string;
}

export interface ChannelGroups {
  groups: ChannelGroup[];
  hasMore: boolean;
  /**
   * Text for the user when the search failed, otherwise null. It tells a failure from a search
   * that found nothing, since `groups` is empty in both cases.
   */
  error: string | null;
}

/**
 * Accepts a group only with a positive, finite id and a name. An id of `'12'` with the name
 * `Stores` gives the number 12, while `'abc'` becomes NaN and is rejected, as are 0 and an empty
 * name. A value that is not an object is read as an empty one and also gives null.
 */
function toGroup(value: unknown): ChannelGroup | null {
  const { id, name } = isPayload(value) ? value : {};
  const group = { id: Number(id), name: textOrEmpty(name) };
  return Number.isFinite(group.id) && group.id > 0 && group.name ? group : null;
}

/** Lists the groups of the company's directory that can provide a channel's members. */
export const listChannelGroupsAsync =
  (text: string): AppThunk<Promise<ChannelGroups>> =>
  async (_dispatch, getState) => {
    try {
      const response = requireResponse(await chatService.listChannelGroups(getState().auth.sessionId, text));
      return { groups: eachOf(response.groups, toGroup), hasMore: Boolean(response.has_more), error: null };
    } catch (failure) {
      log.warn('[channels/groups]', describeFailure(failure));
      // The failure is returned as part of the result instead of being thrown, so the group field
      // can show it and offer the list again later.
      return { groups: [], hasMore: false, error: failureWords(failure) };
    }
  };
