import { useEffect, useEffectEvent, useState } from 'react';
import type { CapturedImage } from '../../common/captureRecords';
import { sampleEdgeColour } from '../draw/sampleEdgeColour';
import type { Annotation, AnnotationOp } from '../model/annotation';
import { readAnnotationOps } from '../model/readAnnotationOps';
import { type EditSteps, useEditHistory } from '../model/useEditHistory';

/** What the annotations lie on; its own size is the one given here. */
export interface BasePicture {
  source: HTMLCanvasElement | ImageBitmap;
  width: number;
  height: number;
  edgeColour: string;
  /** A crop was applied, so that it isn't the capture any more. */
  isReplaced: boolean;
}

export interface ImageDocument extends EditSteps<AnnotationOp[]> {
  ops: AnnotationOp[];
  canUndo: boolean;
  canRedo: boolean;
  /** Null until it is decoded. */
  base: BasePicture | null;
  isDirty: boolean;
  /** Begins anew on another picture, without annotations and without a way back. */
  replaceBase: (picture: HTMLCanvasElement) => void;
}

export const annotationsOf = (ops: readonly AnnotationOp[]): Annotation[] =>
  ops.flatMap((op) => (op.type === 'annotation' ? [op.annotation] : []));

export const cropOf = (ops: readonly AnnotationOp[]) => ops.find((op) => op.type === 'crop');

export const asOp = (annotation: Annotation): AnnotationOp => ({ type: 'annotation', annotation });

/** Changes some annotations. The very same list comes back when none of them differs. */
export function mapAnnotations(
  ops: AnnotationOp[],
  ids: readonly string[],
  change: (annotation: Annotation) => Annotation,
): AnnotationOp[] {
  let isChanged = false;
  const next = ops.map((op) => {
    if (op.type !== 'annotation' || !ids.includes(op.annotation.id)) return op;
    const annotation = change(op.annotation);
    if (annotation === op.annotation) return op;
    isChanged = true;
    return asOp(annotation);
  });
  return isChanged ? next : ops;
}

async function decodePicture({ dataUrl, width, height }: CapturedImage): Promise<BasePicture> {
  const image = new Image();
  image.src = dataUrl;
  await image.decode();
  const fits = image.naturalWidth === width && image.naturalHeight === height;
  const source = await createImageBitmap(image, fits ? {} : { resizeWidth: width, resizeHeight: height });
  return { source, width, height, edgeColour: sampleEdgeColour(image), isReplaced: false };
}

/** A picture with what is drawn on it. */
export function useImageDocument(image: CapturedImage, onDirtyChange: (isDirty: boolean) => void): ImageDocument {
  const [first, setFirst] = useState<AnnotationOp[]>([]);
  const [history, steps] = useEditHistory(first);
  const [base, setBase] = useState<BasePicture | null>(null);

  const load = useEffectEvent((picture: BasePicture) => {
    const ops = readAnnotationOps(image.annotations);
    setFirst(ops);
    steps.restart(ops);
    setBase(picture);
  });
  const { dataUrl } = image;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another picture is another capture
  useEffect(() => {
    let isWanted = true;
    decodePicture(image).then(
      (picture) => isWanted && load(picture),
      // There is nothing to edit, and the canvas shows it.
      () => {},
    );
    return () => {
      isWanted = false;
    };
  }, [dataUrl]);

  const { present: ops } = history;
  const isSameDocument = ops === first || (ops.length === 0 && first.length === 0);
  const isDirty = (base?.isReplaced ?? false) || !isSameDocument;
  const tellDirty = useEffectEvent(onDirtyChange);
  useEffect(() => void tellDirty(isDirty), [isDirty]);

  return {
    ...steps,
    ops,
    canUndo: history.past.length > 0,
    canRedo: history.future.length > 0,
    base,
    isDirty,
    replaceBase(picture) {
      const { width, height } = picture;
      setBase({ source: picture, width, height, edgeColour: sampleEdgeColour(picture), isReplaced: true });
      setFirst([]);
      steps.restart([]);
    },
  };
}
