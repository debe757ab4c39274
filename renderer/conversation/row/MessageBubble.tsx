/*
 * Draws the content of one message, from the pinned mark at the top down to the poll or
 * transcript. `MessageBubble` works out once whether the body is hidden and whether the
 * translation is showing, and its helpers follow these values. `drawText` leaves out the original
 * text while the translation is showing, and `Translation` supplies it instead, so the two must
 * agree on `isTranslated`. Actions such as downloading, confirming and opening a quoted message
 * are dispatched to the store.
 */
import { Pin } from 'lucide-react';
import { Fragment, type ReactNode, useCallback } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { ReplySnippet } from '../../composer/pieces/ReplySnippet';
import { Icon } from '../../foundation/controls/Icon';
import { desanitize } from '../../foundation/messageText/htmlEntities';
import type { AppDispatch, AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { selectRecorderEnabled } from '../../recorder/recorderSelectors';
import type { Attachment, Message } from '../../server/chatAdapters/records';
import { LinkPreviewCard } from '../body/LinkPreviewCard';
import { acknowledgeMessageAsync } from '../changes/acknowledgeMessageAsync';
import { useOpenUrl } from '../links/useOpenUrl';
import { downloadFiles, openQuoted } from '../menu/messageRowActions';
import { readReceiptReportActions } from '../reading/readReceiptReportActions';
import { updateMessage } from '../store/messageUpdates';
import { previewForShared } from '../text/messageLinkPatterns';
import { parseDriveShare } from '../text/parseDriveShare';
import { parseRecordingMessage } from '../text/parseRecordingMessage';
import { parseSharedBy } from '../text/parseSharedBy';
import { TranslationToggle } from '../translation/TranslationToggle';
import { ApprovalCardContainer } from './ApprovalCardContainer';
import { ForwardedContent } from './ForwardedContent';
import { MessageExtrasBlock } from './MessageExtrasBlock';
import styles from './MessageRow.module.css';
import { MessageText } from './MessageText';
import type { MessageRowState } from './mapMessageRowState';
import { messageActionContext } from './messageActionContext';
import { hasAttachment, hasTranslation, isBodyHidden, isMaskedReceipt, isUnknownKind } from './messageRowValues';
import { AcknowledgementBar } from './parts/AcknowledgementBar';
import { TranslatedText } from './TranslatedText';

interface MessageBubbleProps {
  msg: Message;
  row: MessageRowState;
  /**
   * Only for messages that are not in the store, such as replies in a thread. Switches between the translation and the
   * original text.
   */
  onToggleTranslation?: () => void;
  /** True to show the translation above the message's files instead of below them. */
  isTranslationFirst?: boolean;
}

/**
 * The context is built from the state at the moment of the click, not from the last rendering.
 * `file` is optional and is passed on as it is.
 */
const download =
  (msg: Message, file?: Partial<Attachment>): AppThunk =>
  (_dispatch, getState) =>
    downloadFiles(messageActionContext(getState(), msg), file);

/** Shows a preview of the linked page, unless the message already has a card for the same link. */
function PreviewOfLink({ msg, domain, isTranslated }: { msg: Message; domain: string; isTranslated: boolean }) {
  const openUrl = useOpenUrl();
  const hasRecorder = useSelector(selectRecorderEnabled);
  const { linkPreview, sharedRecordTag: tag } = msg;
  if (!linkPreview) return null;
  // Only the plain text of a message can contain a shared link that gets its own card. With files
  // or a visible translation there is no text to parse, so all the parsers below are skipped.
  const text = hasAttachment(msg) || isTranslated ? null : desanitize(msg.message);
  const recording = text && hasRecorder ? parseRecordingMessage(text, domain, msg.recorderRecordingId) : null;
  const driveShare = text ? parseDriveShare(text, msg.driveFile, domain) : null;
  // The first match wins: a drive share, then a shared record, then a recording. The result only
  // serves to decide whether the preview would be a duplicate.
  const shared = text ? (driveShare ?? parseSharedBy(text, domain, { tag, linkPreview }) ?? recording) : null;
  return previewForShared(shared, linkPreview) ? null : <LinkPreviewCard preview={linkPreview} onOpen={openUrl} />;
}

interface TextProps extends MessageBubbleProps {
  isTranslated: boolean;
  onDownload?: (file?: Partial<Attachment>) => void;
}

function PollQuestionWrapper({ on, children }: { on: boolean; children: ReactNode }) {
  if (!on) return children;
  return (
    <div className={styles.question} data-testid="poll-question">
      {children}
    </div>
  );
}

/**
 * The order of the checks matters. An unknown kind gets a fixed notice, and a translated message
 * without files draws nothing here. A forwarded message without files consists of the quote alone.
 * What remains is drawn by `MessageText`, in some cases with an empty text so that only the files
 * appear.
 */
function drawText({ msg, row, isTranslated, onDownload }: TextProps): ReactNode {
  const { forwardedFrom: forwarded } = msg;
  const hasFiles = hasAttachment(msg);
  if (isUnknownKind(msg)) return <i>{translator.__('chat_message_unknown')}</i>;
  if (isTranslated && !hasFiles) return null;
  const quote = forwarded && !isTranslated && <ForwardedContent msg={msg} forwarded={forwarded} row={row} />;
  if (quote && !hasFiles) return quote;
  // The text is shown elsewhere while it is edited or translated, or if the message was forwarded. Only the files
  // remain here.
  const message = isTranslated || quote || row.isEditingInline ? { ...msg, message: '' } : msg;
  // `message` may be a copy without text, so the link preview is passed separately from the full
  // message.
  const body = <MessageText message={message} row={row} linkPreview={msg.linkPreview} onDownload={onDownload} />;
  if (quote) {
    return (
      <>
        {quote}
        {body}
      </>
    );
  }
  return <PollQuestionWrapper on={Boolean(msg.poll)}>{body}</PollQuestionWrapper>;
}

function Translation({ msg, row, isTranslated, onToggleTranslation }: MessageBubbleProps & { isTranslated: boolean }) {
  const dispatch = useDispatch<AppDispatch>();
  // Stores the opposite of what is showing now. This works only for messages in the store, so
  // `onToggleTranslation` takes precedence when it is given.
  const toggle = () => dispatch(updateMessage({ id: msg.id, translationVisible: !isTranslated }));
  return (
    <TranslationToggle
      translatedText={<TranslatedText msg={msg} translatedText={msg.translatedText ?? ''} row={row} />}
      showingTranslation={isTranslated}
      emphasize={Boolean(msg.poll)}
      onToggle={onToggleTranslation ?? toggle}
    />
  );
}

function Acknowledgement({ msg, isOwn }: { msg: Message; isOwn: boolean }) {
  const dispatch = useDispatch<AppDispatch>();
  // `teamId` of the message serves as the room ID. Without it, a click on the confirm button does
  // nothing.
  const { id: messageId, teamId: roomId, isImportant, createdAt: messageAt } = msg;
  return (
    <AcknowledgementBar
      message={msg}
      isOwn={isOwn}
      onAcknowledge={() => roomId && dispatch(acknowledgeMessageAsync({ messageId, roomId }))}
      onOpenReport={() =>
        dispatch(readReceiptReportActions.initReadReceiptReportModal({ messageId, roomId, isImportant, messageAt }))
      }
    />
  );
}

export function MessageBubble({ msg, row, onToggleTranslation, isTranslationFirst }: MessageBubbleProps) {
  const dispatch = useDispatch<AppDispatch>();
  const { isOwn, isEditingInline, domain } = row;
  const isHidden = isBodyHidden(msg, isOwn);
  const canTranslate = hasTranslation(msg);
  // The translation shows unless it was switched off: an undefined `translationVisible` counts as
  // on, and the first toggle then stores false.
  const isTranslated = canTranslate && msg.translationVisible !== false;
  const { repliedMsg, card, teamId: roomId, serverId } = msg;
  // Memoized, because `MessageBody` would otherwise be rendered again whenever the pointer enters or leaves the row.
  const onDownload = useCallback((file?: Partial<Attachment>) => dispatch(download(msg, file)), [dispatch, msg]);
  // The two parts are kept in an array so that their order can be swapped below. Their keys let
  // React recognize them after the swap, so they keep their state. The second entry is false when
  // there is no translation, the body is hidden or the message is being edited, and React then
  // draws nothing for it.
  const texts = [
    <Fragment key="text">
      {isMaskedReceipt(msg, isOwn) ? (
        <i>{translator.__('sender_message_notified_read')}</i>
      ) : (
        drawText({ msg, row, isTranslated, onDownload: row.reader.isRestricted ? undefined : onDownload })
      )}
    </Fragment>,
    canTranslate && !isHidden && !isEditingInline && (
      <Translation
        key="translation"
        msg={msg}
        row={row}
        isTranslated={isTranslated}
        onToggleTranslation={onToggleTranslation}
      />
    ),
  ];
  return (
    <>
      {msg.pinned && (
        <div className={styles.mark}>
          <Icon icon={Pin} size={12} />
          {translator.__('chat_pinned')}
        </div>
      )}
      {(msg.isImportant || msg.isReadReceipt) && <Acknowledgement msg={msg} isOwn={isOwn} />}
      {repliedMsg && (
        <ReplySnippet repliedMsg={repliedMsg} variant="message" onClick={() => dispatch(openQuoted(msg))} />
      )}
      {isTranslationFirst && isTranslated ? texts.toReversed() : texts}
      {msg.linkPreview && !isHidden && <PreviewOfLink msg={msg} domain={domain} isTranslated={isTranslated} />}
      {card && roomId && serverId && (
        <ApprovalCardContainer card={card} address={{ roomId, serverId }} postedAt={msg.createdAt} />
      )}
      {(msg.poll || msg.transcript) && !isHidden && <MessageExtrasBlock msg={msg} />}
    </>
  );
}
