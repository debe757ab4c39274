import type { NotepadActionItem } from '../records/actionItemRecords';
import type { ArtifactSection, NotepadOutline } from '../records/artifactRecords';
import type { SuggestedChat } from '../records/sharingRecords';

/** A piece of a transcript with its speaker's name, as the screens show it. */
export interface MeetingTranscriptSegment {
  id: string;
  seq?: number;
  t?: string | null;
  start_ms?: number | null;
  end_ms?: number | null;
  speaker?: { id: string; name: string } | null;
  text?: string;
}

export interface MeetingTranscript {
  segments: MeetingTranscriptSegment[];
  cursor: number | null;
  /** The last segment is still being heard. */
  isPartial: boolean;
  showFull: boolean;
  isLoading: boolean;
  /** Absent while nobody knows whether the server has one. */
  ready?: boolean;
}

export interface SummaryArtifact {
  id: string;
  meeting_id: string;
  type: 'summary';
  content: string;
  status: 'ready';
}

/** What the server wrote of a meeting. */
export interface ArtifactContent {
  summary: SummaryArtifact | null;
  decisions: string[];
  risks: string[];
  themes: string[];
  sections?: ArtifactSection[];
  meetingType?: string | null;
  outline?: NotepadOutline | null;
  /** The server's work on it has stalled. */
  stuck?: boolean;
}

export interface MeetingArtifacts extends ArtifactContent {
  status: 'pending' | 'ready' | 'failed';
  /** What is ready while the rest is being written. */
  partsReady?: string[];
  loading?: boolean;
  /** Nobody knows what there is: it could not be read. */
  readFailed?: boolean;
}

export const pendingArtifacts = (): MeetingArtifacts => ({
  summary: null,
  decisions: [],
  risks: [],
  themes: [],
  status: 'pending',
});

export const emptyTranscript = (): MeetingTranscript => ({
  segments: [],
  cursor: null,
  isPartial: false,
  showFull: false,
  isLoading: false,
});

export type ArtifactOutputType = 'summary' | 'key_insights' | 'action_items';

export interface RealtimeArtifactStatus {
  status: 'ok' | 'failed';
  reason?: string;
  regenerating: boolean;
}

export interface MeetingActionItems {
  byId: Record<string, NotepadActionItem>;
  allIds: string[];
}

export type MyActionItemsFilter = 'pending' | 'completed' | 'all';

export interface MyActionItemsState extends MeetingActionItems {
  isLoading: boolean;
  error: string | null;
  loaded: boolean;
  filter: MyActionItemsFilter;
}

export interface MeetingAudio {
  /** Opens for a limited time. */
  url: string | null;
  /** Deleted under the tenant's rules. */
  isPurged: boolean;
  failed?: boolean;
}

export type AudioOverviewState =
  { status: 'generating' } | { status: 'ready'; url: string; duration?: number } | { status: 'error'; error: string };

export interface SuggestedChatState {
  status: 'loading' | 'ready' | 'failed';
  chat: SuggestedChat | null;
}
