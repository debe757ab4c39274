import { useEffect, useEffectEvent } from 'react';
import type { Size } from './annotations/useVideoAnnotations';
import type { VideoAnnotation } from './annotations/videoAnnotations';
import type { ClipSegment } from './segments/clipSegments';

/** Edits that nobody has saved yet, as they are kept on the disk. */
export interface VideoDraft {
  segments: ClipSegment[];
  annotations: VideoAnnotation[];
  /** How large the clip was shown, which the annotations are measured by. */
  size: Size | null;
}

/** Drawing and cutting go on meanwhile. */
const DRAFT_DELAY = 1000;

export function useVideoDraft(
  { segments, annotations, isDirty }: Omit<VideoDraft, 'size'> & { isDirty: boolean },
  size: Size | null,
  onDraft: (draft: VideoDraft) => void,
): void {
  const keepDraft = useEffectEvent(onDraft);
  useEffect(() => {
    if (!isDirty) return;
    const timer = setTimeout(() => keepDraft({ segments, annotations, size }), DRAFT_DELAY);
    return () => clearTimeout(timer);
  }, [isDirty, segments, annotations, size]);
}
