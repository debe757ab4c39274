/*
 * Gives messages in a thread a reduced form of the conversation's message menu and carries out
 * what the user picks there. A thread message is first turned into a conversation `Message`,
 * because the shared menu code works on that type. The menu is then built from the conversation's
 * own flags, cut down to the entries listed in `inThreads`. Choices that need thread-specific
 * handling are dealt with here, and the rest go to the conversation's `handleMenuAction`. The
 * thread's first message is looked up in the open panel when a choice is made, not when the menu
 * is built.
 */
import { askAiAboutMessage } from '../askAi/dock/openAskAiDockFocused';
import { replayCelebration } from '../conversation/celebrations/replayCelebration';
import { buildMessageMenu, type MenuEntry, type MenuFlags } from '../conversation/menu/buildMessageMenu';
import type { MenuChoice } from '../conversation/menu/messageContextMenu';
import { messageMenuFlags } from '../conversation/menu/messageMenuFlags';
import { handleMenuAction } from '../conversation/menu/messageRowActions';
import { editRequestOf } from '../conversation/row/editing/editRequestOf';
import { messageActionContext } from '../conversation/row/messageActionContext';
import { createMessageRecord } from '../conversation/store/createMessageRecord';
import type { AppThunk, RootState } from '../foundation/store/store';
import { openEditMessageModal } from '../modals/editMessageModal';
import type { Message, ThreadMessage } from '../server/chatAdapters/records';
import { toggleThreadSaveAsync, translateThreadMessageAsync } from './threadMessageThunks';
import { selectThreadPanel } from './threadsSelectors';
import type { ThreadPanel } from './threadsSlice';

export function toRowMessage(
  message: ThreadMessage,
  { chatId, roomId }: Pick<ThreadPanel, 'chatId' | 'roomId'>,
): Message {
  // The order of the spreads matters: the message's own fields replace the defaults of the new
  // record, and the fixed values below replace both.
  return {
    ...createMessageRecord({ id: message.id }),
    ...message,
    chatId,
    teamId: roomId,
    isGroupChat: true,
    // Threads show no quotes, and users can't acknowledge important messages there.
    isImportant: false,
    isReadReceipt: false,
    repliedMsg: null,
  };
}

/**
 * The entries of the conversation's menu that a message in a thread also has. All other entries work only in the
 * conversation, or are separate buttons in the thread.
 */
const inThreads = [
  'canReplyWithClip',
  'canSave',
  'saved',
  'canRemind',
  'canPin',
  'pinned',
  'canForward',
  'canCopyMessage',
  'canCopyLink',
  'canTranslate',
  'canReplayAnimation',
  'downloadAll',
  'canAskAiAboutMessage',
  'canEdit',
  'canDelete',
] as const satisfies readonly (keyof MenuFlags)[];

export function threadMessageMenu(state: RootState, msg: Message): MenuEntry[] {
  // Without a server ID, the actions would have no message to refer to, so the menu stays empty.
  if (!msg.serverId || msg.isSystemMsg) return [];
  const scene = messageActionContext(state, msg);
  const flags = messageMenuFlags(scene);
  // Flags outside `inThreads` are dropped here, so a new conversation entry appears in threads
  // only after it is added to that list.
  const offered = Object.fromEntries(inThreads.map((flag) => [flag, flags[flag]]));
  // These values must follow the spread, because `canEdit` is also in `offered`. While a file is
  // downloading and `downloadAll` is set, `isDownloading` becomes false and `canDownload` true.
  return buildMessageMenu({
    ...offered,
    // While one of several files is being downloaded, the user can still download the others.
    isDownloading: flags.isDownloading && !flags.downloadAll,
    canDownload: flags.canDownload || flags.isDownloading,
    canEdit: flags.canEdit && !scene.chat.archived,
  });
}

interface ThreadMenuChoice {
  msg: Message;
  choice: MenuChoice;
  onRequestDelete: (message: Message) => void;
}

export const handleThreadMenuAction =
  ({ msg, choice, onRequestDelete }: ThreadMenuChoice): AppThunk =>
  (dispatch, getState) => {
    const serverId = msg.serverId ?? 0;
    const rowActions = { openReactionPicker: () => {}, requestDelete: onRequestDelete };
    switch (choice.action) {
      case 'save':
      case 'unsave':
        void dispatch(toggleThreadSaveAsync({ serverId, save: choice.action === 'save' }));
        return;
      case 'translate':
        void dispatch(translateThreadMessageAsync({ serverId }));
        return;
      case 'replay_animation':
        replayCelebration(msg.message, 'thread');
        return;
      case 'ask_ai_about_message': {
        const { teamId, userName } = msg;
        const threadRootId = selectThreadPanel(getState())?.rootServerId ?? null;
        // Without a room ID, the choice does nothing.
        if (teamId) {
          dispatch(
            askAiAboutMessage({ roomId: teamId, messageId: serverId, threadRootId, authorName: userName || null }),
          );
        }
        return;
      }
      case 'reply_with_clip': {
        // Replies belong to the thread's first message. A reply to another reply would be shown nowhere.
        const rootServerId = selectThreadPanel(getState())?.rootServerId ?? serverId;
        // Only the server ID is replaced: for reply 25 in thread 21, the handler gets 21 with the
        // other fields of reply 25.
        dispatch(handleMenuAction({ ...msg, serverId: rootServerId }, choice, rowActions));
        return;
      }
      case 'edit':
        dispatch(openEditMessageModal({ ...editRequestOf(msg), serverId }));
        return;
      default:
        dispatch(handleMenuAction(msg, choice, rowActions));
    }
  };
