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

/** A message on one line, with people called as in its room. */
export function plainMessageText(
  state: RootState,
  roomId: string | number | null | undefined,
  { message, mentionTags, mentionChannels }: MessageText,
): string {
  // Looked up only when somebody is named: it may go through the names of all members.
  const namer = (id: string, name: string) => selectMemberNamer(state, roomId)(id, name);
  return mentionTagsToText(markdownToPlainText(message), mentionTags, namer, mentionChannels);
}
