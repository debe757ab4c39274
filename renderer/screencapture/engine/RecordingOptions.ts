import type { Area } from '../../../common/captureRecords';
import type { Size } from '../captureSizes';

export interface RecordingOptions {
  mode: 'screen' | 'camera';
  screenSourceId?: string;
  /** Without an ID, any camera is used. */
  cameraDeviceId?: string;
  /** `default` is the system's default microphone. Without an ID, no microphone is recorded. */
  microphoneDeviceId?: string;
  includeSystemAudio?: boolean;
  /** Area of the screen to record, in points. */
  cropRect?: Area;
  /** Maximum size of the video. */
  outputSize?: Size;
  /** Size of the whole screen in pixels. */
  screenCaptureSize?: Size;
  /** Pixels per point, for example 2 on a high-resolution screen. */
  screenScaleFactor?: number;
  /** Returns true if the user has clicked Stop, Discard or Restart before the recording could start. */
  isStopWanted?: () => boolean;
  onMicLevel?: (level: number) => void;
  onSourceLost?: (source: LostSource) => void;
  /** Called when the disk is full. The recording then ends, but nothing that was already recorded is lost. */
  onDiskFull?: () => void;
  /** Called when the recorder has stopped. `wasCommanded` is false if the user didn't stop it. */
  onEnd?: (wasCommanded: boolean) => void;
}

export type LostSource = 'microphone' | 'video';
