/*
 * Carries out the entry that the user has chosen in a message's menu. `handleMenuAction` finds the
 * effect by the action's name and calls it with a context read from the store, the choice and the
 * callbacks of the row. An effect either acts at once or returns a Redux action or thunk, which is
 * then dispatched. Effects wrapped in `withAddress` do nothing until the message has its server
 * ID. Opening threads, jumping to quoted messages, reacting and downloading are exported too, so
 * they can be used without a menu choice.
 */
import { isAction } from '@reduxjs/toolkit';
import type { MessageNoteSource } from '../../aiNotepad/fromChat/messageToNoteContent';
import { askInChatAsync } from '../../askAi/chat/askInChatAsync';
import { summarizeThreadAsync } from '../../askAi/chat/summarizeForAllAsync';
import { askAiAboutMessage } from '../../askAi/dock/openAskAiDockFocused';
import { selectCurrentUserId } from '../../auth/authSelectors';
import { openBackupDialogForMessage } from '../../composer/backup/backupActions';
import { updateChatDraft } from '../../composer/drafts/updateChatDraft';
import { focusComposer } from '../../composer/focus/focusComposer';
import { setReplyMessageBody } from '../../composer/send/draftActions';
import { returnFailedMessage } from '../../composer/send/returnFailedMessage';
import { openDrivePicker } from '../../drive/chat/openDrivePicker';
import { toPickerFile } from '../../drive/chat/toPickerFile';
import { lateBound } from '../../foundation/lateBound';
import { messageToEditorHtml } from '../../foundation/messageText/editorHtml';
import { platform } from '../../foundation/platform/platform';
import type { AppThunk } from '../../foundation/store/store';
import { toMessageId } from '../../foundation/utils/chatIds';
import { openInBrowser } from '../../foundation/utils/openInBrowser';
import { downloadAttachment } from '../../media/downloadAttachment';
import { openAddToNote } from '../../modals/addToNoteModal';
import { openEditMessageModal } from '../../modals/editMessageModal';
import { getLocalPref } from '../../preferences/localPref';
import { startClipReplyAsync } from '../../screencapture/requests/startClipReplyAsync';
import type { Attachment, Message } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomKinds';
import { openTaskComposer } from '../../tasks/openTaskComposer';
import { openThreadPanel } from '../../threads/openThreadPanel';
import { replayCelebration } from '../celebrations/replayCelebration';
import { removeLinkPreviewAsync } from '../changes/linkPreviews';
import { openForwardDialog } from '../forward/forwardMessage';
import { jumpToMessageInChat, jumpToServerMessageInChat } from '../history/jumpToMessage';
import { copyMessageLinkAsync } from '../links/messageLinks';
import { togglePinAsync } from '../pins/pinMessages';
import { addReactionAsyncTarnis, removeReactionAsyncTarnis } from '../reactions/messageReactions';
import { type MessageAddress, markUnreadAsync } from '../reading/markUnreadAsync';
import { editRequestOf } from '../row/editing/editRequestOf';
import { type MessageActionContext, messageActionContext } from '../row/messageActionContext';
import { messagePlainText } from '../text/messageText';
import { translationRequestId } from '../translation/autoTranslateRoomMessagesAsync';
import { sendForTranslation } from '../translation/sendForTranslation';
import { copyMessage } from './copyMessage';
import type { MenuChoice } from './messageContextMenu';
import { messageServerIds, replyQuote } from './messageDrafts';
import { isChatDisabledForMessaging } from './messageMenuFlags';
import { askAiThreadRootId, replyTargetId } from './messageRules';
import { notepadSource } from './notepadSource';
import { taskDraft } from './taskDraft';

/** Menu actions that need the message's row or the list around it. */
interface RowHandles {
  openReactionPicker: () => void;
  requestDelete: (message: Message) => void;
}

/** Performs the action of a menu entry. If it returns a Redux action or a thunk, this is dispatched. */
type Effect = (scene: MessageActionContext, choice: MenuChoice, row: RowHandles) => unknown;

