import type { Id } from '../../server/endpoints/pathParts';

export type DetailTab = 'note' | 'transcript' | (string & {});

/** A place of a transcript to scroll to: a segment, or the moment that an outline rests on. */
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

/** The place of a transcript that an answer rests on. */
export interface AiChatCitation {
  /** Empty when the answer names no segment. */
  segmentId: string;
  text: string;
  meetingId?: string;
}

export interface AiChatMessage {
  role: 'user' | 'assistant';
  content: string;
  citations?: AiChatCitation[];
  /** The answer is still coming. */
  partial?: boolean;
}

export interface AiChatState {
  status: 'idle' | 'streaming' | 'error';
  messages: AiChatMessage[];
  error?: string;
}
