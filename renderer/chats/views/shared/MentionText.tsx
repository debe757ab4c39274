import { useContext } from 'react';
import { drawMentions } from '../../../conversation/markdown/MarkdownMessageBody';
import { MentionNamerContext } from '../../../conversation/markdown/MentionNamerContext';
import type { MentionOptions } from '../../../conversation/markdown/mentionPattern';
import { renderChannelMentions } from '../../../foundation/messageText/channelMentions';
import { desanitize } from '../../../foundation/messageText/htmlEntities';
import type { KnownChannel } from '../../../server/chatAdapters/records';

interface MentionTextProps extends MentionOptions {
  text: string;
  mentionChannels?: readonly KnownChannel[] | null;
}

const FORMATTING = /\*\*|__|~~|`{1,3}/g;

/** The words of a message without their formatting, and the people that they name. */
export function MentionText({ text, mentionChannels, ...options }: MentionTextProps) {
  const mentionNamer = useContext(MentionNamerContext);
  const words = renderChannelMentions(desanitize(text), mentionChannels).replace(FORMATTING, '');
  return drawMentions(words, { ...options, mentionNamer });
}