/** Wraps menu actions that need the message's ID on the server. Until the message has been sent, they do nothing. */
const withAddress =
  (effect: (address: MessageAddress, scene: MessageActionContext, choice: MenuChoice) => unknown): Effect =>
  (scene, choice) => {
    // Null also when the chat has no `teamId`, so a wrapped effect can rely on both IDs. The row's
    // callbacks aren't passed on to it.
    const address = messageServerIds(scene);
    return address ? effect(address, scene, choice) : undefined;
  };

/**
 * In a channel, a reply belongs in the thread, so the thread is opened. In other chats, the
 * message is quoted in the composer.
 */
const reply: Effect = (scene) => {
  if (isChannelChat(scene.chat)) return openThreadOf(scene.msg);
  // The menu's `canReply` flag checks this as well. Here it keeps the composer untouched if the
  // effect runs anyway.
  if (isChatDisabledForMessaging(scene)) return;
  focusComposer({ afterDraft: true });
  return setReplyMessageBody(replyQuote(scene.msg), scene.chat.id);
};

/** Puts the text of a message into the composer, below an existing draft, so that the user can send it again. */
const resend: Effect = (scene) => {
  const { msg, chat, person } = scene;
  if (isChatDisabledForMessaging(scene) || !chat.id) return;
  // A failed message is handed back by its ID, so that its files return too. The code below
  // carries over only the text of a sent message.
  if (msg.isSendFailed) return returnFailedMessage(chat.id, msg.id);
  focusComposer({ afterDraft: true });
  const html = messageToEditorHtml(msg, person.mention);
  // The draft `Hi` and the text `Bye` give `Hi<br>Bye`. An empty draft gets no leading line break.
  return updateChatDraft(chat.id, (written) => (written ? `${written}<br>${html}` : html));
};

/**
 * Falls back to the single `attachment` when the list is empty. That one may have no ID or URL, so
 * both callers skip files that lack what they need.
 */
const filesOf = ({ attachments, attachment }: Message): Partial<Attachment>[] =>
  attachments.length > 0 ? attachments : [attachment];

/** Downloads one file of a message, or all its files. Skips files that are already being downloaded. */
export const downloadFiles = (
  { msg, sessionId, downloads }: MessageActionContext,
  only?: Partial<Attachment>,
): void => {
  for (const file of only ? [only] : filesOf(msg)) {
    const { id: fileId, name, downloadUrl, apiDownloadPath, previewUrl1, previewUrl2 } = file;
    // `downloads` is keyed by file ID. A file without an ID can't be found there, so it is
    // downloaded whenever it has a URL.
    if (!downloadUrl || (fileId && Object.hasOwn(downloads, fileId))) continue;
    const mainImage = previewUrl2 || previewUrl1;
    downloadAttachment({ id: msg.id, fileId, name, downloadUrl, apiDownloadPath, mainImage, sessionId });
  }
};

const saveToDrive: Effect = ({ msg }) => {
  // Drops files whose ID is null or undefined, but would keep an ID of 0.
  const files = filesOf(msg).filter(({ id }) => id != null);
  // Returns undefined, which `handleMenuAction` doesn't dispatch, so no empty picker is opened.
  if (!msg.serverId || files.length === 0) return undefined;
  return openDrivePicker({ kind: 'save', messageId: String(msg.serverId), files: files.map(toPickerFile) });
};

export const openThreadOf =
  (msg: Message): AppThunk =>
  (dispatch, getState) => {
    // The chat is read when the thunk runs, so callers need to pass only the message.
    const { chat } = messageActionContext(getState(), msg);
    const address = messageServerIds({ msg, chat });
    // A message that hasn't been sent has no address, and then no thread is opened.
    if (!address || !chat.id) return;
    void dispatch(openThreadPanel({ chatId: chat.id, roomId: address.roomId, messageServerId: address.serverId }));
  };

