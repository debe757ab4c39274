/** The message that a reply from the notification would answer. */
interface QuotedMessage {
  replyMessageUserId?: string | number;
  replyMessageCreatedAt?: string | number;
  replyMessage?: string;
  replyMessageAckType?: string;
  replyMessageAttachment?: unknown;
}

export interface NotificationRequest extends QuotedMessage {
  type?: 'CHAT' | 'PRESENCE' | 'FEED' | 'ALERT' | 'CLEAR' | '';
  /** The other person of a direct chat, or the room of a group. */
  id?: string;
  isGroup?: boolean;
  title?: string;
  subtitle?: string;
  body?: string;
  photo?: string;
  /** Signs pictures of the tenant. */
  sessionId?: string;
  /** The room. */
  teamId?: string;
  createdAt?: string;
  messageId?: string;
  serverMessageId?: string;
  /** The message to open on a click. */
  openServerMessageId?: string;
  isImportantMsg?: boolean;
  isReadReceiptMsg?: boolean;
  /** A sound by name; "none" silences. */
  soundType?: string | null;
  silent?: boolean;
  /** The presence label of a notice about a person's presence. */
  status?: string;
  userName?: string;
  /** The text without its sender. */
  onlybody?: string;
  userPhoto?: string;
  mlink?: string;
  alertphoto?: string;
  mentionTags?: string;
  selfMention?: string;
  selfMentionBgColor?: string;
  isVideoScreenshare?: boolean;
  enableReply?: boolean;
  markAsRead?: boolean;
  /** False drops notices of direct chats. */
  AllowPrivateChats?: unknown;
  callback?: () => void;
  /** How long a notification of the page stays. Those of the system stay until they are dealt with. */
  closeAfterMs?: number;
}

/** The quoted message as both native deliveries send it; nothing without one. */
export function quoteOf(request: NotificationRequest): QuotedMessage | null {
  if (!request.replyMessageCreatedAt) return null;
  return {
    replyMessageUserId: request.replyMessageUserId ?? '',
    replyMessageCreatedAt: request.replyMessageCreatedAt,
    replyMessage: request.replyMessage ?? '',
    replyMessageAckType: request.replyMessageAckType ?? '',
    replyMessageAttachment: request.replyMessageAttachment ?? null,
  };
}
