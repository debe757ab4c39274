/*
 * Draws one unread message as a row with its sender, its time and its Markdown text. The message
 * comes in `row`, and the values shared by the rows of the view come through `UnreadRowContext`,
 * which `UnreadsGroup` passes on unchanged.
 */
import { memo } from 'react';
import { MarkdownMessageBody } from '../../../conversation/body/markdown/MarkdownMessageBody';
import { formatWhen } from '../../../foundation/dates/formatWhen';
import { useNewDay } from '../../../foundation/dates/useNewDay';
import { fillTemplate } from '../../../foundation/text/fillTemplate';
import type { UnreadRow as Unread } from '../../../server/chatAdapters/records';
import { PersonPicture } from '../shared/PersonPicture';
import { ViewRow } from '../shared/ViewRow';

export interface UnreadRowContext {
  /** The user's own name, which is highlighted in the text. */
  myName: string;
  domain: string;
  onOpenLink: (address: string) => void;
}

interface UnreadRowProps extends UnreadRowContext {
  row: Unread;
  onOpen: (row: Unread) => void;
}

/**
 * While the user's own name is unknown, `myName` is empty, and the body gets an empty list to
 * highlight rather than a list with an empty name.
 */
export const UnreadRow = memo(function UnreadRow({ row, myName, domain, onOpenLink, onOpen }: UnreadRowProps) {
  const { senderName, senderAvatarUrl, text, attachmentName, createdAt } = row;
  // Stands in for the body only when the message has no text.
  const file = attachmentName && fillTemplate('chat_unreads_attachment', { name: attachmentName });
  useNewDay();
  return (
    <ViewRow
      picture={<PersonPicture name={senderName} photo={senderAvatarUrl} />}
      name={senderName}
      time={formatWhen(createdAt)}
      isUnread
      onOpen={() => onOpen(row)}
    >
      {text ? (
        <MarkdownMessageBody
          text={text}
          highlightNames={myName ? [myName] : []}
          domain={domain}
          onOpenLink={onOpenLink}
        />
      ) : (
        file
      )}
    </ViewRow>
  );
});