/** Scrolls to the message to which `msg` replies. For a thread reply in a channel, opens the thread instead. */
export const openQuoted =
  (msg: Message): AppThunk =>
  (dispatch, getState) => {
    const { chat } = messageActionContext(getState(), msg);
    const { repliedMsg, inThread } = msg;
    if (!chat.id || !repliedMsg) return;
    // The order matters: a thread reply in a channel opens the thread even if the quoted message
    // has an ID to jump to.
    if (inThread && isChannelChat(chat)) dispatch(openThreadOf(msg));
    else if (repliedMsg.id) void dispatch(jumpToServerMessageInChat(chat.id, repliedMsg.id));
    else if (repliedMsg.createdAt && chat.teamId) {
      // Without a server ID, the quoted message is located by an ID made from the room and its
      // creation time.
      void dispatch(jumpToMessageInChat(chat.id, toMessageId(chat.teamId, repliedMsg.createdAt)));
    }
  };

/**
 * Adds or removes one reaction of the current user. Both directions take the same arguments, so
 * only the thunk differs.
 */
export const react =
  (msg: Message, reaction: string, action: 'add' | 'remove'): AppThunk =>
  (dispatch, getState) => {
    const userId = selectCurrentUserId(getState());
    // The room comes from the message itself and not from the selected chat. Without it, nothing
    // is sent.
    if (!msg.teamId) return;
    const change = action === 'add' ? addReactionAsyncTarnis : removeReactionAsyncTarnis;
    void dispatch(change({ messageId: msg.id, userId, reaction, roomId: msg.teamId }));
  };

/** Loads the notepad's code only now, because most users never save a message to the notepad. */
const saveToNotepad =
  (source: MessageNoteSource): AppThunk<Promise<unknown>> =>
  async (dispatch) => {
    // `source` was already built when the entry was chosen, so the wait for this import doesn't
    // change which content is saved.
    const { saveMessageToNotepadAsync } = await import('../../aiNotepad/fromChat/saveMessageToNotepadAsync');
    return dispatch(saveMessageToNotepadAsync(source));
  };

/**
 * `save(true)` and `save(false)` run while this module loads, but `getChatsActions` is called only
 * when the entry is chosen. The chat actions therefore don't have to be available at load time.
 */
const save = (isSaved: boolean) =>
  withAddress((address) => lateBound.getChatsActions().toggleSavedAsync({ ...address, save: isSaved }));
/**
 * Passes the wanted state, so `pin` and `unpin` can share one thunk.
 */
const pin = (isPinned: boolean) => withAddress((address) => togglePinAsync({ ...address, pin: isPinned }));

/**
 * Shows a summary of the discussion in the Ask AI panel, where only this user sees it. If this panel isn't available,
 * the summary is posted in the chat for everyone.
 */
const summarize = withAddress(({ roomId: room, serverId: messageId }, scene) => {
  const { chat, askAiBesideChat } = scene;
  const rootId = replyTargetId(scene);
  const roomId = Number(room);
  // Without a message to start the discussion from, there is nothing to summarize.
  if (!rootId) return;
  if (!askAiBesideChat) return summarizeThreadAsync({ roomId, threadRootId: rootId });
  // In a channel, the summary covers the thread under `rootId`. In other chats there is no thread
  // root, so the ID of the chosen message is passed instead.
  const place = isChannelChat(chat) ? { threadRootId: rootId } : { threadRootId: null, messageId };
  return askInChatAsync({ verb: 'summarize', roomId, ...place });
});

/**
 * Passes the chosen message and its thread root separately. An empty author name becomes null.
 */
const askAbout = withAddress(({ roomId, serverId: messageId }, scene) =>
  askAiAboutMessage({
    roomId: Number(roomId),
    messageId,
    threadRootId: askAiThreadRootId(scene),
    authorName: scene.author.name || null,
  }),
);

