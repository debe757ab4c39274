import type { ComposerAssistMode } from '../../server/apiSchemas/askAi';
import type {
  AskAiAgent,
  AskAiAttachment,
  AskAiChatVerb,
  AskAiHelpAgent,
  AskAiLinks,
  AskAiMemoryFact,
  AskAiMessageRecord,
  AskAiPinnedAgent,
  AskAiPrompt,
  AskAiThread,
  AskAiUpload,
} from '../records/askAiRecords';
import { toAskAiLinks } from '../records/toAskAiThread';
import type { SavedAnswerRow } from '../service/savedAnswers';

export type AskAiLoadStatus = 'idle' | 'loading' | 'loaded' | 'error';

/** What the server's writing help supports. `modes` can contain values that this app doesn't know. */
export interface AskAiComposerCapabilities {
  modes: (ComposerAssistMode | (string & {}))[];
  formats: string[];
  context_scopes: string[];
}

/** A part of an answer that the user is quoting in the next question. */
export interface AskAiQuote {
  text: string;
  /**
   * Key of the quoted answer. `sourceText` is the selected text, and `start` and `end` are its position in the answer.
   */
  sourceKey: string;
  start: number;
  end: number;
  sourceText: string;
}

export interface AskAiReadingPosition {
  top: number;
  /** True when the conversation scrolls along with a growing answer. */
  following: boolean;
  anchor?: { key: string; offset: number };
}

export interface AskAiConversationView {
  /** Keys of the answers whose full list of sources is open. */
  expandedSources: string[];
  position?: AskAiReadingPosition;
}

/** An earlier question that the user is editing. The question field shows it instead of the draft. */
export interface AskAiQuestionEdit {
  draft: string;
  attachments: AskAiAttachment[];
  uploads: AskAiUpload[];
  agent: AskAiAgent | null;
  quote?: AskAiQuote;
  chatVerb?: AskAiChatVerb;
  /** The original text of the question. If the user changes this text, `chatVerb` no longer fits and is not sent. */
  chatVerbFor?: string;
}

/** A question that may not have reached the server. */
export interface AskAiUnsentQuestion {
  text: string;
  attachments: AskAiAttachment[];
  /** ID of the last answer before this question. Null when there is none. */
  after: string | null;
}

/** Keyed by conversation ID. The empty key is for a new conversation without an ID. */
type ByConversation<Value> = Record<string, Value>;

export interface AskAiState {
  available: boolean;
  composerAssistEnabled: boolean;
  composerCapabilities?: AskAiComposerCapabilities;
  replyContextScopes?: string[];
  summariesEnabled: boolean;
  unreadDigestEnabled: boolean;
  retrievalEnabled: boolean;
  chatAgentEnabled: boolean;
  smartRepliesEnabled: boolean;
  voiceEnabled: boolean;
  clearEnabled: boolean;
  escalationEnabled: boolean;
  links: AskAiLinks;
  /** True when the assistant's settings were loaded at least once. */
  hydrated: boolean;

  conversationId: string | null;
  /**
   * ID of the new chat in which the user hasn't asked anything yet. Empty until the server has created this chat. Null
   * when there is no such chat.
   */
  unasked: string | null;
  /** ID that the latest new chat has received from the server. */
  newChatBecame: string | null;
  /** Increased when another conversation is shown, but not when a new conversation receives its ID from the server. */
  shownCount: number;
  status: 'idle' | 'streaming' | 'error';
  /**
   * `statusText` says what the assistant is doing, and `error` why the last answer failed. Both are translation keys or
   * messages from the server.
   */
  statusText: string | null;
  error: string | null;
  /** At most one message is `partial`: the answer that is being written. */
  messages: AskAiMessageRecord[];
  /**
   * The messages of conversations that the user has left. They contain data that the server doesn't send, for example
   * which forms were submitted.
   */
  leftMessages: ByConversation<AskAiMessageRecord[]>;
  transcriptStatus: AskAiLoadStatus;
  /** IDs of conversations with an unread answer. The conversation with the latest answer comes last. */
  unreadConversationIds: string[];
  /**
   * Increasing `latestRequestTick` scrolls to the end of the conversation. Increasing `composerFocusTick` focuses the
   * question field.
   */
  latestRequestTick: number;
  composerFocusTick: number;

  /** Text to add to the question field, for example a prompt from the library. Reset to null once it was added. */
  seedDraft: string | null;
  /**
   * A question about a chat that could not be sent yet, for example because another answer was being written.
   * `chatVerb` is the assistant's task, such as a summary.
   */
  heldChatVerb: { question: string; chatVerb: AskAiChatVerb } | null;
  drafts: ByConversation<string>;
  /**
   * Questions that may not have reached the server. They are moved back to the draft if the loaded conversation doesn't
   * contain them.
   */
  unsent: ByConversation<AskAiUnsentQuestion[]>;
  draftQuotes: ByConversation<AskAiQuote>;
  conversationViews: ByConversation<AskAiConversationView>;
  questionEdits: ByConversation<AskAiQuestionEdit>;

