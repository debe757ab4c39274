import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import type { AnnotationOp } from '../model/annotation';
import { useKeptDraft } from '../useKeptDraft';
import { canvasToDataUrl } from './exportPicture';
import type { BasePicture, ImageDocument, ImageDraft } from './useImageDocument';

interface UnsavedEditsOptions {
  document: ImageDocument;
  /** With the text that is being typed, if there is one. */
  typedOps: AnnotationOp[] | null;
  onDirtyChange: (isDirty: boolean) => void;
  onDraft: (draft: ImageDraft) => void;
}

/** What the picture is kept as once a crop was applied; undefined until it is encoded. */
function useCroppedDataUrl(base: BasePicture | null): string | undefined {
  const [encoded, setEncoded] = useState<{ base: BasePicture; dataUrl: string }>();
  useEffect(() => {
    if (!(base?.source instanceof HTMLCanvasElement)) return;
    let isWanted = true;
    canvasToDataUrl(base.source).then(
      (dataUrl) => isWanted && setEncoded({ base, dataUrl }),
      // Saving fails in the same way, and tells.
      () => {},
    );
    return () => {
      isWanted = false;
    };
  }, [base]);
  return encoded?.base === base ? encoded?.dataUrl : undefined;
}

/** Tells the host whether there is anything to lose, and hands it what that is. */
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
  useKeptDraft(draft, onDraft);
}
