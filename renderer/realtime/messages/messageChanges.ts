/*
 * Applies edits, partial changes and deletions of existing messages. Both handlers first get the
 * address from the payload and ignore the event if it is incomplete. Loaded messages are changed
 * in the store, and features are told through `announce` even when the message isn't loaded,
 * because they may hold copies of their own. `messageUpdated` picks one path per event: a link
 * preview, a named kind of change, or a new text through `editBody`.
 */
import { chatPanelDeleteMessages, updateChat } from '../../chats/lifecycle/chatUpdates';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { findMessageByServerId } from '../../conversation/store/findMessageByServerId';
import { deleteMessage, messageGone, updateMessage } from '../../conversation/store/messageUpdates';
import { takeOwnDeletion } from '../../conversation/store/ownDeletions';
import { parseMentionChannels } from '../../foundation/messageText/channelMentions';
import { bodyWithGroups, splitMentionTags } from '../../foundation/messageText/mentionMarkup';
import type { AppThunk } from '../../foundation/store/store';
import { toVoiceTranscript } from '../../server/chatAdapters/messageExtras';
import type { Message } from '../../server/chatAdapters/records';
import { toParentThreadLine } from '../../server/chatAdapters/threads';
import { toLinkPreview } from '../../server/chatAdapters/toLinkPreview';
import { messageBody, numberOrNull, type Payload, timeOrNull } from '../../server/chatAdapters/valueRules';
import { announce } from '../featureHooks';
import { safely } from '../safely';
import { previewOf } from './updateChatRow';

/** Returns the room ID and the message ID from an event. Null when one of them is missing. */
export function addressOf(payload: Payload): { roomId: number; serverId: number } | null {
  const roomId = numberOrNull(payload.roomId ?? payload.room_id);
  // `message_id` takes precedence, and `id` is used only when it is null or undefined.
  const serverId = numberOrNull(payload.message_id ?? payload.id);
  // An ID of 0 counts as missing too.
  return roomId && serverId ? { roomId, serverId } : null;
}

/** Changes fields of a message, in the store and in the copies that features show. */
export const patchMessage =
  (roomId: number, serverId: number, patch: Partial<Message>): AppThunk =>
  (dispatch, getState) => {
    const stored = findMessageByServerId(getState(), roomId, serverId);
    if (stored) dispatch(updateMessage({ ...patch, id: stored.id }));
    // Runs even if the store has no such message, since the open thread, for example, keeps its
    // own copies.
    dispatch(announce('messagePatched', { roomId, serverId, patch }));
  };

const editBody =
  (roomId: number, serverId: number, payload: Payload): AppThunk =>
  (dispatch, getState) => {
    const body = messageBody(payload.body);
    const mentionChannels = parseMentionChannels(payload.mention_channels);
    // Announced before the lookup, because the return below would otherwise keep the edit from
    // features whose message isn't in the store.
    dispatch(announce('messageEdited', { roomId, serverId, body, mentionChannels }));
    const stored = findMessageByServerId(getState(), roomId, serverId);
    if (!stored) return;
    const { body: message, mentionTags } = splitMentionTags(body);
    const text = { message, mentionTags, bodyWithGroups: bodyWithGroups(body) };
    // Without parsed channels the field is left out, so the stored channels stay.
    const edited = { ...text, ...(mentionChannels && { mentionChannels }) };
    // Falls back to this device's clock when the event has no usable time.
    const editedAt = timeOrNull(payload.edited_at) ?? Date.now();
    dispatch(updateMessage({ id: stored.id, ...edited, isEdited: true, editedAt }));
    const chat = findChatByRoomId(getState(), roomId);
    // The chat list shows only the last message, so an edit of an older one leaves the preview
    // alone.
    if (chat?.lastMsgId !== stored.id) return;
    // `stored` was read before the update and still has the old text, so the edited fields are
    // laid over it.
    const lastMsgPreview = previewOf(getState(), roomId, { ...stored, ...edited });
    dispatch(updateChat({ id: chat.id, lastMsgPreview }));
  };

/** Handles an edited text, or a change of another part of the message, for example its poll. */
export const messageUpdated = safely('messageUpdated', (payload: Payload): AppThunk => {
  return (dispatch) => {
    const address = addressOf(payload);
    if (!address) return;
    const { roomId, serverId } = address;
    // Checked before everything else, so a preview that arrives later doesn't mark the message as
    // edited, even if the payload also has a body.
    if (payload.link_preview_only === true) {
      dispatch(patchMessage(roomId, serverId, { linkPreview: toLinkPreview(payload.link_preview) }));
      return;
    }
    // Each known kind returns, so a body sent along with it is ignored. For example, 'poll' with a
    // body only announces `pollChanged`. Without a kind, a text body counts as an edit, and an
    // event with neither does nothing.
    switch (payload.update_kind) {
      case 'card':
        dispatch(announce('cardChanged', { ...address, card: payload.card }));
        return;
      case 'poll':
        dispatch(announce('pollChanged', { ...address, poll: payload.poll }));
        return;
      case 'transcript':
        // An event without a transcript is dropped here and doesn't cause the message to be loaded
        // again.
        if (payload.transcript) {
          dispatch(patchMessage(roomId, serverId, { transcript: toVoiceTranscript(payload.transcript) }));
        }
        return;
      case 'escalation':
        dispatch(announce('escalationChanged', address));
        return;
    }
    // A newer server may send a kind of change that this version doesn't know. Features then load the whole message
    // again.
    if (payload.update_kind) dispatch(announce('messageOutdated', address));
    else if (typeof payload.body === 'string') dispatch(editBody(roomId, serverId, payload));
  };
});

export const messageDeleted = safely('messageDeleted', (payload: Payload): AppThunk => {
  return (dispatch, getState) => {
    const address = addressOf(payload);
    if (!address) return;
    const { roomId, serverId } = address;
    // A result means that the user deleted the message on this device. It also supplies the record
    // if the store no longer has the message.
    const own = takeOwnDeletion(roomId, serverId);
    // Must be read before the deletions below, because the hooks of `messageRemoved` receive this
    // record afterwards.
    const removed = findMessageByServerId(getState(), roomId, serverId) ?? own ?? null;
    const chat = findChatByRoomId(getState(), roomId);
    if (removed && chat) dispatch(chatPanelDeleteMessages(chat.id, [removed.id]));
    // Without a record there is no store key, so the deletion is reported by room ID and server ID
    // instead.
    dispatch(removed ? deleteMessage(removed.id) : messageGone(roomId, serverId));
    const parentThread = toParentThreadLine(payload);
    dispatch(announce('messageRemoved', { ...address, removed, parentThread, isOwn: own !== undefined }));
  };
});
