/*
 * Connects the composer to the store: `mapSendBarState` supplies what it shows, and `commands`
 * what it can do. The store changes far more often than the composer needs to render, so the chat
 * and the upload progress pass through small caches that return the earlier object while the
 * content is equal. These caches belong to the module and hold one result each, that of the chat
 * selected last.
 */
import { type ConnectedProps, connect, shallowEqual } from 'react-redux';
import { selectAckRefusal } from '../channels/channelsSelectors';
import { updateChat } from '../chats/lifecycle/chatUpdates';
import { noticeActions } from '../foundation/dialogs/noticeActions';
import { lateBound } from '../foundation/lateBound';
import type { AppThunk, RootState } from '../foundation/store/store';
import { toggleImageViewerModal } from '../modals/imageViewerModal';
import { selectRealtimeUnavailable } from '../realtime/state/tarnisRealtimeSelectors';
import type { AttachmentRules, Chat } from '../server/chatAdapters/records';
import { selectComposerBackup } from './composerSelectors';
import { scheduleDraftSave } from './drafts/serverDrafts';
import { appendToDraft } from './drafts/updateChatDraft';
import {
  changeStylesMentions,
  getMentionsSuggestionsListAsync,
  showMentionsSuggestions,
} from './mentions/mentionsSuggestionsActions';
import { mapMentionState } from './mentions/useMentionWiring';
import { sendBarActions } from './send/sendBarActions';
import { sendWritten } from './send/sendWritten';
import { runSlashCommand } from './slash/runSlashCommand';
import { saveTypedSoon } from './unsent/savedDrafts';
import { fileUploadActions, selectChatMediaProgress } from './uploads/fileUploadActions';
import { cancelUploadsOf } from './uploads/uploadChatMediaAsync';

/**
 * A field that the composer reads has to be listed here: the list sets both the type of its chat
 * and the changes that reach it. `satisfies` rejects names that `Chat` doesn't have.
 */
const chatFields = [
  'id',
  'name',
  'teamId',
  'isGroupChat',
  'isChannel',
  'roomType',
  'convSubType',
  'isNoteToSelf',
  'canSendImportantMsg',
  'canRequestReadReceipt',
  'canUploadFile',
  'ackRestriction',
  'readReceiptRestriction',
  'messageBody',
  'multimediaMessageBody',
  'replyMessageBody',
  'isBottomScroll',
  'isShowNewMessageText',
  'lastTypingEvent',
] as const satisfies readonly (keyof Chat)[];

export type ComposerChat = Pick<Chat, (typeof chatFields)[number]>;

/**
 * The chat as the store had it at the last call. It is compared by identity, which spares the
 * copying below when nothing in the chat has changed.
 */
let lastChat: Chat | undefined;
/**
 * The copy that was handed out last. It is replaced only when a listed field differs.
 */
let shownChat: ComposerChat | undefined;

/** Returns the same object until one of `chatFields` changes, so that new messages don't render the composer again. */
function selectComposerChat({ chats, navigation }: RootState): ComposerChat | undefined {
  const chat = chats.byId.get(navigation.selectedChatId);
  if (chat === lastChat) return shownChat;
  lastChat = chat;
  const picked = chat && (Object.fromEntries(chatFields.map((field) => [field, chat[field]])) as ComposerChat);
  // Field values are compared by identity, so a new `multimediaMessageBody` array counts as a
  // change even with the same items. If only an unlisted field changed, the new copy is dropped
  // and the earlier one returned. Without a selected chat both may be undefined, which counts as
  // equal.
  if (!shallowEqual(picked, shownChat)) shownChat = picked;
  return shownChat;
}

const selectMediaProgress = (state: RootState) => selectChatMediaProgress(state, state.navigation.selectedChatId);
let mediaProgress: ReturnType<typeof selectMediaProgress>;

/**
 * Equal progress in a new object gives the earlier object, so it causes no render.
 */
function selectShownProgress(state: RootState) {
  const progress = selectMediaProgress(state);
  if (!shallowEqual(progress, mediaProgress)) mediaProgress = progress;
  return mediaProgress;
}

/**
 * `connect` compares these props one by one by identity, so an object built anew here would render
 * the composer on every store change. `draftHandoffTick` is 0 unless the handoff is for the
 * selected chat: a handoff to another chat with tick 3 still gives 0. The mention state is spread
 * last and would win over a prop of the same name.
 */
function mapSendBarState(state: RootState) {
  const { navigation, sendBar, auth, peopleData, composer } = state;
  const { selectedChatId, isOnline } = navigation;
  const { conf } = auth;
  return {
    chat: selectComposerChat(state),
    selectedChatId,
    isOnline,
    isImportantMsg: sendBar.isImportantMsg,
    isReadReceipt: sendBar.isReadReceipt,
    allowFileUploads: conf.AllowFileUploads,
    readReceiptRequestsEnabled: conf.ReadReceiptRequestsEnabled,
    importantMessagesEnabled: conf.ImportantMessagesEnabled,
    typingIndicatorEnabled: conf.TypingIndicatorEnabled,
    maxAttachmentSizeMb: conf.MaxAttachmentSizeMb,
    maxVideoAttachmentSizeMb: conf.MaxVideoAttachmentSizeMb,
    attachmentRules: conf.AttachmentRules as AttachmentRules | null,
    videoFileUploadLimit: conf.videoFileUploadLimit,
    currentUser: peopleData.peopleById.get(auth.currentUserId),
    chatMediaProgress: selectShownProgress(state),
    fileUpload: state.fileUpload[selectedChatId],
    messagingDown: selectRealtimeUnavailable(state),
    serverDown: state.common.serverDown,
    indicatorSetting: state.chats.indicatorSetting,
    ackRefusal: selectAckRefusal(state),
    composerBackup: selectComposerBackup(state, selectedChatId),
    draftHandoffTick: composer.draftHandoff?.chatId === selectedChatId ? composer.draftHandoff.tick : 0,
    ...mapMentionState(state),
  };
}

/**
 * The chat actions are looked up when the command runs, not when this module loads.
 */
const refreshChatHistory = (): AppThunk<Promise<unknown>> => async (dispatch) =>
  dispatch(lateBound.getChatsActions().refreshChatHistory());

/**
 * `connect` wraps each of these in `dispatch`, so the composer calls them as plain functions and
 * gets back what a thunk returns.
 */
const commands = {
  ...sendBarActions,
  appendToDraft,
  saveTypedSoon,
  scheduleDraftSave,
  dialogue: noticeActions.dialogue,
  cancelUploads: fileUploadActions.cancelUploads,
  cancelUploadsOf,
  refreshChatHistory,
  updateChat,
  toggleImageViewerModal,
  showMentionsSuggestions,
  changeStylesMentions,
  getMentionsSuggestionsListAsync,
  sendWritten,
  runSlashCommand,
};

export const connectSendBar = connect(mapSendBarState, commands);
/**
 * Derived from the state and the commands above, so a prop added there reaches the component's
 * type without a second list.
 */
export type SendBarProps = ConnectedProps<typeof connectSendBar>;
