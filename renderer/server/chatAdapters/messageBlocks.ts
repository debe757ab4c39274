/** The blocks that a message may carry beside its text. */

export interface PersonRef {
  id: number;
  name: string;
}

export interface Reaction {
  /** The emoji. */
  key: string;
  /** Who reacted with it, in the order they did. */
  user_ids: number[];
}

/** The message that another one answers, as shown above it. */
export interface RepliedMessage {
  id: number | null;
  createdAt: number;
  message: string | null;
  userId: number | null;
  userName: string | null;
  ackType: string | null;
  isDeleted?: boolean;
  attachment: { id: number; name: string; previewUrl: string; contentType: string } | null;
}

export interface LinkPreview {
  url: string;
  title: string | null;
  description: string | null;
  imageUrl: string | null;
  site: string;
  /** The server built it from a shared item. */
  fromShare?: true;
}

export interface CardField {
  label: string | null;
  value: string | null;
  change: { from: string; to: string } | null;
}

export interface CardPerson {
  name: string;
  line: string | null;
  imageUrl: string | null;
}

export interface CardRow {
  kindLabel: string;
  subject: string;
  subjectSecondary: string | null;
  summary: string | null;
  amount: string | null;
  urgencyLabel: string | null;
  details: CardField[];
  /** A path inside the tenant's site. */
  deepLink: string | null;
  deepLinkLabel: string | null;
  approveLabel: string | null;
  rejectLabel: string | null;
  approvedLabel: string | null;
  approvedKey: string | null;
  rejectedLabel: string | null;
  rejectedKey: string | null;
  actLabel: string | null;
  blockedReason: string | null;
  imageUrl: string | null;
  imageAlt: string | null;
  people: CardPerson[];
  more: string | null;
}

export type CardKind = 'approval' | 'acknowledge' | 'sign' | 'link' | 'notice' | 'open_shift' | 'app_event';
type CardStatus = 'pending' | 'approved' | 'rejected' | 'done' | 'gone';

/** What a connected app asks of the reader. */
export interface Card {
  id: number;
  kind: CardKind;
  status: CardStatus;
  decidedBy: PersonRef | null;
  decidedAt: number | null;
  outcome: 'approved' | 'rejected' | null;
  decidedVia: string | null;
  goneReason: string | null;
  canApprove: boolean;
  canReject: boolean;
  declineNeedsReason: boolean;
  canAct: boolean;
  actNeedsApp: boolean;
  pendingApproval: boolean;
  row: CardRow;
}

export interface ForwardedFrom {
  messageId: number;
  roomId: number;
  author: { id: number | null; name: string };
  roomLabel: string;
  roomKind: 'public_channel' | 'private_channel' | 'group' | 'direct' | null;
  note: string;
  quotedText: string;
  attachmentCount: number;
  permalink: string | null;
}

/** A task of the AI notepad, shared into the chat. */
export interface NotepadTask {
  taskId: number;
  title: string;
  /** Year, month and day joined by hyphens. */
  dueOn: string | null;
  fromUserId: number | null;
  noteId: number | null;
  noteTitle: string | null;
}

/** A record of another app, shared into the chat. */
export interface SharedRecordTag {
  app: string | null;
  label: string | null;
  title: string | null;
  url: string;
}

/** The drive file that a message shares, as the server names its members. */
export interface DriveFile {
  id: string;
  drive_id: string;
  name: string;
  byte_size: number;
  content_type: string | null;
}

export interface Poll {
  id: number;
  question: string;
  options: { text: string; votes: number }[];
  totalVotes: number;
  voterCount: number;
  /** The places of the options that the person chose. */
  myVotes: number[];
  closed: boolean;
  allowMultiple: boolean;
  authorId: number | null;
}

export interface VoiceTranscript {
  status: 'pending' | 'completed' | 'failed';
  text: string | null;
  error: string | null;
}

export type EscalationState = 'pending' | 'notified' | 'everyone_confirmed' | 'not_delivered' | 'barred' | 'expired';

/** Somebody else is told when those whom a message addresses don't confirm it in time. */
export interface Escalation {
  state: EscalationState;
  backupId: number | null;
  backupName: string | null;
  /** When the backup is due to be told, and when they were. */
  escalateAt: number | null;
  escalatedAt: number | null;
  pendingCount: number | null;
  waitLabel: string | null;
  canCancel: boolean;
}

type ActionRequestKind = 'create_task' | 'schedule_huddle' | 'create_ticket' | 'generic';
export type ActionRequestStatus = 'pending' | 'confirmed' | 'cancelled' | 'expired';

/** What the AI proposes to do once somebody confirms it. */
export interface ActionRequest {
  id: string;
  kind: ActionRequestKind;
  summary: string;
  invokerUserId: number | null;
  permittedConfirmerIds: number[];
  status: ActionRequestStatus;
  resolvedByUserId: number | null;
  expiresAt: string | null;
}

/** A chat message that an answer of the AI draws on. */
export interface Citation {
  roomId: number;
  messageId: number;
  text: string;
  threadRootId?: number;
}

export interface AiAffordances {
  /** What led the AI to write. */
  provenance?: 'mention' | 'trigger' | 'proactive' | 'summary';
  actionRequest?: ActionRequest;
  citations?: Citation[];
}