/** Keyed by menu action. Features that work with messages add their actions here. */
const effects: Record<string, Effect> = {
  // Opens the thread directly, without the check for a channel that `reply` makes.
  reply_in_thread: ({ msg }) => openThreadOf(msg),
  reply,
  reply_with_clip: withAddress(({ roomId, serverId }, { chat }) =>
    startClipReplyAsync({
      roomId: Number(roomId),
      parentMessageId: serverId,
      ...(chat.name && { roomName: chat.isGroupChat ? `#${chat.name}` : chat.name }),
      inThread: true,
    }),
  ),
  // Together with `delete`, the only effect that uses the row, because the reaction picker belongs
  // to the row and not to the store.
  add_reaction: (_scene, _choice, row) => row.openReactionPicker(),
  save: save(true),
  unsave: save(false),
  remind: withAddress((address, _scene, { preset }) =>
    preset ? lateBound.getChatsActions().remindMessageAsync({ ...address, preset }) : undefined,
  ),
  remind_custom: withAddress((address) => lateBound.getChatsActions().openReminderDialogAsync(address)),
  pin: pin(true),
  unpin: pin(false),
  forward: withAddress((address, { msg, author }) =>
    openForwardDialog({ ...address, preview: messagePlainText(msg), authorName: author.name }),
  ),
  copy_message: ({ msg }) => copyMessage(msg),
  copy_link: withAddress((address, { msg }) => copyMessageLinkAsync({ ...address, permalink: msg.permalink })),
  mark_unread: withAddress((address) => markUnreadAsync(address)),
  translate: ({ msg, chat }) => {
    // The message's own chat ID takes precedence over the one from the context. The empty string
    // only stands in when both are missing.
    const id = translationRequestId(msg.chatId ?? chat.id ?? '', msg.id);
    return sendForTranslation({ id, text: msg.message, announce: true });
  },
  replay_animation: ({ msg }) => replayCelebration(msg.message, 'conversation'),
  // The arrow function is needed. Effects are called with the choice as their second argument,
  // which `downloadFiles` would take for the single file to download.
  download_attachment: (scene) => downloadFiles(scene),
  save_to_drive: saveToDrive,
  open_file_location: ({ msg }) =>
    platform.ipc.send('openDownloadFolder', { directory: getLocalPref().downloadFolder, msgId: msg.id }),
  // Without a link, this gives a falsy value, which isn't dispatched.
  open_in_web: ({ msg }) => msg.attachment.mlink && openInBrowser(msg.attachment.mlink),
  resend,
  create_task: (scene) => openTaskComposer(taskDraft(scene)),
  // `notepadSource` runs here, before the notepad's code is loaded.
  save_to_notepad: (scene) => saveToNotepad(notepadSource(scene)),
  add_to_note: (scene) => openAddToNote(notepadSource(scene)),
  summarize_thread: summarize,
  ask_ai_about_message: askAbout,
  edit: ({ msg }) => openEditMessageModal(editRequestOf(msg, { inline: true })),
  remove_link_preview: withAddress((address) => removeLinkPreviewAsync(address)),
  choose_backup: withAddress((address, { msg, chat }) =>
    chat.id ? openBackupDialogForMessage({ ...address, chatId: chat.id, note: msg.escalation ?? null }) : undefined,
  ),
  // Only hands the message to the row, whose callback decides what happens next.
  delete: ({ msg }, _choice, row) => row.requestDelete(msg),
};

/**
 * The context is built when the entry is chosen, not when the menu was opened, so changes to the
 * store in between are taken into account. The message itself is the one that the caller passes.
 */
export const handleMenuAction =
  (msg: Message, choice: MenuChoice, row: RowHandles): AppThunk =>
  (dispatch, getState) => {
    // Checks own properties only. A name such as `constructor` would otherwise find an inherited
    // function, which would then be called.
    if (!Object.hasOwn(effects, choice.action)) return;
    const given = effects[choice.action]?.(messageActionContext(getState(), msg), choice, row);
    // A function is taken for a thunk, and an object that `isAction` accepts is dispatched as an
    // action. Other results, such as undefined, are dropped.
    if (typeof given === 'function' || isAction(given)) dispatch(given as AppThunk);
  };
