import { useMemo } from 'react';
import { splitMentionTags } from '../../foundation/messageText/mentionMarkup';
import type { Message } from '../../server/chatAdapters/records';
import { MessageText } from './MessageText';
import type { MessageRowState } from './mapMessageRowState';

interface TranslatedTextProps {
  msg: Message;
  translatedText: string;
  row: MessageRowState;
}

/**
 * Shows a translation with the formatting, mentions and links of the message. The message's files and cards are shown
 * separately.
 */
export function TranslatedText({ msg, translatedText, row }: TranslatedTextProps) {
  const message = useMemo((): Message => {
    const { body, mentionTags } = splitMentionTags(translatedText);
    const own = { attachment: {}, attachments: [], sharedRecordTag: undefined, recorderRecordingId: undefined };
    return { ...msg, ...own, message: body, mentionTags: { ...msg.mentionTags, ...mentionTags } };
  }, [msg, translatedText]);
  return <MessageText message={message} row={row} />;
}
