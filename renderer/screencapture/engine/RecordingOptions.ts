import type { Area } from '../../../common/captureRecords';
import type { Size } from '../captureSizes';

export interface RecordingOptions {
  mode: 'screen' | 'camera';
  screenSourceId?: string;
  /** Any camera, when empty. */
  cameraDeviceId?: string;
  /** "default" is the system's own choice; without it no microphone is recorded. */
  microphoneDeviceId?: string;
  includeSystemAudio?: boolean;
  /** The part of the screen to record, in points. */
  cropRect?: Area;
  /** The box that the film must fit into. */
  outputSize?: Size;
  /** In pixels. */
  screenCaptureSize?: Size;
  /** Pixels per point. */
  screenScaleFactor?: number;
  /** The person has pressed stop before there was anything to stop. */
  isStopWanted?: () => boolean;
  onMicLevel?: (level: number) => void;
  /** A device went away in the middle. */
  onSourceLost?: (source: LostSource) => void;
  /** Nothing more can be kept on the disk; the recording ends with what it has. */
  onDiskFull?: () => void;
  /** The recorder has stopped, by a command or by itself; the film follows. */
  onEnd?: (wasCommanded: boolean) => void;
}

export type LostSource = 'microphone' | 'picture';
