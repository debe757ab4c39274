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

/**
 * Returns a message as a single line of text. Mentioned people appear with the short names that are unique in the room.
 */
export function plainMessageText(
  state: RootState,
  roomId: string | number | null | undefined,
  { message, mentionTags, mentionChannels }: MessageText,
): string {
  // Called only if somebody is mentioned, because finding a unique short name can mean comparing all members of the
  // room.
  const namer = (id: string, name: string) => selectMemberNamer(state, roomId)(id, name);
  return mentionTagsToText(markdownToPlainText(message), mentionTags, namer, mentionChannels);
}
