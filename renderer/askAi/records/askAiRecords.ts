import type { Citation } from '../../server/chatAdapters/records';

/** A file that was uploaded for a question; its first four members go back to the server under these names. */
export interface AskAiAttachment {
  signed_id: string;
  filename: string;
  content_type: string;
  byte_size: number;
  /** Finds the picked file for a preview, see `attachments.ts`. */
  previewKey?: object;
}

export interface AskAiUpload {
  id: string;
  /** Finds the picked file: files themselves stay out of the store. */
  fileKey: object;
  filename: string;
  status: 'uploading' | 'failed';
}

export const ASK_AI_CHAT_VERBS = ['summarize', 'catch_up', 'draft_reply'] as const;

/** What the assistant was asked to do in a chat, and in which. */
export interface AskAiChatVerb {
  verb: (typeof ASK_AI_CHAT_VERBS)[number];
  roomId: number;
  threadRootId: number | null;
  /** Only outside a thread. */
  messageId?: number;
  /** Only to catch up: the last message that the person had read. */
  sinceMessageId?: number;
  posted?: true;
  /** Only known of answers that were read from the history. */
  history?: { inThread: boolean; postable: boolean; mayReply: boolean };
}

/** One of the places that an answer rests on. */
export interface AskAiSource {
  title: string;
  href?: string;
  /** As it stands in the answer: "[2]". */
  marker?: string;
  excerpt?: string;
  trustLine?: { text: string; warning: boolean }[];
  changedSince?: true;
  updatedAt?: string;
  /** Whom it applies to, when the person is not among them. */
  appliesLabel?: string;
  languageLabel?: string;
}

export interface AskAiProvenance {
  kind?: string;
  citation_count?: number;
  verified_count?: number;
  sources?: AskAiSource[];
}

/** A part of an answer that is drawn as a control: a chart, a form, a table. */
export type AskAiComponent = { type: string } & Record<string, unknown>;

export interface AskAiUiResponse {
  kind?: string;
  components?: AskAiComponent[];
  fallback_text?: string;
}

/** An action that waits for the person's yes. */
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

/** What only an answer has. A member is missing when the server told nothing usable of it. */
export interface AskAiTurnExtras {
  turnId?: string;
  correctable?: false;
  feedbackAllowed?: false;
  feedback?: 'up' | 'down';
  feedbackDetails?: AskAiFeedbackDetails;
  /** The one agent that answered. */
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
  /** The answer is still being written. */
  partial?: boolean;
  timestamp?: string | number;
  attachments?: AskAiAttachment[];
  chatVerb?: AskAiChatVerb;
  citations?: Citation[];
  escalated?: true;
  forms?: Record<string, AskAiFormOutcome>;
}

/** What an answered confirmation or form leads to. */
export type AskAiNextTurn = Pick<AskAiTurnExtras, 'uiResponse' | 'confirmation'>;

/** Where a search found its words. */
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
  /** Only of threads that a search found. */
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

/** Paths of the tenant's web pages about the assistant. */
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
