import type { ShortcutBindings } from '../../../common/shortcutDefinitions';
import type { CloudAnnotations, KnownMarks } from '../../recorder/cloud/fetchCloudAnnotationsAsync';
import type { CloudFilter, CloudList, RecordingEngagement, UploadEntry } from '../../recorder/recorderSlice';
import type { UploadCapture } from '../../recorder/upload/uploadCaptureAsync';
import type { CaptureRequest } from '../requests/clipsSlice';

export interface ClipsPanelProps {
  /** Asked for elsewhere: by a shortcut, or to answer a message with a recording. */
  pendingCapture: CaptureRequest | null;
  shortcuts: ShortcutBindings;
  onCaptureIntentConsumed: () => void;
  /** The panel is there, but not shown. */
  parked: boolean;
  /** Shows the panel, and the window around it. */
  onSurfacePanel: () => void;
  /** Something is being captured: the panel must live on when the person goes elsewhere. */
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
  /** What the library has of a capture that is here as well, unless its marks are those that this device knows of. */
  onFetchNewerAnnotations: (recordingId: number, known: KnownMarks) => Promise<CloudAnnotations | 'unreadable' | null>;
  /** Answers whether the device knows which of these recordings the library still has. */
  onCheckUploaded: (recordingIds: number[]) => Promise<boolean>;
  onLoadCloud: (options?: { append?: boolean }) => void;
  onSetFilter: (filter: Partial<CloudFilter>) => void;
  onOpenInsights: () => void;
  onOpenPreferences: () => void;
}
