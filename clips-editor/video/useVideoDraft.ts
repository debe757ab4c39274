import { useMemo } from 'react';
import { useDraftAutosave } from '../useDraftAutosave';
import type { Size } from './annotations/useVideoAnnotations';
import type { VideoAnnotation } from './annotations/videoAnnotations';
import type { ClipSegment } from './segments/clipSegments';

/** Unsaved edits, as stored on disk. */
export interface VideoDraft {
  segments: ClipSegment[];
  annotations: VideoAnnotation[];
  /** Displayed size of the video, to which the annotations' coordinates refer. */
  size: Size | null;
}

export function useVideoDraft(
  { segments, annotations, isDirty }: Omit<VideoDraft, 'size'> & { isDirty: boolean },
  size: Size | null,
  onDraft: (draft: VideoDraft) => void,
): void {
  const draft = useMemo(
    () => (isDirty ? { segments, annotations, size } : null),
    [isDirty, segments, annotations, size],
  );
  useDraftAutosave(draft, onDraft);
}
