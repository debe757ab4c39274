import { useEffect, useEffectEvent } from 'react';
import type { AnnotationOp } from '../model/annotation';
import { canvasToDataUrl } from './exportPicture';
import type { ImageDocument, ImageDraft } from './useImageDocument';

interface UnsavedEditsOptions {
  document: ImageDocument;
  /** With the text that is being typed, if there is one. */
  typedOps: AnnotationOp[] | null;
  onDirtyChange: (isDirty: boolean) => void;
  onDraft: (draft: ImageDraft) => void;
}

/** Drawing goes on meanwhile. */
const DRAFT_DELAY = 1000;

/** Tells the host whether there is anything to lose, and hands it what that is. */
export function useUnsavedEdits({ document, typedOps, onDirtyChange, onDraft }: UnsavedEditsOptions): void {
  const { base } = document;
  const isDirty = document.isDirty || typedOps !== null;
  const ops = typedOps ?? document.ops;
  const tellDirty = useEffectEvent(onDirtyChange);
  useEffect(() => void tellDirty(isDirty), [isDirty]);

  const keepDraft = useEffectEvent(onDraft);
  useEffect(() => {
    if (!isDirty || !base) return;
    const timer = setTimeout(async () => {
      const { source } = base;
      const cropped = source instanceof HTMLCanvasElement && { croppedDataUrl: await canvasToDataUrl(source) };
      keepDraft({ ops, ...cropped });
    }, DRAFT_DELAY);
    return () => clearTimeout(timer);
  }, [isDirty, base, ops]);
}
