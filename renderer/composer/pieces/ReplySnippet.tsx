/*
 * Shows the message that a reply refers to. ReplySnippet settles what kind of quote it is
 * (deleted, GIF, image or text) and hands the same record to Author and Words, which read names,
 * mentions and forwarded text from the store by themselves. A picture follows if there is an
 * address for it. The result is a button, or a plain box with an optional close button.
 */
import { ImagePlay, MessageCircleCheck, Paperclip, Star, X } from 'lucide-react';
import { useSelector } from 'react-redux';
import { cutLine } from '../../../common/cutText';
import { selectCurrentUserId } from '../../auth/authSelectors';
import { findMessageByServerId } from '../../conversation/store/findMessageByServerId';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { GIF_PATTERN } from '../../foundation/messageText/gifLinks';
import { desanitize, htmlToPlainText } from '../../foundation/messageText/htmlEntities';
import { markdownToPlainText } from '../../foundation/messageText/markdownToPlainText';
import { type MentionTags, mentionMarkupToText } from '../../foundation/messageText/mentionMarkup';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { selectMemberNamer } from '../../realtime/state/selectMemberNamer';
import { wordsOf } from '../../server/chatAdapters/messageTags';
import type { Attachment, ForwardedFrom, KnownChannel } from '../../server/chatAdapters/records';
import { QuotedImage } from './QuotedImage';
import styles from './ReplySnippet.module.css';

/** A complete message, or only the fields that the server sends for a quoted one. */
export interface QuotedRecord {
  id?: number | string | null;
  userId?: number | null;
  /**
   * Only a fallback: the name in the people store comes first.
   */
  userName?: string | null;
  message?: string | null;
  forwardedFrom?: ForwardedFrom | null;
  mentionTags?: MentionTags | null;
  mentionChannels?: readonly KnownChannel[] | null;
  attachment?: Partial<Pick<Attachment, 'id' | 'name' | 'previewUrl' | 'contentType'>> | null;
  ackType?: string | null;
  isDeleted?: boolean;
}

interface ReplySnippetProps {
  repliedMsg: QuotedRecord | null | undefined;
  /** Whether the quote is shown above the composer's input or inside a reply. */
  variant?: 'sendbar' | 'message';
  onClose?: () => void;
  onClick?: () => void;
}

const GLYPH = 14;

/**
 * Both IDs are compared as strings, so 7 and '7' are the same user. An empty name counts as
 * missing, just like null, and the result is an empty string if neither source has a name.
 */
function selectAuthor(state: RootState, { userId, userName }: QuotedRecord): string {
  if (userId && String(userId) === String(selectCurrentUserId(state))) return translator.__('chat_you');
  return state.peopleData.peopleById.get(userId)?.name || userName || '';
}

/**
 * The icons for important messages and read receipts. The server may use any of these keys, the composer uses only T
 * and R.
 */
const ackMarks: Record<string, { icon: typeof Star; titleKey: string }> = {
  T: { icon: Star, titleKey: 'important_message' },
  important: { icon: Star, titleKey: 'important_message' },
  R: { icon: MessageCircleCheck, titleKey: 'read_receipt' },
  D: { icon: MessageCircleCheck, titleKey: 'read_receipt' },
  read_receipt: { icon: MessageCircleCheck, titleKey: 'read_receipt' },
};

function Author({ quoted }: { quoted: QuotedRecord }) {
  const name = useSelector((state: RootState) => selectAuthor(state, quoted));
  // A missing or unknown ackType finds no entry, and then no icon is shown.
  const mark = ackMarks[quoted.ackType ?? ''];
  const title = mark && translator.__(mark.titleKey);
  return (
    <span className={styles.author}>
      <span dir="auto">{name}</span>
      {mark && (
        <span role="img" title={title} aria-label={title}>
          <Icon icon={mark.icon} size={GLYPH} />
        </span>
      )}
    </span>
  );
}

function Words({ quoted, isGif }: { quoted: QuotedRecord; isGif: boolean }) {
  const { mentionTags, mentionChannels, attachment } = quoted;
  // The quote carries no room, so that of the selected chat is used. It is undefined if the
  // selected chat isn't in the store.
  const roomId = useSelector((state: RootState) => state.chats.byId.get(state.navigation.selectedChatId)?.teamId);
  const namer = useSelector((state: RootState) => selectMemberNamer(state, roomId));
  // If the quoted message was forwarded from elsewhere, the server doesn't send its text with the quote. So the text is
  // taken from the original message, if the app has loaded it.
  const known = useSelector((state: RootState) => findMessageByServerId(state, roomId, quoted.id));
  const words = wordsOf(quoted) || wordsOf(known ?? {});
  const plain = () => markdownToPlainText(desanitize(htmlToPlainText(words)));
  const written = () => mentionMarkupToText(plain(), mentionTags, namer, mentionChannels);
  const text = isGif ? 'GIF' : attachment?.name || written();
  return (
    <span className={styles.text}>
      {isGif && <Icon icon={ImagePlay} size={GLYPH} />}
      {!isGif && attachment?.name && <Icon icon={Paperclip} size={GLYPH} />}
      <span dir="auto">{cutLine(text)}</span>
    </span>
  );
}

export function ReplySnippet({ repliedMsg: quoted, variant = 'sendbar', onClose, onClick }: ReplySnippetProps) {
  if (!quoted) return null;
  const isInReply = variant === 'message';
  // Above the composer's input, a deleted message is still quoted like any other.
  if (isInReply && quoted.isDeleted) {
    return (
      <div className={styles.deleted} data-testid="reply-snippet-deleted">
        {translator.__('chat_original_message_deleted')}
      </div>
    );
  }
  // Without a GIF link, match gives null and gif becomes undefined, which the comparisons below
  // rely on. A GIF link wins over an attached image.
  const gif = quoted.message?.match(GIF_PATTERN)?.[0];
  const { attachment } = quoted;
  // The type is tested as a substring, so 'image/png' counts. Other files show their name but no
  // picture, as does an image without a previewUrl.
  const imageUrl = attachment?.contentType?.includes('image') ? attachment.previewUrl : null;
  const content = (
    <>
      <span className={styles.words}>
        <Author quoted={quoted} />
        <Words quoted={quoted} isGif={gif !== undefined} />
      </span>
      {(gif || imageUrl) && <QuotedImage address={gif ?? (imageUrl as string)} isGif={gif !== undefined} />}
    </>
  );
  // The whole quote becomes the button here, so onClose isn't offered: a button must not contain
  // another one. Above the input, onClick has no effect.
  if (isInReply && onClick) {
    return (
      <button type="button" className={styles.snippet} onClick={onClick}>
        {content}
      </button>
    );
  }
  return (
    <div className={styles.snippet}>
      {content}
      {onClose && (
        <button type="button" className={controls.iconButton} title={translator.__('remove_word')} onClick={onClose}>
          <Icon icon={X} />
        </button>
      )}
    </div>
  );
}