  view: { kind: 'chat' | 'history' | 'saved' | 'prompts' | 'memory' };
  threads: AskAiThread[];
  threadsStatus: AskAiLoadStatus;
  /** Increased when a conversation is renamed or pinned. Lists that were requested earlier are then outdated. */
  threadsRevision: number;
  canManageThreads: boolean;
  threadSearch: { query: string; results: AskAiThread[]; status: AskAiLoadStatus; requestId: string | null };

  agents: AskAiAgent[];
  pinnedAgent: AskAiPinnedAgent | null;
  /** The agent that the user has chosen for the next question. */
  composerAgent: AskAiAgent | null;
  prompts: AskAiPrompt[];
  promptsStatus: AskAiLoadStatus;
  promptsTruncated: boolean;
  memory: { facts: AskAiMemoryFact[]; total: number; enabled: boolean; status: AskAiLoadStatus };
  helpAgents: AskAiHelpAgent[];

  pendingAttachments: ByConversation<AskAiAttachment[]>;
  pendingUploads: ByConversation<AskAiUpload[]>;
  /** IDs of proposed actions whose confirmation or cancellation is being sent to the server. */
  resolvingActionIds: Record<string, true>;
  savedAnswers: {
    enabled: boolean;
    canSave: boolean;
    rows: SavedAnswerRow[];
    status: AskAiLoadStatus;
    nextBefore: number | null;
    error: string | null;
    /** The saved answers of each conversation that was opened. */
    marks: ByConversation<SavedAnswerRow[]>;
    /** Keys of answers that are being saved or removed, see `savedAnswerKey`. */
    busy: string[];
  };
}

export const initialAskAiState: AskAiState = {
  available: false,
  composerAssistEnabled: false,
  summariesEnabled: false,
  unreadDigestEnabled: false,
  retrievalEnabled: false,
  chatAgentEnabled: false,
  smartRepliesEnabled: false,
  voiceEnabled: false,
  clearEnabled: true,
  escalationEnabled: false,
  links: toAskAiLinks(null),
  hydrated: false,
  conversationId: null,
  unasked: null,
  newChatBecame: null,
  shownCount: 0,
  status: 'idle',
  statusText: null,
  error: null,
  messages: [],
  leftMessages: {},
  transcriptStatus: 'idle',
  unreadConversationIds: [],
  latestRequestTick: 0,
  composerFocusTick: 0,
  seedDraft: null,
  heldChatVerb: null,
  drafts: {},
  unsent: {},
  draftQuotes: {},
  conversationViews: {},
  questionEdits: {},
  view: { kind: 'chat' },
  threads: [],
  threadsStatus: 'idle',
  threadsRevision: 0,
  canManageThreads: false,
  threadSearch: { query: '', results: [], status: 'idle', requestId: null },
  agents: [],
  pinnedAgent: null,
  composerAgent: null,
  prompts: [],
  promptsStatus: 'idle',
  promptsTruncated: false,
  memory: { facts: [], total: 0, enabled: true, status: 'idle' },
  helpAgents: [],
  pendingAttachments: {},
  pendingUploads: {},
  resolvingActionIds: {},
  savedAnswers: {
    enabled: false,
    canSave: false,
    rows: [],
    status: 'idle',
    nextBefore: null,
    error: null,
    marks: {},
    busy: [],
  },
};

/**
 * Returns the key of the open conversation, under which its draft is stored. Empty while the conversation has no ID.
 */
export const conversationKey = ({ conversationId }: Pick<AskAiState, 'conversationId'>): string => conversationId ?? '';

function joined(before: unknown, added: unknown): unknown {
  if (typeof before === 'string') return `${before}\n\n${added}`;
  return Array.isArray(before) && Array.isArray(added) ? [...before, ...added] : added;
}

/** Moves the draft, attachments and other input from one conversation to another. */
export function moveUnsentInput(state: AskAiState, from: string, to: string): void {
  const { drafts, unsent, draftQuotes, conversationViews, questionEdits, pendingAttachments, pendingUploads } = state;
  const written = [drafts, unsent, draftQuotes, conversationViews, questionEdits, pendingAttachments, pendingUploads];
  for (const kept of written as ByConversation<unknown>[]) {
    if (!(from in kept)) continue;
    kept[to] = joined(kept[to], kept[from]);
    delete kept[from];
  }
}

/** Sets the ID of the open conversation. If it had none, its draft is moved to the new ID. */
export function adoptConversationId(state: AskAiState, id: string): void {
  if (state.conversationId === null) {
    moveUnsentInput(state, '', id);
    state.newChatBecame = id;
  } else if (state.conversationId !== id) state.shownCount += 1;
  state.conversationId = id;
}

/** True while the open chat is new and does not exist on the server yet. */
export const isInNewChat = ({ conversationId, unasked }: AskAiState): boolean =>
  conversationId === null && unasked === '';

/** Adds a value at the end of the list, or moves it there. If `belongs` is false, removes the value instead. */
export const putLast = (values: readonly string[], value: string, belongs = true): string[] => [
  ...values.filter((each) => each !== value),
  ...(belongs ? [value] : []),
];
