import type { KnownChannel } from '../../foundation/messageText/channelMentions';
import { markdownToPlainText } from '../../foundation/messageText/markdownToPlainText';
import { type MentionTags, mentionTagsToText } from '../../foundation/messageText/mentionMarkup';
import type { RootState } from '../../foundation/store/store';
import { selectMemberNamer } from '../state/selectMemberNamer';

interface MessageText {
  message: string;
  mentionTags?: MentionTags | null;
  mentionChannels?: readonly KnownChannel[] | null;
}

/** Returns a message as a single line of text. Mentioned people have the names that the room uses. */
export function plainMessageText(
  state: RootState,
  roomId: string | number | null | undefined,
  { message, mentionTags, mentionChannels }: MessageText,
): string {
  // Created only when somebody is mentioned, because it may go through the names of all members.
  const namer = (id: string, name: string) => selectMemberNamer(state, roomId)(id, name);
  return mentionTagsToText(markdownToPlainText(message), mentionTags, namer, mentionChannels);
}
