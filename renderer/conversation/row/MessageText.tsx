/*
 * Renders a message's text by classifying it with the patterns for the row's domain and handing
 * the matches to MessageBody, together with the reader, mention names and download progress from
 * the row state. TranslatedText passes in a copy of the message that holds the translation.
 */
import { useMemo } from 'react';
import { classifyMessageText, messagePatternsOf } from '../../foundation/messageText/messageClassifier';
import type { Attachment, LinkPreview, Message } from '../../server/chatAdapters/records';
import { MessageBody } from '../body/MessageBody';
import { useOpenUrl } from '../links/useOpenUrl';
import type { MessageRowState } from './mapMessageRowState';

interface MessageTextProps {
  message: Message;
  row: MessageRowState;
  linkPreview?: LinkPreview | null;
  onDownload?: (attachment?: Partial<Attachment>) => void;
}

export function MessageText({ message, row, linkPreview, onDownload }: MessageTextProps) {
  const { domain, reader, mentionNamer, downloads } = row;
  const openUrl = useOpenUrl();
  // Classifies again only when the text or the domain changes, so a render for download progress
  // reuses the matches.
  const matches = useMemo(
    () => classifyMessageText(message.message, messagePatternsOf(domain)),
    [message.message, domain],
  );
  return (
    <MessageBody
      {...matches}
      message={message}
      mentionTagsObj={message.mentionTags}
      mentionNamer={mentionNamer}
      domain={domain}
      currentUser={reader}
      openUrl={openUrl}
      linkPreview={linkPreview}
      onDownloadAttachment={onDownload}
      fileProgress={downloads}
    />
  );
}
