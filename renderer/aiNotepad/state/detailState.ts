import type { Id } from '../../server/endpoints/pathParts';

export type DetailTab = 'note' | 'transcript' | (string & {});

/**
 * The place in a transcript to which the app scrolls when the user clicks a source of an AI response or of an outline.
 */
export interface TranscriptFocus {
  meetingId: Id;
  segmentId?: string;
  seq?: number;
  startMs?: number | null;
  text: string;
}

export interface AiChatScope {
  mode: 'all' | 'meeting' | 'notebook' | 'date_range';
  meetingId: string | null;
  notebookId: string | null;
  from: string | null;
  to: string | null;
}

/** The part of a transcript on which an AI response is based. */
export interface AiChatCitation {
  /** ID of a segment in the transcript. Empty when the AI has named none. */
  segmentId: string;
  text: string;
  meetingId?: string;
}

export interface AiChatMessage {
  role: 'user' | 'assistant';
  content: string;
  citations?: AiChatCitation[];
  /** True while the AI's response is still arriving. */
  partial?: boolean;
}

export interface AiChatState {
  status: 'idle' | 'streaming' | 'error';
  messages: AiChatMessage[];
  error?: string;
}
