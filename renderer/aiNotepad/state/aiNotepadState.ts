import type { Draft } from '@reduxjs/toolkit';
import { Table } from '../../foundation/store/Table';
import type { Id } from '../../server/endpoints/pathParts';
import { defaultListView } from '../list/listViewStorage';
import type { NotepadPreferences, NotepadSettings } from '../records/settingsRecords';
import type { NotebookReader, NotepadMember } from '../records/sharingRecords';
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

/** Keyed by the note's ID as a string. */
type ByMeeting<Value> = Record<string, Value>;

export interface PlaceInNote {
  /** The note's text, in which `caret` and `line` are positions. */
  text: string;
  /** Position of the cursor. Null when the user was only reading. */
  caret: number | null;
  /**
   * `line` is the position in the text where the first visible line starts, and `below` its distance in pixels from the
   * top of the visible part.
   */
  line: number;
  below: number;
}

export interface AiNotepadState {
  meetings: MeetingListState;
  cache: CacheState;
  outbox: OutboxState;
  config: NotepadSettings | null;
  /** Null until it is known whether the company uses the notepad. */
  featureEnabled: boolean | null;
  /** True once the server has sent the company's settings. Until then, the settings of the last run apply. */
  configReceived: boolean;
  notebooks: NotebooksState;
  noteTemplates: NoteTemplatesState;
  zedavCs: ZedavCsState;
  upcoming: UpcomingState;
  captureContext: CaptureContext | null;
  selectedMeetingId: Id | null;
  /**
   * ID of the note that is visible. After another note was selected, the previous one stays visible until the new one
   * has something to show.
   */
  shownMeetingId: Id | null;
  /**
   * True when the selected note stays open even if it isn't in the list, for example because it was opened from a link.
   */
  selectedOutsideList: boolean;
  /** ID of the note whose editor gets the keyboard focus as soon as the editor appears. */
  noteEditorFocusFor: Id | null;
  /**
   * The user's position in the open note when its editor was closed, for example because the user has switched to a
   * chat.
   */
  placeInNote: PlaceInNote | null;
  /** Like `placeInNote`, but for notes that the AI has written. */
  placeInOutline: PlaceInNote | null;
  detailTab: DetailTab;
  /** Position in the recording to which the player must jump, in seconds. Null after the jump. */
  seekTarget: number | null;
  activeTranscriptSegmentId: string | null;
  transcriptFocus: TranscriptFocus | null;
  audioByMeeting: ByMeeting<MeetingAudio>;
  capture: CaptureState;
  /** IDs of the notes whose recording or document couldn't be uploaded from this device. */
  lackingFile: string[];
  /** IDs of the notes that the server is deleting or restoring for this user. */
  leavingNotes: string[];
  transcriptByMeeting: ByMeeting<MeetingTranscript>;
  artifactsByMeeting: ByMeeting<MeetingArtifacts>;
  actionItemsByMeeting: ByMeeting<MeetingActionItems>;
  /** True for notes of which some parts couldn't be loaded. An error is shown in place of these parts. */
  incompleteNotes: ByMeeting<boolean>;
  myActionItems: MyActionItemsState;
  membersByMeeting: ByMeeting<NotepadMember[]>;
  notebookReadersByMeeting: ByMeeting<NotebookReader[]>;
  membersByNotebook: Record<string, NotepadMember[]>;
  audioOverviewByMeeting: ByMeeting<AudioOverviewState>;
  noteEditorByMeeting: ByMeeting<NoteEditorState>;
  /** Keyed by `sectionEditKey`. */
  sectionEditByKey: Record<string, SectionEditState>;
  /** Keyed by note ID, and then by `sectionRevisionKey`. */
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
  /** ID of the notebook in which the current recording will be saved. */
  captureNotebookId: Id | null;
  listView: ListViewState;
  zozuri: ZozuriState;
}

/** The state inside a reducer, which may change it in place. */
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
  configReceived: false,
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
  placeInOutline: null,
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
  leavingNotes: [],
  transcriptByMeeting: {},
  artifactsByMeeting: {},
  actionItemsByMeeting: {},
  incompleteNotes: {},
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
