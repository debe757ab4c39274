import type { KnownChannel } from '../../foundation/messageText/channelMentions';
import type { MentionTags } from '../../foundation/messageText/mentionMarkup';
import type { OnlineState } from '../../foundation/presence';
import type {
  AiAffordances,
  Card,
  DriveFile,
  Escalation,
  ForwardedFrom,
  LinkPreview,
  NotepadTask,
  PersonRef,
  Poll,
  Reaction,
  RepliedMessage,
  SharedRecordTag,
  VoiceTranscript,
} from './messageBlocks';
import type { ThreadSummary } from './rowRecords';

export type * from './messageBlocks';
export type * from './rowRecords';
export type { KnownChannel, MentionTags };

export type RoomKind = 'channel' | 'group' | 'direct';
export type NotifyLevel = 'all' | 'mentions' | 'none';

/** "A" is a group and "CH" a channel. Older records use "GP" for a channel. */
export type ConvSubType = 'A' | 'CH' | 'GP';

/** Why the user may not do something in a room, with the server's message. */
export interface Restriction {
  code: string;
  message: string;
}

/** The emoji and colour that a channel shows instead of a photo. */
export interface ChannelLook {
  emoji: string | null;
  color: string;
  /** True when a user chose the emoji and colour. Otherwise, the server generated them. */
  chosen: boolean;
}

export type PermissionCode =
  'other_member_invite' | 'can_view_member' | 'im_permission' | 'important_msg_sender' | 'thread_replies';

/** For each permission, a letter that says who has it. For example, "S" means only company admins. */
export type PermissionCodes = Partial<Record<PermissionCode, string>>;

/** A file that the user has attached to the next message. */
export interface AttachmentItem {
  type: 'filePathImage' | 'filePathOther' | 'clipboardImage';
  id: string;
  fileObj: File;
  /** The file's path. Missing or empty for copied images and in the browser build. */
  path?: string;
}

/**
 * A row of the chat list. Some rows are created only from a chat's ID. Fields that only the server knows are then
 * missing.
 */
export interface Chat {
  /**
   * For a group or channel, "G" and the room ID, for example "G5". For a direct chat, "P" and the ID of the other
   * person.
   */
  id: string;
  userId: number | null;
  /** The room ID. */
  teamId: number | null;

  isUnread: boolean;
  unreadCount: number;
  hasImportantMessages: boolean;
  hasReadReceiptMessages: boolean;
  hasSelfMention: boolean;
  hasReplyToMe: boolean;
  importantMessageCount: number;
  readReceiptMessageCount: number;
  isFullAckReceived: boolean;

  isGroupChat: boolean;
  isAdhoc: boolean;
  roomType?: RoomKind;
  isChannel?: boolean;
  convSubType?: ConvSubType | null;
  isNoteToSelf?: boolean;
  serviceAccountKind?: 'approvals' | 'notifications' | null;

  name?: string;
  topic?: string;
  photo?: string;
  imageUrl?: string;
  channelLook?: ChannelLook | null;
  isPublic?: boolean;
  archived?: boolean;
  archivedAt?: number | null;
  memberCount?: number | null;
  onShiftCount?: number | null;
  /** Set when the members come from a list that the company manages outside the chat. */
  orgSource?: string | null;
  canStopOrgSync?: boolean;
  createdById?: number | null;
  roomCreatedAt?: number | null;
  retentionDays?: number | null;
  onLegalHold?: boolean;
  heldByOther?: boolean | null;

  isMuted: boolean;
  muteEndTime?: string | number | null;
  isPinned: boolean;
  pinnedAt?: string | number | null;
  roomGroupId?: number | null;
  /**
   * The notification level that applies: the user's choice in `notifyLevelSetting` or, when that is null, the room's
   * `defaultNotifyLevel`.
   */
  notifyLevel?: NotifyLevel | null;
  notifyLevelSetting?: NotifyLevel | null;
  defaultNotifyLevel?: NotifyLevel;

  canAddMembers: boolean;
  canSeeMembers: boolean;
  canSendIM: boolean;
  canSendImportantMsg: boolean;
  canRequestReadReceipt?: boolean;
  canDeleteSelfMessage: boolean;
  canDeleteOtherMessage: boolean;
  canUploadFile?: boolean;
  canReplyInThread?: boolean;
  canArchive?: boolean;
  canMakePrivate?: boolean;
  canMakePublic?: boolean;
  canEditDetails?: boolean;
  canEditRoom?: boolean;
  canDeleteForEveryone?: boolean;
  canLeave?: boolean;
  canPin?: boolean;
  canManageWebhooks?: boolean;
  canBroadcastMentions?: boolean;
  canClosePolls?: boolean;
  isRoomAdmin?: boolean;
  isTeamAdmin: boolean;
  imPermission?: string | null;
  permissionCodes?: PermissionCodes;
  sendRestriction?: Restriction | null;
  deleteRestriction?: Restriction | null;
  ackRestriction?: Restriction | null;
  readReceiptRestriction?: Restriction | null;
  askAiProactiveEnabled?: boolean;
  enableChatReaction: boolean;
  huddleType: string;
  deviceSubStatus?: unknown;

