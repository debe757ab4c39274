import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import type { AnnotationOp } from '../model/annotation';
import { useDraftAutosave } from '../useDraftAutosave';
import { canvasToDataUrl } from './exportPicture';
import type { BaseImage, ImageDocument, ImageDraft } from './useImageDocument';

interface UnsavedEditsOptions {
  document: ImageDocument;
  /** Set only while the user types a text: all annotations of the image, including this text. */
  typedOps: AnnotationOp[] | null;
  onDirtyChange: (isDirty: boolean) => void;
  onDraft: (draft: ImageDraft) => void;
}

/**
 * Returns the cropped image as a data URL, so that it can be stored. Undefined until it is encoded, and for an
 * uncropped image.
 */
function useCroppedDataUrl(base: BaseImage | null): string | undefined {
  const [encoded, setEncoded] = useState<{ base: BaseImage; dataUrl: string }>();
  useEffect(() => {
    if (!(base?.source instanceof HTMLCanvasElement)) return;
    let isWanted = true;
    canvasToDataUrl(base.source).then(
      (dataUrl) => isWanted && setEncoded({ base, dataUrl }),
      // This error is ignored, because saving the image fails for the same reason and then shows the error.
      () => {},
    );
    return () => {
      isWanted = false;
    };
  }, [base]);
  return encoded?.base === base ? encoded?.dataUrl : undefined;
}

/**
 * Tells the host whether there are unsaved edits. The host also stores them, so that they aren't lost if the app
 * crashes.
 */
export function useUnsavedEdits({ document, typedOps, onDirtyChange, onDraft }: UnsavedEditsOptions): void {
  const { base } = document;
  const isDirty = document.isDirty || typedOps !== null;
  const ops = typedOps ?? document.ops;
  const tellDirty = useEffectEvent(onDirtyChange);
  useEffect(() => void tellDirty(isDirty), [isDirty]);

  const croppedDataUrl = useCroppedDataUrl(base);
  const isWhole = base !== null && (!base.isReplaced || croppedDataUrl !== undefined);
  const draft = useMemo(
    () => (isDirty && isWhole ? { ops, ...(croppedDataUrl && { croppedDataUrl }) } : null),
    [isDirty, isWhole, ops, croppedDataUrl],
  );
  useDraftAutosave(draft, onDraft);
}
