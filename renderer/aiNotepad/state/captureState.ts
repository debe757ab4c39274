import type {
  CaptureProblem,
  CaptureState as HostCaptureState,
  ModelStatus,
} from '../../../common/zozuri/zozuriRecords';
import type { Id } from '../../server/endpoints/pathParts';
import type { TranscriptionSettings } from '../records/settingsRecords';

export type CaptureSourceType = 'audio' | 'pdf' | 'text';
/** "preflight_rejected": refused here, before anything was sent. */
export type SubmitPhase = 'idle' | 'submitting' | 'preflight_rejected' | 'failed';

interface UploadState {
  phase: 'idle' | 'uploading' | 'preflight_rejected' | 'failed';
  /** Bytes. */
  loaded: number;
  total: number;
  reason?: string;
  sourceType?: CaptureSourceType;
  /** The note that gets the file, once there is one. */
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
  /** Where the voice note goes. */
  notebookId: Id | null;
}

export type SoundSource = 'mic' | 'system';

/** What keeps a recording from hearing everything, in the order in which the person is told. */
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
  /** Into the recording. */
  atMs: number | null;
  speaker?: string;
}

/** Sound that was lost on the way. */
export interface RecordingGap {
  id: string;
  gap: { seconds: number | null; reason: string | null };
  atMs: number | null;
}

export type RecordingPhase = 'idle' | 'recording' | 'paused' | 'stopping' | 'failed';
export type TranscriptionEngine = 'on_device' | 'cloud';

/** The meeting that is being recorded into a note. */
export interface RecordingState {
  noteId: Id | null;
  phase: RecordingPhase;
  startedAt: number | null;
  pausedAt: number | null;
  pausedMs: number;
  title: string | null;
  /** The title was made up, and one of the calendar may replace it. */
  titleIsStandIn: boolean;
  endsAt: string | null;
  /** What the capture bar asks the person. */
  question: HostCaptureState['question'];
  secondCall: { app: string | null; title: string | null } | null;
  silent: Record<SoundSource, boolean>;
  problems: CaptureProblem[];
  /** In the order of time. */
  segments: Array<RecordedSegment | RecordingGap>;
  interim: Record<SoundSource, string | null>;
  engine: TranscriptionEngine;
  /** What a failed hand-over keeps for the next attempt. */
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

/** What the meeting assistant is doing. */
export interface ZozuriState {
  callState: string;
  /** 0 to 100. */
  confidence: number;
  captureActive: boolean;
  /** Of the program that looks out for calls. */
  health: string;
  liveTranscript: LiveTranscriptLine[];
  transcriptionEngine: TranscriptionSettings | null;
  matchedApp: string;
  /** The person has dealt with the notice of a meeting. */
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
