/*
 * Turns the raw text of a message into plain words and hands them to the same mention drawing that
 * the Markdown message body exports.
 */
import { useContext } from 'react';
import { drawMentions } from '../../../conversation/body/markdown/MarkdownMessageBody';
import { MentionNamerContext } from '../../../conversation/body/markdown/MentionNamerContext';
import type { MentionOptions } from '../../../conversation/text/mentionPattern';
import { renderChannelMentions } from '../../../foundation/messageText/channelMentions';
import { desanitize } from '../../../foundation/messageText/htmlEntities';
import { withoutFormatting } from '../../../foundation/messageText/markdownToPlainText';
import type { KnownChannel } from '../../../server/chatAdapters/records';

interface MentionTextProps extends MentionOptions {
  text: string;
  mentionChannels?: readonly KnownChannel[] | null;
}

/** Shows the text of a message without its formatting, and with highlighted mentions. */
export function MentionText({ text, mentionChannels, ...options }: MentionTextProps) {
  const mentionNamer = useContext(MentionNamerContext);
  // Works from the inside out: entities are decoded, then channel mentions are rendered, and
  // formatting is removed last, so each step sees the result of the one before.
  const words = withoutFormatting(renderChannelMentions(desanitize(text), mentionChannels));
  // Blank lines and indents collapse: "a\n\n  b" becomes "a\nb". The namer from the context comes
  // after the options, so it wins.
  return drawMentions(words.replace(/\n\s*/g, '\n').trim(), { ...options, mentionNamer });
}