  lastMsgCreatedAt: number;
  /** The `id` of the chat's last message in the messages store. */
  lastMsgId?: string;
  lastMsgPreview?: string;
  draftPreview?: string | null;
  lookaheadValue: string;

  // The fields below are set by this app, not by the server.

  /**
   * The beginning of the unsent text, for the chat list. Null when the server has saved the same text, because the list
   * then shows `draftPreview`.
   */
  writtenPreview?: string | null;
  /** The `id` of each loaded message, oldest first. */
  messageIds: string[];
  /** True when the loaded messages may be outdated. They are loaded again when the chat opens. */
  isDirty: boolean;
  /** True when there may be older messages than the loaded ones. */
  isTopScroll: boolean;
  /** True when there may be newer messages than the loaded ones. */
  isBottomScroll: boolean;
  /**
   * Server ID of the first message that arrived while earlier messages were missing. The missing messages belong
   * directly above this one.
   */
  looseFrom?: number;
  historyLoadError?: string | null;
  /** When messages were last loaded. */
  lastGetHistoryTimeStamp: number;
  catchUpLandedAt?: number;
  lastScrollTop?: number;
  landOnAnchorPending?: boolean;
  /** The `id` of the message to scroll to. */
  messageIdInView?: string | null;
  /**
   * When the user last jumped to the message `highlightMessageId`, for example from the search. A new time makes the
   * chat scroll to this message again.
   */
  highlightedAt?: number;
  highlightMessageId?: string | null;
  repliedMessageIdsNotFound?: string[];
  isShowNewMessageText: boolean;
  /**
   * Number of messages that were unread when the user opened the chat or returned to it. The "new messages" line is
   * shown above them.
   */
  openUnreadCount?: number;
  newMessagesLineId?: string | null;
  /** Number of unread messages that aren't loaded yet. Until they are, the "new messages" line is too far down. */
  newMessagesAbove?: number;
  /** False when the chat is hidden because the list shows only unread chats. */
  isShowChat: boolean;
  isDeleteMsgsUIOn: boolean;
  messageBody: string;
  multimediaMessageBody: AttachmentItem[];
  replyMessageBody: Message | null;
  chatActivity: { compose: string[]; paused: string[]; str: string };
  lastTypingEventTime: string | number;
  lastTypingEvent: string;
}

/** A file of a message. Not every message format of the server contains the optional fields. */
export interface Attachment {
  id: number;
  name: string;
  contentType: string;
  size: number;
  downloadUrl: string;
  mlink: string;
  storageUrl: string;
  streamUrl: string;
  apiDocumentPath?: string;
  apiDownloadPath?: string;
  mediaType?: string;
  processingStatus?: string;
  thumbnailUrl?: string;
  hlsPlaylistUrl?: string;
  playbackUrl?: string;
  previewUrl?: string;
  subtitleUrl?: string;
  durationSeconds?: number;
  widthPx?: number;
  heightPx?: number;
  durationMs?: number;
  previewUrl1?: string;
  previewUrl2?: string;
}

type MessageStatus = 'sending' | 'sent' | 'failed';

export interface Message {
  /** The key in the messages store. To find a message from the server, compare `serverId` instead. */
  id: string;
  serverId: number | null;
  clientUuid?: string | null;
  chatId: string | null;
  teamId: number | null;
  isGroupChat: boolean;
  createdAt: number | null;

  userId: number | null;
  userName?: string | null;
  userImage?: string | null;
  userDesignation?: string | null;
  isAiAuthor?: boolean;

  message: string;
  mentionTags: MentionTags | null;
  mentionChannels?: KnownChannel[];
  /**
   * The text as markup, only if it mentions a group. When the user edits the message, the editor needs the markup to
   * keep the mention.
   */
  bodyWithGroups?: string | null;
  msgType: string;
  msgSubType: string | null;
  isSystemMsg: boolean;
  systemKind: string | null;
  isEdited: boolean;
  editedAt?: number | null;
  isDeleted?: boolean;
  /** True when the server hides the body from this user. */
  bodyMasked?: boolean;
  /** True when the text was too long for the push event. It is then loaded separately. */
  isBodyOmitted?: boolean;
  translatedText?: string | null;
  translationVisible?: boolean;

