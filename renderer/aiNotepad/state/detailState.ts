import type { Id } from '../../server/endpoints/pathParts';

export type DetailTab = 'note' | 'transcript' | (string & {});

/** A place in a transcript to scroll to: a segment, or the time to which an outline refers. */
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
  /** Empty when the response names no segment. */
  segmentId: string;
  text: string;
  meetingId?: string;
}

export interface AiChatMessage {
  role: 'user' | 'assistant';
  content: string;
  citations?: AiChatCitation[];
  /** True while the response is still arriving. */
  partial?: boolean;
}

export interface AiChatState {
  status: 'idle' | 'streaming' | 'error';
  messages: AiChatMessage[];
  error?: string;
}
