/*
 * Supplies the click handlers for the conversation header and its menu. Most are wrapped in
 * `withChat` or `withRoom`, which read the store at the time of the click and hand the selected
 * chat to the handler. The handler then dispatches a thunk, opens a dialog or follows a link. The
 * handlers return nothing, so a caller can't wait for the result.
 */
import { type ChannelChange, openChannelConfirm, openConvertToChannel } from '../../../channels/changeChannel';
import { setTeamInfoTeamId, setTypeOfInfoPanel } from '../../../channels/teamInfo/teamInfoSlice';
import { updateChat } from '../../../chats/lifecycle/chatUpdates';
import { nameOfChat } from '../../../chats/store/chatDisplayName';
import { confirmDialogActions } from '../../../foundation/dialogs/confirmDialogActions';
import { lateBound } from '../../../foundation/lateBound';
import { decodeBasicEntities } from '../../../foundation/messageText/htmlEntities';
import type { AppDispatch, AppThunk, RootState } from '../../../foundation/store/store';
import { legalHoldsUrl } from '../../../foundation/utils/tenantLinks';
import { openTenantLink } from '../../../links/openTenantLink';
import { initUserProfileModal } from '../../../modals/userProfileModal';
import { navigationSliceActions } from '../../../navigation/navigationSlice';
import { toggleTeamInfoPanel } from '../../../navigation/panelThunks';
import { initgroupChatEditModal } from '../../../people/startChat/startChatDialogs';
import type { Chat } from '../../../server/chatAdapters/records';
import { refreshChatHistory } from '../../history/loadHistory';
import { copyRoomLinkAsync, roomLink } from '../../links/messageLinks';
import { autoTranslateRoomMessagesAsync } from '../../translation/autoTranslateRoomMessagesAsync';
import { showTranslations } from '../../translation/showTranslations';
import { unmuteConversationAsync } from './muteConversation';
import { openIncomingWebhooks } from './openIncomingWebhooks';

/** A chat that has a room on the server. Most actions of the header need the room's ID. */
type ShownRoom = Chat & { teamId: number };

const teamOf = ({ teamData }: RootState, chat: Chat) => teamData.teamById.get(chat.teamId);
/**
 * Prefers the name in the team record. Because of `||`, an empty team name also falls back to the
 * chat's name.
 */
const roomName = (state: RootState, chat: Chat) => decodeBasicEntities(teamOf(state, chat)?.name || chat.name);

/**
 * Opens or closes the panel with the members or files of a chat. In a direct chat, the members panel needs the other
 * person's ID instead of the room's.
 */
const openInfoPanel =
  (type: 'members' | 'files', { teamId, userId, isGroupChat }: Chat): AppThunk =>
  (dispatch) => {
    // Runs before the new type and room are stored, so the toggle still finds the previous panel's
    // values in the store.
    dispatch(toggleTeamInfoPanel(undefined, type));
    dispatch(setTypeOfInfoPanel(type));
    // For a group chat with room 12 the next dispatch gets (12, true, null). For a direct chat
    // with room 12 and person 8 it gets (12, false, 8) for files, but (null, false, 8) for
    // members.
    const roomId = type === 'files' || isGroupChat ? teamId : null;
    dispatch(setTeamInfoTeamId(roomId, isGroupChat, isGroupChat ? null : userId));
  };

const searchIn =
  (chat: ShownRoom): AppThunk =>
  (dispatch, getState) => {
    const state = getState();
    // The name depends on the chat, its team and the other person, each looked up at the time of
    // the click. It is stored with the room ID as the scope of the search.
    const name = nameOfChat(chat, teamOf(state, chat), state.peopleData.peopleById.get(chat.userId));
    dispatch(navigationSliceActions.toggleChatNavigationPanel(true));
    dispatch(lateBound.getChatsActions().setChatSearchScope(chat.teamId, name));
  };

/**
 * Returns the actions of the header and its menu. They always apply to the chat that is open at the time of the click.
 */
