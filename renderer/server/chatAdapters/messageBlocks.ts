/** This file declares the parts that a message can have besides its text. */

export interface PersonRef {
  id: number;
  name: string;
}

export interface Reaction {
  key: string;
  /** The users who reacted with this emoji, in the order of their reactions. */
  user_ids: number[];
}

/** The message that another one replies to, as shown above the reply. */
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
  /** Set when the link leads to a record that was shared from another app, for example a plan. */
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
  /** A path on the tenant's website. */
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

/** A request from a connected app, for example to approve something. */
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

export interface NotepadTask {
  taskId: number;
  title: string;
  /** For example 2025-03-04. */
  dueOn: string | null;
  fromUserId: number | null;
  noteId: number | null;
  noteTitle: string | null;
}

export interface SharedRecordTag {
  app: string | null;
  label: string | null;
  title: string | null;
  url: string;
}

/** The Drive file that a message shares, with the server's field names. */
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
  /** Indexes of the options that the user chose. */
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

/** The plan to notify a backup person if a message isn't acknowledged in time. */
export interface Escalation {
  state: EscalationState;
  backupId: number | null;
  backupName: string | null;
  /** When the backup person will be notified. `escalatedAt` is set once this has happened. */
  escalateAt: number | null;
  escalatedAt: number | null;
  pendingCount: number | null;
  waitLabel: string | null;
  canCancel: boolean;
}

type ActionRequestKind = 'create_task' | 'schedule_huddle' | 'create_ticket' | 'generic';
export type ActionRequestStatus = 'pending' | 'confirmed' | 'cancelled' | 'expired';

/** An action that the AI proposes. It happens only after somebody confirms it. */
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

export interface Citation {
  roomId: number;
  messageId: number;
  text: string;
  threadRootId?: number;
}

export interface AiAffordances {
  /** Why the AI wrote the message. */
  provenance?: 'mention' | 'trigger' | 'proactive' | 'summary';
  actionRequest?: ActionRequest;
  citations?: Citation[];
}
