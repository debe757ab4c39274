import { FRAMES_PER_SECOND } from '../../common/recordingFormat';
import { offsetAnnotations, type VideoAnnotation } from './annotations/videoAnnotations';
import { type ClipSegment, wholeClipSegments } from './segments/clipSegments';

/** An edit of a clip, as it is saved. */
export interface VideoSavePayload {
  /** In pixels of the picture as it was shown. */
  annotations: VideoAnnotation[];
  renderWidth: number;
  renderHeight: number;
  /** What the clip keeps, in seconds of the source. */
  segments: ClipSegment[];
  sourceDuration: number;
  fpsHint: number;
}

/** The edit as it stands on the screen now. */
export function buildSavePayload(
  player: HTMLVideoElement,
  annotations: readonly VideoAnnotation[],
  segments: ClipSegment[],
  sourceDuration: number,
): VideoSavePayload {
  return {
    annotations: offsetAnnotations(annotations, player.offsetLeft, player.offsetTop),
    renderWidth: player.clientWidth || player.videoWidth || 1,
    renderHeight: player.clientHeight || player.videoHeight || 1,
    segments: segments.length > 0 ? segments : wholeClipSegments(sourceDuration),
    sourceDuration,
    fpsHint: FRAMES_PER_SECOND,
  };
}