export function chatHeaderOperations(dispatch: AppDispatch) {
  // Turns `run` into a click handler. It dispatches a thunk only to get at `getState`, which makes
  // the current state available without a subscription. Arguments of the handler follow the chat
  // and the state: `changeChannel('archive')` calls `run(chat, state, 'archive')`.
  const withChat =
    <Extra extends unknown[]>(run: (chat: Chat, state: RootState, ...extra: Extra) => void) =>
    (...extra: Extra): void =>
      dispatch((_dispatch, getState) => {
        const state = getState();
        // When no chat is selected, or the selected one isn't in the store, the click does
        // nothing.
        const chat = state.chats.byId.get(state.navigation.selectedChatId);
        if (chat) run(chat, state, ...extra);
      });
  // Like `withChat`, but also ignores chats without a room ID. This check is what justifies the
  // cast to `ShownRoom`, so handlers that need a numeric `teamId` should use this wrapper.
  const withRoom = <Extra extends unknown[]>(run: (chat: ShownRoom, state: RootState, ...extra: Extra) => void) =>
    withChat<Extra>((chat, state, ...extra) => {
      if (chat.teamId) run(chat as ShownRoom, state, ...extra);
    });

  return {
    togglePin: withChat(({ id }) => void dispatch(lateBound.getChatsActions().togglePinUnPin(id))),
    handleUnmuteTeam: withRoom(({ teamId }) => void dispatch(unmuteConversationAsync(teamId))),
    search: withRoom((chat) => dispatch(searchIn(chat))),
    openMembers: withChat((chat) => dispatch(openInfoPanel('members', chat))),
    openFiles: withChat((chat) => dispatch(openInfoPanel('files', chat))),
    openPerson: withChat(({ userId, isGroupChat, isNoteToSelf }, { peopleData }) => {
      // Groups, the user's chat with themselves and people who aren't in the store have no profile
      // to open, so the click is ignored.
      const isKnown = !isGroupChat && !isNoteToSelf && peopleData.peopleById.has(userId);
      if (userId && isKnown) dispatch(initUserProfileModal(userId));
    }),
    onCopyChatLink: withRoom(({ teamId }) => void dispatch(copyRoomLinkAsync(teamId))),
    handleOpenChatInBrowser: withRoom(({ teamId }, { auth }) => {
      openTenantLink(roomLink(auth.domain, teamId), auth.sessionId ?? '');
    }),
    openLegalHolds: withChat((_chat, { auth }) => void openTenantLink(legalHoldsUrl(), auth.sessionId ?? '')),
    // This operation and the next two pass no chat along, so the thunks and the dialog have to
    // find out by themselves which one is meant.
    copyHistory: () => void dispatch(lateBound.getChatsActions().copyChatHistory()),
    refresh: () => void dispatch(refreshChatHistory()),
    markConvAsRead: () => void dispatch(confirmDialogActions.openMarkChatAsReadDialog()),
    handleDeleteMsgsUI: withChat(({ id }) => dispatch(updateChat({ id, isDeleteMsgsUIOn: true }))),
    translateMessages: withChat(({ id }, _state, isOn: boolean) => {
      // Switching off only changes what is shown. Switching on also starts the translation of the
      // messages.
      dispatch(showTranslations(id, isOn));
      if (isOn) void dispatch(autoTranslateRoomMessagesAsync(id));
    }),
    editGroup: withRoom(({ teamId }) => dispatch(initgroupChatEditModal('', teamId))),
    editChannel: withRoom((chat, state) => dispatch(initgroupChatEditModal(roomName(state, chat), chat.teamId))),
    leaveGroup: withRoom((chat, state) => {
      dispatch(confirmDialogActions.initLeaveGroupModal(chat.id, chat.teamId, roomName(state, chat)));
    }),
    deleteGroup: withRoom((chat, state) => {
      dispatch(confirmDialogActions.initTeamDeleteConfirmationModal(chat.id, chat.teamId, roomName(state, chat)));
    }),
    makePrivateChannel: withChat(({ teamId }) => dispatch(openConvertToChannel({ roomId: teamId }))),
    changeChannel: withChat((chat, state, kind: ChannelChange) => {
      // Only opens the confirmation for the given kind of change. The name is resolved here, so
      // the dialog shows the one that was current at the click.
      dispatch(openChannelConfirm(kind, { id: chat.id, teamId: chat.teamId, name: roomName(state, chat) }));
    }),
    openWebhooks: withRoom((chat, state) => {
      // An empty name is passed on as it is, because `name &&` prevents a lone '#'. The name
      // 'news' becomes '#news'.
      const name = roomName(state, chat);
      void dispatch(openIncomingWebhooks({ chatId: chat.id, roomId: chat.teamId, name: name && `#${name}` }));
    }),
  };
}

/**
 * Derived from the function, so a new operation is available to the menu components without a
 * second declaration.
 */
export type ChatHeaderOperations = ReturnType<typeof chatHeaderOperations>;
