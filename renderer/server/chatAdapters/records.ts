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

/** "A" is a group, "CH" a channel; "GP" is what older records call a channel. */
export type ConvSubType = 'A' | 'CH' | 'GP';

/** Something the person may not do in a room, and the server's words for it. */
export interface Restriction {
  code: string;
  message: string;
}

/** What a channel shows in place of a photo. */
export interface ChannelLook {
  emoji: string | null;
  color: string;
  /** Somebody chose it; otherwise the server made it up. */
  chosen: boolean;
}

export type PermissionCode =
  'other_member_invite' | 'can_view_member' | 'im_permission' | 'important_msg_sender' | 'thread_replies';

/** Letters that tell who may do what in a room. */
export type PermissionCodes = Partial<Record<PermissionCode, string>>;

/** A file picked for a chat's next message. */
export interface AttachmentItem {
  type: 'filePathImage' | 'filePathOther' | 'clipboardImage';
  id: string;
  fileObj: File;
  /** Where the file lies; the browser build doesn't know it. */
  path?: string;
}

/**
 * A row of the chat list. Records made for a chat known by its id alone lack what only the server tells, so those
 * members are optional.
 */
export interface Chat {
  /** "G" and the room of a group or channel; "P" and the other person of a direct chat. */
  id: string;
  userId: number | null;
  /** The room. */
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
  /** Set when the room follows a list that the company keeps elsewhere. */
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
  /** The level in force, the person's own choice (null follows the room), and the room's. */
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
  /** The key of the chat's last message. */
  lastMsgId?: string;
  lastMsgPreview?: string;
  draftPreview?: string | null;
  lookaheadValue: string;

  // What follows is the page's own; the server sends none of it.

  /** What stands in the chat's box, and not on the server, as the row of the chat shows it. */
  writtenPreview?: string | null;
  /** Keys of the loaded messages, oldest first. */
  messageIds: string[];
  /** The loaded history may be out of date and is read again when the chat opens. */
  isDirty: boolean;
  /** Older messages may exist above the loaded ones. */
  isTopScroll: boolean;
  /** Newer messages may exist below the loaded ones. */
  isBottomScroll: boolean;
  /** The server's id of the first loaded message that came while others may have been missing above it. */
  looseFrom?: number;
  historyLoadError?: string | null;
  /** When messages were last loaded. */
  lastGetHistoryTimeStamp: number;
  catchUpLandedAt?: number;
  lastScrollTop?: number;
  landOnAnchorPending?: boolean;
  /** The key of the message to bring into view. */
  messageIdInView?: string | null;
  /** When it was last asked for: a second click leads there again. */
  highlightedAt?: number;
  highlightMessageId?: string | null;
  repliedMessageIdsNotFound?: string[];
  isShowNewMessageText: boolean;
  /** Both as they were when the chat was opened. */
  openUnreadCount?: number;
  newMessagesLineId?: string | null;
  /** How many unread messages are still to be loaded above that line. */
  newMessagesAbove?: number;
  /** False hides the row while only unread chats show. */
  isShowChat: boolean;
  isDeleteMsgsUIOn: boolean;
  messageBody: string;
  multimediaMessageBody: AttachmentItem[];
  replyMessageBody: Message | null;
  chatActivity: { compose: string[]; paused: string[]; str: string };
  lastTypingEventTime: string | number;
  lastTypingEvent: string;
}

/** A file of a message. Records read from the older list form lack the optional members. */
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
  /** The record's key in the messages store; look a message of the server up by `serverId` instead. */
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
  /** The body as it was written, if it names a group: it is edited with it. */
  bodyWithGroups?: string | null;
  msgType: string;
  msgSubType: string | null;
  isSystemMsg: boolean;
  systemKind: string | null;
  isEdited: boolean;
  editedAt?: number | null;
  isDeleted?: boolean;
  /** The server hides the body from this person. */
  bodyMasked?: boolean;
  /** The event that brought the message had no room for its text, which is on its way. */
  isBodyOmitted?: boolean;
  translatedText?: string | null;
  translationVisible?: boolean;

  /** The first file; an empty record when there is none. */
  attachment: Partial<Attachment>;
  attachments: Attachment[];
  downloadProgress: number;
  reactions: Reaction[];

  isSeen: boolean;
  /** Null: nothing is known of its delivery. */
  isDelivered: boolean | null;
  deliveredAt: string | number | null;
  isSendFailed: boolean;
  messageStatus?: MessageStatus | null;

  isImportant: boolean;
  isReadReceipt: boolean;
  /** The person has acknowledged it. */
  markAsAcked: boolean;
  msgAckAt: string | number | null;
  lastAckAt?: number | null;
  workflowParticipantsCount: number;
  ackEligibleCount: number;

  repliedMsg: RepliedMessage | null;
  /** A reply inside a thread, and whether it shows there alone. */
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
  /** The body holds a link to a shared capture. */
  isOmbrel: boolean;
}

/** What the thread and pinned panels keep of a message. */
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
  /** An own reply that the server has not confirmed yet. */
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
  /** Shown under the name in place of the presence. */
  statusMsg: string;
  customStatusData: CustomStatusData | null;
  /** "E" for a colleague; a signed-in person's own record carries the server's letter. */
  type: string | null;
  /** What mentions of the person are matched by. */
  mention: string | null;
  lastActiveAt: number | null;
  /** With the signed-in person. */
  lastInteractedAt: number | null;
  level: number;
  points: number;
  pointsToNextLevel: number;
  isLastLevel?: boolean;
  totalPoints?: number;
  levelImg: string;
  iconProps: { class?: string | null; background?: string | null; color?: string | null } | null;
  lookaheadValue: string;

  // Of the signed-in person.
  originalProfilePhoto?: string | null;
  userFirstName?: string | null;
  subType?: string | null;
  isRestricted?: boolean;
  intranet_admin?: boolean;

  // Of a room's member.
  memberId?: number;
  role?: string | null;
  isAdmin?: boolean;
  joinedAt?: number;
}
