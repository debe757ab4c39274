import type { NotepadActionItem } from '../records/actionItemRecords';
import type { ArtifactSection, NotepadOutline } from '../records/artifactRecords';
import type { SuggestedChat } from '../records/sharingRecords';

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
  /** True while the last segment may still change. */
  isPartial: boolean;
  showFull: boolean;
  isLoading: boolean;
  /** False when the server has no transcript. Undefined until this is known. */
  ready?: boolean;
}

export interface SummaryArtifact {
  id: string;
  meeting_id: string;
  type: 'summary';
  content: string;
  status: 'ready';
}

/** What the AI has written about a meeting. */
export interface ArtifactContent {
  summary: SummaryArtifact | null;
  decisions: string[];
  risks: string[];
  themes: string[];
  sections?: ArtifactSection[];
  meetingType?: string | null;
  outline?: NotepadOutline | null;
  /** True when the server reports that the AI makes no progress with these notes. */
  stuck?: boolean;
}

export interface MeetingArtifacts extends ArtifactContent {
  status: 'pending' | 'ready' | 'failed';
  /** Names of the parts that the AI has finished, while it is still writing the others. */
  partsReady?: string[];
  loading?: boolean;
  /** True when the last attempt to load the content has failed. */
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
  /** The URL expires after some time. */
  url: string | null;
  /** True when the server no longer has the recording. */
  isPurged: boolean;
  failed?: boolean;
}

export type AudioOverviewState =
  { status: 'generating' } | { status: 'ready'; url: string; duration?: number } | { status: 'error'; error: string };

export interface SuggestedChatState {
  status: 'loading' | 'ready' | 'failed';
  chat: SuggestedChat | null;
}
