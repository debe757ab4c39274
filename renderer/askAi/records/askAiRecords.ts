import type { Citation } from '../../server/chatAdapters/records';

/** A file that was uploaded for a question. The first four fields are named as in the server's response. */
export interface AskAiAttachment {
  signed_id: string;
  filename: string;
  content_type: string;
  byte_size: number;
  /** Key of the local file, which is needed for a preview. See `attachments.ts`. */
  previewKey?: object;
}

export interface AskAiUpload {
  id: string;
  /** Key of the local file. The store can't contain File objects. */
  fileKey: object;
  filename: string;
  status: 'uploading' | 'failed';
}

export const ASK_AI_CHAT_VERBS = ['summarize', 'catch_up', 'draft_reply'] as const;

/** What the assistant was asked to do in a chat, for example to summarise it. */
export interface AskAiChatVerb {
  verb: (typeof ASK_AI_CHAT_VERBS)[number];
  roomId: number;
  threadRootId: number | null;
  /** ID of the message that the assistant was asked about. Never set in a thread. */
  messageId?: number;
  /** Only set for "catch_up": ID of the first unread message. */
  sinceMessageId?: number;
  posted?: true;
  /**
   * What the user is allowed to do with the answer, for example to post it in the chat. Only set for answers that were
   * loaded from the history.
   */
  history?: { inThread: boolean; postable: boolean; mayReply: boolean };
}

export interface AskAiSource {
  title: string;
  href?: string;
  /** The number of the source in the answer, for example "[2]". */
  marker?: string;
  excerpt?: string;
  trustLine?: { text: string; warning: boolean }[];
  changedSince?: true;
  updatedAt?: string;
  /** Says to whom the source applies, if it doesn't apply to the user. */
  appliesLabel?: string;
  languageLabel?: string;
}

export interface AskAiProvenance {
  kind?: string;
  citation_count?: number;
  verified_count?: number;
  sources?: AskAiSource[];
}

/** An interactive part of an answer, such as a chart, a form or a table. */
export type AskAiComponent = { type: string } & Record<string, unknown>;

export interface AskAiUiResponse {
  kind?: string;
  components?: AskAiComponent[];
  fallback_text?: string;
}

/** An action that the assistant carries out only after the user has confirmed it. */
export interface AskAiConfirmation {
  confirmationId: string;
  message?: string;
  rationale?: string;
  destructive?: true;
  confirmLabel?: string;
  cancelLabel?: string;
  action?: string;
  entryTitle?: string;
  resolved?: 'approved' | 'declined' | 'expired';
}

export type AskAiFollowUp =
  { kind: 'follow_up'; label: string; prompt: string } | { kind: 'resource' | 'action'; label: string; href: string };

export interface AskAiFormOutcome {
  state: 'submitted' | 'closed' | 'cancelled';
  note?: string;
}

export interface AskAiFeedbackDetails {
  reason?: string;
  comment?: string;
}

/** Fields that only answers have. A field is missing when the server sent no valid value. */
export interface AskAiTurnExtras {
  turnId?: string;
  correctable?: false;
  feedbackAllowed?: false;
  feedback?: 'up' | 'down';
  feedbackDetails?: AskAiFeedbackDetails;
  /** The agent that has answered. Not set when several agents have answered. */
  agentDomain?: string;
  provenance?: AskAiProvenance;
  followUps?: AskAiFollowUp[];
  uiResponse?: AskAiUiResponse;
  confirmation?: AskAiConfirmation;
  escalationOffer?: true;
}

/** A question or an answer of a conversation. */
export interface AskAiMessageRecord extends AskAiTurnExtras {
  role: 'user' | 'assistant';
  content: string;
  /** True while the answer is being written. */
  partial?: boolean;
  timestamp?: string | number;
  attachments?: AskAiAttachment[];
  chatVerb?: AskAiChatVerb;
  citations?: Citation[];
  escalated?: true;
  forms?: Record<string, AskAiFormOutcome>;
}

/** What the assistant shows after the user has confirmed an action or submitted a form, for example another form. */
export type AskAiActionResult = Pick<AskAiTurnExtras, 'uiResponse' | 'confirmation'>;

export interface AskAiThreadMatch {
  message: AskAiMessageRecord;
  query: string;
  snippet: string;
}

export interface AskAiThread {
  id: string;
  title: string | null;
  pinned?: boolean;
  active: boolean;
  status?: string;
  messageCount: number;
  updatedAt: string | null;
  lastMessageAt?: string;
  /** Whether the text that matches the search has been loaded. Only set for search results. */
  matchStatus?: 'loading' | 'loaded' | 'error';
  match?: AskAiThreadMatch;
}

export interface AskAiPrompt {
  id: number;
  slug: string | null;
  name: string;
  description: string;
  agentSlug: string | null;
  category: string | null;
  promptContent: string;
  source: 'tenant' | 'system';
  featured: boolean;
}

export interface AskAiMemoryFact {
  id: number;
  content: string;
  factType: string | null;
  category: string | null;
  confidence: number | null;
  rememberedAt: string | null;
  lastReferencedAt: string | null;
}

/** Paths of the company's web pages about the assistant. */
export interface AskAiLinks {
  dashboard: string | null;
  chat: string | null;
  history: string | null;
  memory: string | null;
  promptLibrary: string | null;
  journeys: string | null;
  admin: string | null;
}

export interface AskAiAgent {
  alias: string;
  name: string;
  description?: string;
  icon?: string;
}

export interface AskAiHelpAgent {
  name: string;
  slug?: string;
  icon?: string;
  exampleQuestions: string[];
}

export interface AskAiPinnedAgent {
  label: string;
  domain: string;
  agent?: string;
}
