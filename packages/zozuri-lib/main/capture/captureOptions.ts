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

/** What keeps this machine from writing down what is said. */
export type Unavailable = 'sidecar-missing' | 'model-missing' | 'engine-failed';

export interface PermissionNeeded {
  permission: 'microphone' | 'screen';
  status: MediaStatus | 'refused';
}

export type Relay = NonNullable<TranscriptionEngineSetting['relay']>;

export interface CaptureEngineOptions {
  log?: LibraryLog;
  platform?: NodeJS.Platform;
  /** Whether the sender is the page that captures sound. */
  accepts?: (event: Pick<IpcMainEvent, 'sender' | 'senderFrame'>, channel: string) => boolean;
  onTranscript?: (event: TranscriptEvent) => void;
  /** The capture has ended by itself. */
  onCaptureStop?: () => void;
  onEngineChange?: (notice: EngineNotice) => void;
  /** The path of the model for this machine; null where there is none yet. */
  resolveWhisperModel?: () => Promise<string | null>;
  getTranscriptionLanguage?: () => string;
  getTranscriptionVocabulary?: () => readonly string[];
  getTranscriptionEngine?: () => Partial<TranscriptionEngineSetting> | null;
  getRelayTicket?: (request: { sessionId: string; relay: Relay }) => Promise<string | null>;
  /** The host's own way to the relay. */
  openSocket?: OpenSocket;
  /** From 0 to 1, four times a second at most. */
  onAudioLevel?: (event: { source: SoundSource; level: number }) => void;
  onPermissionNeeded?: (event: PermissionNeeded) => void;
  onTranscriptionUnavailable?: (event: { reason: Unavailable }) => void;
  _createWhisperEngine?: typeof createWhisperEngine;
  _createCloudEngine?: typeof createCloudEngine;
}
