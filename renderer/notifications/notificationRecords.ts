/** The message that is quoted when the user replies in the notification. */
interface QuotedMessage {
  replyMessageUserId?: string | number;
  replyMessageCreatedAt?: string | number;
  replyMessage?: string;
  replyMessageAckType?: string;
  replyMessageAttachment?: unknown;
}

export interface NotificationRequest extends QuotedMessage {
  type?: 'CHAT' | 'PRESENCE' | 'FEED' | 'ALERT' | 'CLEAR' | '';
  /** For a direct chat, the ID of the other user. For a group chat, the ID of the room. */
  id?: string;
  isGroup?: boolean;
  title?: string;
  subtitle?: string;
  body?: string;
  photo?: string;
  /** The session token. It is needed to load images from the company's server. */
  sessionId?: string;
  /** ID of the room. */
  teamId?: string;
  createdAt?: string;
  messageId?: string;
  serverMessageId?: string;
  /** The message that is shown in the chat after a click on the notification. */
  openServerMessageId?: string;
  isImportantMsg?: boolean;
  isReadReceiptMsg?: boolean;
  /** Name of the sound. "none" for a silent notification. */
  soundType?: string | null;
  silent?: boolean;
  /** In a notification about a user's presence, the new presence. */
  status?: string;
  userName?: string;
  /** The text without the sender's name. */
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
  /** When this is false, notifications about direct chats are not shown. */
  AllowPrivateChats?: unknown;
  callback?: () => void;
  /** Milliseconds until the notification closes. Has no effect on notifications that the host shows. */
  closeAfterMs?: number;
}

/** Returns the quoted message in the format of the native notifications. Null when there is none. */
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
