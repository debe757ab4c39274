import type { Recording } from '../service/recorderRecords';

export interface RecorderActions {
  onView: (recordingId: number) => void;
  onUseRecording: (recording: Recording) => void;
  onCopyLink: (recording: Recording) => void;
  onOpenInBrowser: (address: string) => void;
  onOpenShare: (recordingId: number) => void;
  onSendToChat: (recording: Recording) => void;
  /**
   * Opens the company's website with a tool for the recording: "captions", "thumbnail", "embed" or a key of
   * `recorderHandoffLabelKeys`.
   */
  onOpenSurface: (recordingId: number, surface: string) => void;
  onEditDetails: (recordingId: number) => void;
  onDownload: (recordingId: number) => void;
  /** Resolves when the server has responded. The same applies to `onRestore`. */
  onDelete: (recording: Recording) => Promise<unknown>;
  onRestore: (recordingId: number) => Promise<unknown>;
}
