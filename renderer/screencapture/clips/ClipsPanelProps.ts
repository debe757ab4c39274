import type { ShortcutBindings } from '../../../common/shortcutDefinitions';
import type { CloudAnnotations, KnownAnnotations } from '../../recorder/cloud/fetchCloudAnnotationsAsync';
import type { CloudFilter, CloudList, RecordingEngagement, UploadEntry } from '../../recorder/recorderSlice';
import type { UploadCapture } from '../../recorder/upload/uploadCaptureAsync';
import type { CaptureRequest } from '../requests/clipsSlice';

export interface ClipsPanelProps {
  /** A capture that was requested outside the panel, for example by a shortcut or in a chat. */
  pendingCapture: CaptureRequest | null;
  shortcuts: ShortcutBindings;
  onCaptureIntentConsumed: () => void;
  /** True while the panel exists but isn't visible. */
  parked: boolean;
  /** Shows the panel, and brings the app's window to the front. */
  onSurfacePanel: () => void;
  /**
   * Called when a capture starts, or when the user drops files to upload them. The panel then stays loaded, even if the
   * user switches to another panel.
   */
  onKeepAlive: () => void;
  recorderEnabled: boolean;
  uploadAllowed: boolean;
  sendToChatAllowed: boolean;
  handoffs: readonly string[];
  uploads: Readonly<Record<string, UploadEntry>>;
  cloud: CloudList;
  engagement: Readonly<Record<number, RecordingEngagement>>;
  onUpload: (capture: UploadCapture) => void;
  onCancelUpload: (captureId: string) => void;
  onFetchCloudAnnotations: (recordingId: number) => Promise<CloudAnnotations | null>;
  /**
   * Loads the annotations of a screenshot from the library if they differ from those on this device. Null if they
   * don't, or after an error.
   */
  onFetchNewerAnnotations: (
    recordingId: number,
    known: KnownAnnotations,
  ) => Promise<CloudAnnotations | 'unreadable' | null>;
  /** Checks which of the given recordings still exist in the library. Resolves to false if the check fails. */
  onCheckUploaded: (recordingIds: number[]) => Promise<boolean>;
  onLoadCloud: (options?: { append?: boolean }) => void;
  onSetFilter: (filter: Partial<CloudFilter>) => void;
  onOpenInsights: () => void;
  onOpenPreferences: () => void;
}
