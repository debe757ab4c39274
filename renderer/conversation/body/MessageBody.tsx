/*
 * Chooses how a message is shown and hands the drawing to other components. The text is decoded
 * once, and then the first matching case wins: system message, attached files, task notice, Drive
 * file, shared record, recording, plain text. The order matters, because a message with files
 * never gets a card. The matches in the props come from the caller and must belong to the same
 * text, as they decide between Markdown and plain drawing.
 */
import { Fragment, memo, type ReactNode } from 'react';
import { desanitize } from '../../foundation/messageText/htmlEntities';
import type { MessageMatches } from '../../foundation/messageText/messageClassifier';
import type { LinkPreview, Message } from '../../server/chatAdapters/records';
import { TaskNoticeCard } from '../../tasks/TaskNoticeCard';
import { previewForShared } from '../text/messageLinkPatterns';
import { messagePlainText } from '../text/messageText';
import { parseDriveShare } from '../text/parseDriveShare';
import { parseRecordingMessage } from '../text/parseRecordingMessage';
import { parseSharedBy, type SharedRecord } from '../text/parseSharedBy';
import type { BodyContext } from './BodyContext';
import { DriveMessageCard } from './DriveMessageCard';
import { type FileOwner, MessageAttachments, type MessageAttachmentsProps } from './MessageAttachments';
import styles from './MessageBody.module.css';
import { MarkdownBody } from './markdown/MarkdownBody';
import { drawCaption, drawPlainBody } from './plainBody';
import { RecordingMessageCard } from './RecordingMessageCard';
import { SharedRecordCard } from './SharedRecordCard';

type BodyMessage = FileOwner &
  Pick<Message, 'message' | 'createdAt' | 'msgType' | 'isSystemMsg'> &
  Partial<
    Pick<
      Message,
      | 'mentionChannels'
      | 'sharedRecordTag'
      | 'recorderRecordingId'
      | 'notepadTask'
      | 'driveFile'
      | 'bodyMasked'
      | 'isDeleted'
    >
  > &
  Partial<Pick<Message, 'userId' | 'userName'>>;

interface MessageBodyProps
  extends MessageMatches,
    Pick<BodyContext, 'mentionTagsObj' | 'mentionNamer' | 'domain' | 'currentUser' | 'openUrl'>,
    Omit<MessageAttachmentsProps, 'message'> {
  message: BodyMessage;
  /** Null when the message has no link preview, for example because its sender has removed it. */
  linkPreview?: LinkPreview | null;
}

function drawSharedRecord(shared: SharedRecord, { linkPreview, openUrl }: MessageBodyProps, context: BodyContext) {
  return (
    <>
      {shared.note && <MarkdownBody {...context} text={shared.note} />}
      <SharedRecordCard shared={shared} imageUrl={previewForShared(shared, linkPreview)?.imageUrl} onOpen={openUrl} />
    </>
  );
}

/**
 * Draws a changed text in a new element. If thousands of nodes were added to the old element, the browser would check
 * its writing direction after each of them, which takes minutes.
 */
const drawInNewElement = (text: string, drawn: ReactNode) => <Fragment key={text}>{drawn}</Fragment>;

function drawText(text: string, found: MessageMatches, context: BodyContext): ReactNode {
  // Any of these three matches outranks Markdown, because only `drawPlainBody` is given the
  // matches. So `**now**` beside a call link keeps its asterisks.
  const isSpecial = found.vcRegexMatched || found.ssRegexMatched || found.tenorRegexMatched;
  const isMarkdown = found.hasMarkdownSyntax && !isSpecial;
  return drawInNewElement(
    text,
    isMarkdown ? <MarkdownBody {...context} text={text} /> : drawPlainBody(text, found, context),
  );
}

/**
 * The content of a message's bubble: its text, its files, or a card for a shared recording, task or Drive file. Add
 * cards for other features here.
 */
export const MessageBody = memo(function MessageBody(props: MessageBodyProps) {
  const { message, domain, openUrl } = props;
  // Everything below works with the decoded text. It must reach the page as text or through
  // `MarkdownBody`, never as HTML, because `&lt;img&gt;` has become a real tag by now.
  const text = desanitize(message.message);
  if (message.isSystemMsg) return <div className={styles.system}>{text}</div>;
  const { mentionTagsObj, mentionNamer, currentUser, linkPreview } = props;
  // `messageText` is a function, so the plain text is worked out only when a detected item asks
  // for it.
  const detected = { domain, sentAt: message.createdAt, openUrl, messageText: () => messagePlainText(message) };
  const { mentionChannels, sharedRecordTag: tag } = message;
  const context = { mentionTagsObj, mentionNamer, domain, currentUser, openUrl, mentionChannels, detected };
  if (message.attachment.id) {
    // For other message types, the text beside a file is not shown.
    const hasCaption = text !== '' && message.msgType === 'U';
    return (
      <>
        {hasCaption &&
          drawInNewElement(
            text,
            props.hasMarkdownSyntax ? <MarkdownBody {...context} text={text} /> : drawCaption(text, props, context),
          )}
        <MessageAttachments {...props} />
      </>
    );
  }
  const { notepadTask } = message;
  // A masked or deleted message gets neither a task notice nor a Drive card, since both would show
  // details from the record and not from its text.
  const isReadable = !message.bodyMasked && !message.isDeleted;
  if (notepadTask && isReadable) {
    // The IDs are compared as strings because one may be a number. Without the first check, two
    // missing IDs would both become "undefined" and count as a match.
    const isMine = Boolean(currentUser?.id) && String(currentUser?.id) === String(message.userId);
    return <TaskNoticeCard notice={notepadTask} senderName={message.userName} isMine={isMine} />;
  }
  const shared = parseSharedBy(text, domain, { tag, linkPreview });
  // Drawn before the checks for a Drive file and a recording, because both cards take it as the
  // text to show with them.
  const body = shared ? drawSharedRecord(shared, props, context) : drawText(text, props, context);
  // Reads the whole text again, not the drawn body. If it finds a note, the card shows that in
  // place of `body`; a note of null keeps `body`.
  const driveShare = isReadable && parseDriveShare(text, message.driveFile, domain);
  if (driveShare) return <DriveMessageCard share={driveShare} body={body} context={context} />;
  if (shared) return body;
  const recording = parseRecordingMessage(text, domain, message.recorderRecordingId);
  return recording ? <RecordingMessageCard recording={recording} body={body} context={context} /> : body;
});