  /** The first file, or an empty object. */
  attachment: Partial<Attachment>;
  attachments: Attachment[];
  downloadProgress: number;
  reactions: Reaction[];

  isSeen: boolean;
  /** Null when the delivery status is unknown. */
  isDelivered: boolean | null;
  deliveredAt: string | number | null;
  isSendFailed: boolean;
  messageStatus?: MessageStatus | null;

  isImportant: boolean;
  isReadReceipt: boolean;
  /** True when the user has acknowledged the message. */
  markAsAcked: boolean;
  msgAckAt: string | number | null;
  lastAckAt?: number | null;
  workflowParticipantsCount: number;
  ackEligibleCount: number;

  repliedMsg: RepliedMessage | null;
  /** True for a reply in a thread. `threadOnly` is true when the reply shows only there and not in the chat. */
  inThread: boolean;
  threadOnly: boolean;
  /** The thread that this message began. */
  thread: ThreadSummary | null;

  pinned?: boolean;
  pinnedAt?: number | null;
  pinnedBy?: PersonRef | null;
  saved?: boolean;
  permalink?: string | null;
  linkPreview?: LinkPreview | null;
  aiAffordances?: AiAffordances;
  card?: Card | null;
  poll?: Poll | null;
  transcript?: VoiceTranscript | null;
  isPushToTalk?: boolean;
  escalation?: Escalation | null;
  forwardedFrom?: ForwardedFrom | null;
  driveFile?: DriveFile | null;
  recorderRecordingId?: number;
  notepadTask?: NotepadTask | null;
  sharedRecordTag?: SharedRecordTag | null;
  /** True when the body contains a link to a shared capture. `toMessage` doesn't check this, and always sets false. */
  isOmbrel: boolean;
}

/** The fields of a message that the thread panel and the pinned panel use. */
export interface ThreadMessage
  extends Pick<
    Message,
    | 'id'
    | 'serverId'
    | 'userId'
    | 'message'
    | 'mentionChannels'
    | 'bodyWithGroups'
    | 'createdAt'
    | 'isEdited'
    | 'isSystemMsg'
    | 'msgType'
    | 'msgSubType'
    | 'attachment'
    | 'attachments'
    | 'threadOnly'
    | 'aiAffordances'
    | 'reactions'
    | 'saved'
    | 'pinned'
    | 'bodyMasked'
    | 'isBodyOmitted'
    | 'linkPreview'
    | 'transcript'
    | 'poll'
    | 'forwardedFrom'
    | 'sharedRecordTag'
    | 'translatedText'
    | 'translationVisible'
  > {
  userName: string | null;
  userImage: string | null;
  mentionTags: MentionTags;
  clientUuid: string | null;
  isAiAuthor: boolean;
  permalink?: string;
  /** True for the user's own reply until the server has confirmed it. */
  pending?: boolean;
}

interface CustomStatusData {
  clearAfter: string | null;
  isDoNotDisturb: boolean | null;
  emoji: string | null;
  statusExpireTime: string | number | null;
  statusMessage: string | null;
  statusSetTime: string | number | null;
}

export interface Person {
  id: number;
  name: string;
  email: string | null;
  photo: string | null;
  imageUrl: string | null;
  hasDefaultImage: boolean;
  onlineState: OnlineState | null;
  presenceId: number;
  isDnd: boolean;
  /** The user's status text. Shown under their name instead of the presence, for example instead of "Online". */
  statusMsg: string;
  customStatusData: CustomStatusData | null;
  /**
   * The kind of user as a letter, for example "S" for staff. Known only for the signed-in user of an older server. All
   * others get "E".
   */
  type: string | null;
  /** The name by which mentions of this user are found in a text. */
  mention: string | null;
  lastActiveAt: number | null;
  /** When the signed-in user last interacted with this person. */
  lastInteractedAt: number | null;
  level: number;
  points: number;
  pointsToNextLevel: number;
  isLastLevel?: boolean;
  totalPoints?: number;
  levelImg: string;
  iconProps: { class?: string | null; background?: string | null; color?: string | null } | null;
  lookaheadValue: string;

  // The fields below are set only for the signed-in user.
  originalProfilePhoto?: string | null;
  userFirstName?: string | null;
  subType?: string | null;
  isRestricted?: boolean;
  intranet_admin?: boolean;

  // The fields below are valid only for members of a room.
  memberId?: number;
  role?: string | null;
  isAdmin?: boolean;
  joinedAt?: number;
}
