import type { IpcMainEvent } from 'electron';
import type {
  EngineNotice,
  MediaStatus,
  SoundSource,
  TranscriptEvent,
  TranscriptionEngineSetting,
} from '../../../../common/zozuri/zozuriRecords';
import type { createCloudEngine } from '../engines/cloud/createCloudEngine';
import type { OpenSocket } from '../engines/cloud/relayConnection';
import type { createWhisperEngine } from '../engines/createWhisperEngine';
import type { LibraryLog } from '../libraryLog';

/** Why this computer can't transcribe. */
export type Unavailable = 'sidecar-missing' | 'model-missing' | 'engine-failed';

export interface PermissionNeeded {
  permission: 'microphone' | 'screen';
  status: MediaStatus | 'refused';
}

export type Relay = NonNullable<TranscriptionEngineSetting['relay']>;

export interface CaptureEngineOptions {
  log?: LibraryLog;
  platform?: NodeJS.Platform;
  /** Returns true when the sender is the page that records audio. */
  accepts?: (event: Pick<IpcMainEvent, 'sender' | 'senderFrame'>, channel: string) => boolean;
  onTranscript?: (event: TranscriptEvent) => void;
  /** Called when the capture has ended by itself, because the transcription failed. */
  onCaptureStop?: () => void;
  onEngineChange?: (notice: EngineNotice) => void;
  /** Returns the path of the local model. Null when none is installed. */
  resolveWhisperModel?: () => Promise<string | null>;
  getTranscriptionLanguage?: () => string;
  getTranscriptionVocabulary?: () => readonly string[];
  getTranscriptionEngine?: () => Partial<TranscriptionEngineSetting> | null;
  getRelayTicket?: (request: { sessionId: string; relay: Relay }) => Promise<string | null>;
  /** Opens the connection to the relay with the host's network settings. */
  openSocket?: OpenSocket;
  /** From 0 to 1. Called at most four times per second for each source. */
  onAudioLevel?: (event: { source: SoundSource; level: number }) => void;
  onPermissionNeeded?: (event: PermissionNeeded) => void;
  onTranscriptionUnavailable?: (event: { reason: Unavailable }) => void;
  _createWhisperEngine?: typeof createWhisperEngine;
  _createCloudEngine?: typeof createCloudEngine;
}
