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

/** The reason why this computer can't transcribe. */
export type Unavailable = 'sidecar-missing' | 'model-missing' | 'engine-failed';

export interface PermissionNeeded {
  permission: 'microphone' | 'screen';
  status: MediaStatus | 'refused';
}

export type Relay = NonNullable<TranscriptionEngineSetting['relay']>;

export interface CaptureEngineOptions {
  log?: LibraryLog;
  platform?: NodeJS.Platform;
  /** Returns true when a message comes from the page that records audio. Messages from other pages are ignored. */
  accepts?: (event: Pick<IpcMainEvent, 'sender' | 'senderFrame'>, channel: string) => boolean;
  onTranscript?: (event: TranscriptEvent) => void;
  /** Called when a capture has ended because its transcription failed to start. */
  onCaptureStop?: () => void;
  onEngineChange?: (notice: EngineNotice) => void;
  /** Returns the path of the speech model on this computer. Null when none is installed. */
  resolveWhisperModel?: () => Promise<string | null>;
  getTranscriptionLanguage?: () => string;
  getTranscriptionVocabulary?: () => readonly string[];
  getTranscriptionEngine?: () => Partial<TranscriptionEngineSetting> | null;
  getRelayTicket?: (request: { sessionId: string; relay: Relay }) => Promise<string | null>;
  /** Opens the connection to the relay server with the host's network settings, such as a proxy. */
  openSocket?: OpenSocket;
  /** Called with the volume of a source, from 0 to 1. Called at most four times per second for each source. */
  onAudioLevel?: (event: { source: SoundSource; level: number }) => void;
  onPermissionNeeded?: (event: PermissionNeeded) => void;
  onTranscriptionUnavailable?: (event: { reason: Unavailable }) => void;
  _createWhisperEngine?: typeof createWhisperEngine;
  _createCloudEngine?: typeof createCloudEngine;
}
