/*
 * Carries out a parsed slash command by dispatching the thunk that belongs to it. Muting, unmuting
 * and reminders apply to the chat that is selected when the command starts, while a status needs
 * no chat. The thunks for status, mute and unmute resolve to whether the request succeeded, and
 * that decides which toast appears.
 */
import { serverIdOfKey } from '../../chats/store/messageKeys';
import { unmuteConversationAsync } from '../../conversation/panel/header/muteConversation';
import { lateBound } from '../../foundation/lateBound';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { clearOwnStatusAsync, openStatusDialog, setOwnStatusAsync } from '../../people/status/ownStatus';
import { setRoomNotifyLevelAsync } from '../../people/status/setRoomNotifyLevelAsync';
import type { Chat } from '../../server/chatAdapters/records';
import type { ReminderPreset, SlashCommand } from './parseSlashCommand';

type StatusCommand = Extract<SlashCommand, { name: 'status' }>;

const changeStatus =
  (command: StatusCommand): AppThunk<Promise<void>> =>
  async (dispatch) => {
    if (command.action === 'open') {
      dispatch(openStatusDialog());
      return;
    }
    const isCleared = command.action === 'clear';
    // A status set by command gets `clearAfter: 'today'`, since the command has no argument for
    // another duration.
    const isDone = await dispatch(
      command.action === 'set'
        ? setOwnStatusAsync({ emoji: command.emoji, text: command.text, clearAfter: 'today' })
        : clearOwnStatusAsync(),
    );
    if (isDone) showToast(isCleared ? 'chat_slash_status_cleared' : 'chat_slash_status_set', 'success');
    else showToast('chat_slash_status_failed', 'error');
  };

/**
 * Returns the server ID of the chat's latest message. Deleted messages, system messages and thread replies don't count.
 * Undefined when there is none.
 */
function newestServerId({ messages }: RootState, chat: Chat | undefined): number | undefined {
  // After a jump to an old message, the latest messages are not loaded, so the ID of the latest one comes from the chat
  // list.
  const unloaded = chat?.isBottomScroll ? serverIdOfKey(chat.lastMsgId) : null;
  // Without a usable ID in the chat list, the search goes on through the loaded messages.
  if (unloaded) return unloaded;
  // `messageIds` runs from oldest to newest. `toReversed` makes a copy, so the array in the store
  // keeps its order.
  for (const id of (chat?.messageIds ?? []).toReversed()) {
    const message = messages.byId.get(id);
    if (!message || message.isDeleted || message.isSystemMsg || message.threadOnly) continue;
    // A message without a server ID is passed over in favour of an older one: `Number(null)` is 0
    // and `Number(undefined)` is NaN, and neither is above 0.
    if (Number(message.serverId) > 0) return Number(message.serverId);
  }
  return undefined;
}

const remind =
  (chat: Chat | undefined, preset: ReminderPreset): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    // The message is determined before anything is awaited, so one that arrives during the request
    // doesn't change the target.
    const serverId = newestServerId(getState(), chat);
    // `remindMessageAsync` itself tells the user whether the reminder was set.
    if (chat?.teamId && serverId) {
      await dispatch(lateBound.getChatsActions().remindMessageAsync({ roomId: chat.teamId, serverId, preset }));
    } else showToast('chat_slash_remind_nothing', 'warning');
  };

/**
 * Mutes through the notification level alone and leaves `isMuted` as it is, which is why `unmute`
 * has to look at both.
 */
const mute =
  ({ id: chatId, defaultNotifyLevel: defaultLevel }: Chat, roomId: number): AppThunk<Promise<boolean>> =>
  (dispatch) =>
    dispatch(setRoomNotifyLevelAsync({ chatId, roomId, level: 'none', defaultLevel }));

/** Unmutes a chat. It can be muted by `isMuted`, by its notification level, or by both. */
const unmute =
  (chat: Chat, roomId: number): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    const { id: chatId, isMuted, notifyLevel, defaultNotifyLevel: defaultLevel } = chat;
    // If this request fails, the notification level stays untouched and the caller shows no
    // success toast.
    if (isMuted && !(await dispatch(unmuteConversationAsync(roomId)))) return false;
    // Any level other than "none" already lets notifications through, so no second request is
    // sent. A missing level doesn't count as such and is set below.
    if (notifyLevel && notifyLevel !== 'none') return true;
    // Going back to a default of "none" would leave the chat muted, so "all" is used then.
    const level = defaultLevel && defaultLevel !== 'none' ? defaultLevel : 'all';
    return dispatch(setRoomNotifyLevelAsync({ chatId, roomId, level, defaultLevel }));
  };

export const runSlashCommand =
  (command: SlashCommand): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { chats, navigation } = getState();
    const chat = chats.byId.get(navigation.selectedChatId);
    if (command.name === 'status') await dispatch(changeStatus(command));
    else if (command.name === 'remind') await dispatch(remind(chat, command.preset));
    else if (chat?.teamId) {
      // Only "mute" and "unmute" get here. A failure shows no toast from this function.
      const isMute = command.name === 'mute';
      const isDone = await dispatch(isMute ? mute(chat, chat.teamId) : unmute(chat, chat.teamId));
      if (isDone) showToast(isMute ? 'chat_slash_muted' : 'chat_slash_unmuted', 'success');
    }
  };
