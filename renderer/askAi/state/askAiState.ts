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

/** What the composer's writing help can do, by the names that the server gives. */
export interface AskAiComposerCapabilities {
  modes: (ComposerAssistMode | (string & {}))[];
  formats: string[];
  context_scopes: string[];
}

/** A passage of an answer that the next question is about. */
export interface AskAiQuote {
  text: string;
  /** The answer that the text was taken from, and where it stands in it. */
  sourceKey: string;
  start: number;
  end: number;
  sourceText: string;
}

export interface AskAiReadingPosition {
  top: number;
  /** The list stays at its end as the answer grows. */
  following: boolean;
  anchor?: { key: string; offset: number };
}

export interface AskAiConversationView {
  /** Keys of the answers whose sources are open. */
  expandedSources: string[];
  position?: AskAiReadingPosition;
}

/** An earlier question that is changed before it is asked again. The composer works with it in place of the draft. */
export interface AskAiQuestionEdit {
  draft: string;
  attachments: AskAiAttachment[];
  uploads: AskAiUpload[];
  agent: AskAiAgent | null;
  quote?: AskAiQuote;
  chatVerb?: AskAiChatVerb;
  /** The question that the verb belongs to: another one is asked without it. */
  chatVerbFor?: string;
}

/** A question that the server hasn't taken, as far as is known here. */
export interface AskAiUnsentQuestion {
  text: string;
  attachments: AskAiAttachment[];
  /** The answer that it followed. */
  after: string | null;
}

/** Beside the keys of conversations, the empty text stands for the one that has no id yet. */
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
  /** The settings were loaded at least once. */
  hydrated: boolean;

  conversationId: string | null;
  /** The latest new chat while nothing was asked in it; the empty text until the server has made it. */
  unasked: string | null;
  /** Under which id the latest new chat goes on. */
  newChatBecame: string | null;
  /** Rises with each conversation that is shown. One that only gets its id is still the same. */
  shownCount: number;
  status: 'idle' | 'streaming' | 'error';
  /** What the assistant is doing, and why the last answer failed: text keys, or the server's words. */
  statusText: string | null;
  error: string | null;
  /** At most the last one is partial. */
  messages: AskAiMessageRecord[];
  transcriptStatus: AskAiLoadStatus;
  /** Conversations with an answer that the person hasn't seen, the latest last. */
  unreadConversationIds: string[];
  /** Each rise brings the end of the transcript into view, or the focus into the composer. */
  latestRequestTick: number;
  composerFocusTick: number;

  /** A question that the composer takes over once. */
  seedDraft: string | null;
  /** A question about a chat that had to wait for the answer before it. */
  heldChatVerb: { question: string; chatVerb: AskAiChatVerb } | null;
  drafts: ByConversation<string>;
  /** They return to the draft when their conversation is read and lacks them. */
  unsent: ByConversation<AskAiUnsentQuestion[]>;
  draftQuotes: ByConversation<AskAiQuote>;
  conversationViews: ByConversation<AskAiConversationView>;
  questionEdits: ByConversation<AskAiQuestionEdit>;

  view: { kind: 'chat' | 'history' | 'saved' | 'prompts' | 'memory' };
  threads: AskAiThread[];
  threadsStatus: AskAiLoadStatus;
  /** Rises with every change of one thread: a list that was asked for before is older than that. */
  threadsRevision: number;
  canManageThreads: boolean;
  threadSearch: { query: string; results: AskAiThread[]; status: AskAiLoadStatus; requestId: string | null };

  agents: AskAiAgent[];
  pinnedAgent: AskAiPinnedAgent | null;
  /** Asked with the next question. */
  composerAgent: AskAiAgent | null;
  prompts: AskAiPrompt[];
  promptsStatus: AskAiLoadStatus;
  promptsTruncated: boolean;
  memory: { facts: AskAiMemoryFact[]; total: number; enabled: boolean; status: AskAiLoadStatus };
  helpAgents: AskAiHelpAgent[];

  pendingAttachments: ByConversation<AskAiAttachment[]>;
  pendingUploads: ByConversation<AskAiUpload[]>;
  /** Actions proposed in chats that are being confirmed or cancelled. */
  resolvingActionIds: Record<string, true>;
  savedAnswers: {
    enabled: boolean;
    canSave: boolean;
    rows: SavedAnswerRow[];
    status: AskAiLoadStatus;
    nextBefore: number | null;
    error: string | null;
    /** The saved answers of each conversation that was looked at. */
    marks: ByConversation<SavedAnswerRow[]>;
    /** What is being saved or taken back. */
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

/** The key under which a draft and what belongs to it are kept. */
export const conversationKey = ({ conversationId }: Pick<AskAiState, 'conversationId'>): string => conversationId ?? '';

function joined(before: unknown, added: unknown): unknown {
  if (typeof before === 'string') return `${before}\n\n${added}`;
  return Array.isArray(before) && Array.isArray(added) ? [...before, ...added] : added;
}

/** What was written in one conversation belongs to another one from now on. */
export function moveWritings(state: AskAiState, from: string, to: string): void {
  const { drafts, unsent, draftQuotes, conversationViews, questionEdits, pendingAttachments, pendingUploads } = state;
  const written = [drafts, unsent, draftQuotes, conversationViews, questionEdits, pendingAttachments, pendingUploads];
  for (const kept of written as ByConversation<unknown>[]) {
    if (!(from in kept)) continue;
    kept[to] = joined(kept[to], kept[from]);
    delete kept[from];
  }
}

/** What was written before the conversation had an id goes along with it. */
export function adoptConversationId(state: AskAiState, id: string): void {
  if (state.conversationId === null) {
    moveWritings(state, '', id);
    state.newChatBecame = id;
  } else if (state.conversationId !== id) state.shownCount += 1;
  state.conversationId = id;
}

/** The person is in a new chat that the server has yet to make. */
export const isInUnmadeChat = ({ conversationId, unasked }: AskAiState): boolean =>
  conversationId === null && unasked === '';

/** The values without one of them, and that one last where it belongs to them. */
export const putLast = (values: readonly string[], value: string, belongs = true): string[] => [
  ...values.filter((each) => each !== value),
  ...(belongs ? [value] : []),
];
