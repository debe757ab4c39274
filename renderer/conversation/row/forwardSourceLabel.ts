import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { ForwardedFrom } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomKinds';

/** Text keys for rooms whose names only their members may see. */
const forwardSourceKeys: Partial<Record<NonNullable<ForwardedFrom['roomKind']>, string>> = {
  private_channel: 'chat_forwarded_source_private_channel',
  group: 'chat_forwarded_source_group',
  direct: 'chat_forwarded_source_direct',
};

/**
 * Describes the room from which a message was forwarded. Returns its name if the user is a member of this group or
 * channel.
 */
export function forwardSourceLabel(state: RootState, { roomId, roomKind, roomLabel }: ForwardedFrom): string {
  const chat = findChatByRoomId(state, roomId);
  const name = chat?.isGroupChat ? (chat.name ?? '').trim() : '';
  if (name) return isChannelChat(chat) ? `#${name.replace(/^#/, '')}` : name;
  const kindKey = roomKind && forwardSourceKeys[roomKind];
  return kindKey ? translator.__(kindKey) : roomLabel;
}
