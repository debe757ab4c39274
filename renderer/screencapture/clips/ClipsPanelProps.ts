import type { ShortcutBindings } from '../../../common/shortcutDefinitions';
import type { CloudAnnotations, KnownMarks } from '../../recorder/cloud/fetchCloudAnnotationsAsync';
import type { CloudFilter, CloudList, RecordingEngagement, UploadEntry } from '../../recorder/recorderSlice';
import type { UploadCapture } from '../../recorder/upload/uploadCaptureAsync';
import type { CaptureRequest } from '../requests/clipsSlice';

export interface ClipsPanelProps {
  /** A capture that was requested elsewhere, for example by a shortcut or in a chat. */
  pendingCapture: CaptureRequest | null;
  shortcuts: ShortcutBindings;
  onCaptureIntentConsumed: () => void;
  /** True while the panel exists but isn't visible. */
  parked: boolean;
  /** Shows the panel, and brings the app's window to the front. */
  onSurfacePanel: () => void;
  /**
   * Called when a capture or an upload needs the panel. The panel then stays loaded, even if the user switches to
   * another one.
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
   * Returns the library's version of a capture. Null if this device already knows its annotations, or if the library
   * can't be reached.
   */
  onFetchNewerAnnotations: (recordingId: number, known: KnownMarks) => Promise<CloudAnnotations | 'unreadable' | null>;
  /** Checks which of these recordings still exist in the library. Resolves to false if this fails. */
  onCheckUploaded: (recordingIds: number[]) => Promise<boolean>;
  onLoadCloud: (options?: { append?: boolean }) => void;
  onSetFilter: (filter: Partial<CloudFilter>) => void;
  onOpenInsights: () => void;
  onOpenPreferences: () => void;
}
