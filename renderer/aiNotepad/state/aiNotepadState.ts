import type { Draft } from '@reduxjs/toolkit';
import { Table } from '../../foundation/store/Table';
import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadPreferences, NotepadSettings } from '../records/settingsRecords';
import type { NotebookReader, NotepadMember } from '../records/sharingRecords';
import { defaultListView } from '../storedListView';
import {
  type CaptureState,
  type DictationState,
  initialRecording,
  initialZozuri,
  type RecordingState,
  type ZozuriState,
} from './captureState';
import type {
  ArtifactOutputType,
  AudioOverviewState,
  MeetingActionItems,
  MeetingArtifacts,
  MeetingAudio,
  MeetingTranscript,
  MyActionItemsState,
  RealtimeArtifactStatus,
  SuggestedChatState,
} from './contentState';
import type { AiChatScope, AiChatState, DetailTab, TranscriptFocus } from './detailState';
import type { NoteEditorState, OutlineEditState, SectionEditState, SectionRevision } from './editingState';
import type { CacheState, MeetingListState, OutboxState } from './listState';
import type {
  CaptureContext,
  ListViewState,
  NotebooksState,
  NoteTemplatesState,
  UpcomingState,
  ZedavCsState,
} from './settingsState';

/** By the text form of the note's id. */
type ByMeeting<Value> = Record<string, Value>;

export interface PlaceInNote {
  /** The letters of the note, of which the places below are counted. */
  text: string;
  /** Null when they only read. */
  caret: number | null;
  /** Where the first line in sight begins, and how far below the upper edge it stood. */
  line: number;
  below: number;
}

/** All that the page knows of the person's notes. */
export interface AiNotepadState {
  meetings: MeetingListState;
  cache: CacheState;
  outbox: OutboxState;
  config: NotepadSettings | null;
  /** Null while nobody knows. */
  featureEnabled: boolean | null;
  /** The server has told this page what the company allows; until then that of the last run counts. */
  configAnswered: boolean;
  notebooks: NotebooksState;
  noteTemplates: NoteTemplatesState;
  zedavCs: ZedavCsState;
  upcoming: UpcomingState;
  captureContext: CaptureContext | null;
  selectedMeetingId: Id | null;
  /** Follows the selection once there is something to show of it. */
  shownMeetingId: Id | null;
  /** The selected note need not be in the list. */
  selectedOutsideList: boolean;
  /** The note whose editor takes the focus when it appears. */
  noteEditorFocusFor: Id | null;
  /** Where the person was in the open note when something else took its editor off the page. */
  placeInNote: PlaceInNote | null;
  detailTab: DetailTab;
  /** Seconds into the recording, until the player has gone there. */
  seekTarget: number | null;
  activeTranscriptSegmentId: string | null;
  transcriptFocus: TranscriptFocus | null;
  audioByMeeting: ByMeeting<MeetingAudio>;
  capture: CaptureState;
  /** Notes whose file this device could not send, by the text form of their ids. */
  lackingFile: string[];
  transcriptByMeeting: ByMeeting<MeetingTranscript>;
  artifactsByMeeting: ByMeeting<MeetingArtifacts>;
  actionItemsByMeeting: ByMeeting<MeetingActionItems>;
  /** Notes of which the last reading has not brought all. */
  unreadNotes: ByMeeting<boolean>;
  myActionItems: MyActionItemsState;
  membersByMeeting: ByMeeting<NotepadMember[]>;
  notebookReadersByMeeting: ByMeeting<NotebookReader[]>;
  membersByNotebook: Record<string, NotepadMember[]>;
  audioOverviewByMeeting: ByMeeting<AudioOverviewState>;
  noteEditorByMeeting: ByMeeting<NoteEditorState>;
  /** By `sectionEditKey`. */
  sectionEditByKey: Record<string, SectionEditState>;
  /** By `sectionRevisionKey`. */
  sectionRevisionsByMeeting: ByMeeting<Record<string, SectionRevision>>;
  outlineEditByMeeting: ByMeeting<OutlineEditState>;
  preferences: NotepadPreferences | null;
  /** Percent. */
  processingProgressByMeeting: ByMeeting<number | null>;
  realtimeArtifactStatusesByMeeting: ByMeeting<Partial<Record<ArtifactOutputType, RealtimeArtifactStatus>>>;
  aiChatScope: AiChatScope;
  aiChat: AiChatState;
  consentGranted: boolean;
  recording: RecordingState;
  transcriptDrawer: { open: boolean; query: string };
  askAiPanelOpen: boolean;
  suggestedChatByMeeting: ByMeeting<SuggestedChatState>;
  dictation: DictationState;
  /** The notebook that new captures go into. */
  captureNotebookId: Id | null;
  listView: ListViewState;
  zozuri: ZozuriState;
}

/** What reducers are given: they may change it in place. */
export type NotepadDraft = Draft<AiNotepadState>;

export const initialAiNotepadState = (): AiNotepadState => ({
  meetings: {
    byId: Table.empty(),
    allIds: [],
    page: 0,
    nextCursor: null,
    hasMore: true,
    isLoading: false,
    error: null,
  },
  cache: { hydrated: false, hydratedAt: null, dropped: 0 },
  outbox: { entries: [], draining: false, lastDrainAt: null, failedPasses: 0 },
  config: null,
  featureEnabled: null,
  configAnswered: false,
  notebooks: { items: [], loaded: false },
  noteTemplates: { status: 'idle', items: [], defaultTemplateId: null, fetchedAt: null },
  zedavCs: { status: 'idle', accounts: [] },
  upcoming: {
    meetings: [],
    enabled: null,
    nextPollInSeconds: null,
    fetchedAt: null,
    promptedEventIds: [],
    shapePicks: {},
    rememberedShapes: {},
    takenEventIds: [],
  },
  captureContext: null,
  selectedMeetingId: null,
  shownMeetingId: null,
  selectedOutsideList: false,
  noteEditorFocusFor: null,
  placeInNote: null,
  detailTab: 'note',
  seekTarget: null,
  activeTranscriptSegmentId: null,
  transcriptFocus: null,
  audioByMeeting: {},
  capture: {
    state: 'idle',
    upload: { phase: 'idle', loaded: 0, total: 0 },
    paste: { phase: 'idle' },
    quickNote: { phase: 'idle' },
  },
  lackingFile: [],
  transcriptByMeeting: {},
  artifactsByMeeting: {},
  actionItemsByMeeting: {},
  unreadNotes: {},
  myActionItems: { byId: {}, allIds: [], isLoading: false, error: null, loaded: false, filter: 'pending' },
  membersByMeeting: {},
  notebookReadersByMeeting: {},
  membersByNotebook: {},
  audioOverviewByMeeting: {},
  noteEditorByMeeting: {},
  sectionEditByKey: {},
  sectionRevisionsByMeeting: {},
  outlineEditByMeeting: {},
  preferences: null,
  processingProgressByMeeting: {},
  realtimeArtifactStatusesByMeeting: {},
  aiChatScope: { mode: 'all', meetingId: null, notebookId: null, from: null, to: null },
  aiChat: { status: 'idle', messages: [] },
  consentGranted: false,
  recording: initialRecording(),
  transcriptDrawer: { open: false, query: '' },
  askAiPanelOpen: false,
  suggestedChatByMeeting: {},
  dictation: { open: false, autoStart: false, notebookId: null },
  captureNotebookId: null,
  listView: { ...defaultListView, restored: false },
  zozuri: initialZozuri(),
});
