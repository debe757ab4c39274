/*
 * Builds the labels of threads, replies and rooms, with fallbacks for missing names and totals.
 */
import { fillTemplate } from '../../foundation/text/fillTemplate';

export const replyCountLabel = (count: number): string =>
  fillTemplate(count === 1 ? 'chat_one_reply' : 'chat_n_replies', { count });

export const newReplyCountLabel = (count: number): string =>
  fillTemplate(count === 1 ? 'chat_one_new_reply' : 'chat_n_new_replies', { count });

export function newReplyFromLabel(replies: readonly { userName?: string | null }[]): string {
  // A name is used only for a single reply. It is false for several replies and empty for a blank
  // name, and both lead to the label with the number.
  const name = replies.length === 1 && replies[0]?.userName?.trim();
  return name ? fillTemplate('chat_new_reply_from', { name }) : newReplyCountLabel(replies.length);
}

export const alsoSendToChannelLabel = (channel: string): string =>
  fillTemplate('chat_also_send_to_channel', { channel });

export const channelLabel = (name: string | null | undefined): string => (name ? `#${name}` : '');

/**
 * Without a total, 20 loaded threads give "20+" if there are more, and "20" otherwise.
 */
export const threadsYouFollowLabel = (total: number | null | undefined, loaded: number, more: boolean): string =>
  fillTemplate('chat_threads_you_follow', { count: total ?? (more ? `${loaded}+` : loaded) });

export const roomLabel = ({ roomName, roomKind }: { roomName?: string | null; roomKind?: string | null }): string =>
  roomKind === 'channel' ? channelLabel(roomName) : (roomName ?? '');
