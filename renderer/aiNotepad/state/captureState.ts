import type {
  CaptureProblem,
  CaptureState as HostCaptureState,
  ModelStatus,
} from '../../../common/zozuri/zozuriRecords';
import type { Id } from '../../server/endpoints/pathParts';
import type { TranscriptionSettings } from '../records/settingsRecords';

export type CaptureSourceType = 'audio' | 'pdf' | 'text';
/** "preflight_rejected" means that the app has rejected the text or file without sending anything. */
export type SubmitPhase = 'idle' | 'submitting' | 'preflight_rejected' | 'failed';

interface UploadState {
  phase: 'idle' | 'uploading' | 'preflight_rejected' | 'failed';
  /** Bytes. */
  loaded: number;
  total: number;
  reason?: string;
  sourceType?: CaptureSourceType;
  /** ID of the note to which the file belongs, once the note exists. */
  meetingId?: Id;
}

interface SubmitState {
  phase: SubmitPhase;
  reason?: string;
}

export interface CaptureState {
  state: 'idle';
  upload: UploadState;
  paste: SubmitState;
  quickNote: SubmitState;
}

export interface DictationState {
  open: boolean;
  autoStart: boolean;
  notebookId: Id | null;
}

export type SoundSource = 'mic' | 'system';

/** Reasons why speech can be missing in a recording, in the order in which they are shown. */
export const captureProblemKinds: readonly CaptureProblem[] = [
  'model-missing',
  'engine-missing',
  'engine-failed',
  'mic-blocked',
  'screen-blocked',
  'screen-refused',
];

export const maxRecordingSegments = 8000;

export interface RecordedSegment {
  id: string;
  source: SoundSource;
  text: string;
  /** Milliseconds since the recording began. */
  atMs: number | null;
  speaker?: string;
}

/** A part of the meeting that is missing in the transcript. */
export interface RecordingGap {
  id: string;
  gap: { seconds: number | null; reason: string | null };
  atMs: number | null;
}

export type RecordingPhase = 'idle' | 'recording' | 'paused' | 'stopping' | 'failed';
export type TranscriptionEngine = 'on_device' | 'cloud';

export interface RecordingState {
  noteId: Id | null;
  phase: RecordingPhase;
  startedAt: number | null;
  pausedAt: number | null;
  pausedMs: number;
  title: string | null;
  /** True when the title is only a placeholder, such as "Zoom call". */
  titleIsStandIn: boolean;
  endsAt: string | null;
  /** The host's question whether the meeting is over. */
  question: HostCaptureState['question'];
  secondCall: { app: string | null; title: string | null } | null;
  silent: Record<SoundSource, boolean>;
  problems: CaptureProblem[];
  /** In chronological order. */
  segments: Array<RecordedSegment | RecordingGap>;
  interim: Record<SoundSource, string | null>;
  engine: TranscriptionEngine;
  /** The meeting's data, kept for another attempt after saving has failed. */
  pending: Record<string, unknown> | null;
  templateId: number | null;
}

export interface LiveTranscriptLine {
  id: string;
  source: SoundSource;
  text: string;
  isFinal: boolean;
  isError?: boolean;
  atMs?: number | null;
  speaker?: string | null;
}

export interface TranscriptionModel {
  state: 'unknown' | ModelStatus['state'];
  version: string;
  percent: number;
  error: string;
  retryable: boolean;
}

/** The state of the meeting assistant. */
export interface ZozuriState {
  callState: string;
  /** How certain the app is that a call is running, from 0 to 100. */
  confidence: number;
  captureActive: boolean;
  /** Status of the program that detects calls. */
  health: string;
  liveTranscript: LiveTranscriptLine[];
  transcriptionEngine: TranscriptionSettings | null;
  matchedApp: string;
  /** True when the user has closed the prompt to record the current call, or has started a recording. */
  toastResolved: boolean;
  panelOpen: boolean;
  model: TranscriptionModel;
}

export const initialRecording = (): RecordingState => ({
  noteId: null,
  phase: 'idle',
  startedAt: null,
  pausedAt: null,
  pausedMs: 0,
  title: null,
  titleIsStandIn: false,
  endsAt: null,
  question: null,
  secondCall: null,
  silent: { mic: false, system: false },
  problems: [],
  segments: [],
  interim: { mic: null, system: null },
  engine: 'on_device',
  pending: null,
  templateId: null,
});

export const initialZozuri = (): ZozuriState => ({
  callState: 'inactive',
  confidence: 0,
  captureActive: false,
  health: 'starting',
  liveTranscript: [],
  transcriptionEngine: null,
  matchedApp: '',
  toastResolved: false,
  panelOpen: false,
  model: { state: 'unknown', version: '', percent: 0, error: '', retryable: false },
});
