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

/** Matches a line: the number of a list item, and the text. */
const LINE = /^(\s*\d+[.)]\s+)?(.*)$/s;

/**
 * Converts each line separately, because `markdownToPlainText` would join the lines. The numbers of a list are kept,
 * because only the first one would be removed.
 */
const withoutFormatting = (text: string) =>
  text
    .split('\n')
    .map((line) => line.replace(LINE, (_line, number = '', words) => number + markdownToPlainText(words)))
    .filter(Boolean)
    .join('\n');

/** Shows the text of a message without its formatting, and with highlighted mentions. */
export function MentionText({ text, mentionChannels, ...options }: MentionTextProps) {
  const mentionNamer = useContext(MentionNamerContext);
  const words = withoutFormatting(renderChannelMentions(desanitize(text), mentionChannels));
  return drawMentions(words, { ...options, mentionNamer });
}
