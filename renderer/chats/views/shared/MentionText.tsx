import { useContext } from 'react';
import { drawMentions } from '../../../conversation/body/markdown/MarkdownMessageBody';
import { MentionNamerContext } from '../../../conversation/body/markdown/MentionNamerContext';
import type { MentionOptions } from '../../../conversation/text/mentionPattern';
import { renderChannelMentions } from '../../../foundation/messageText/channelMentions';
import { desanitize } from '../../../foundation/messageText/htmlEntities';
import { markdownToPlainText } from '../../../foundation/messageText/markdownToPlainText';
import type { KnownChannel } from '../../../server/chatAdapters/records';

interface MentionTextProps extends MentionOptions {
  text: string;
  mentionChannels?: readonly KnownChannel[] | null;
}

/** Converts each line separately, because `markdownToPlainText` would join the lines. */
const withoutFormatting = (text: string) => text.split('\n').map(markdownToPlainText).filter(Boolean).join('\n');

/** Shows the text of a message without its formatting, and with highlighted mentions. */
export function MentionText({ text, mentionChannels, ...options }: MentionTextProps) {
  const mentionNamer = useContext(MentionNamerContext);
  const words = withoutFormatting(renderChannelMentions(desanitize(text), mentionChannels));
  return drawMentions(words, { ...options, mentionNamer });
}
