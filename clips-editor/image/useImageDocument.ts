import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import type { CapturedImage } from '../../common/captureRecords';
import { sampleEdgeColour } from '../draw/sampleEdgeColour';
import type { Annotation, AnnotationOp } from '../model/annotation';
import { readAnnotationOps } from '../model/readAnnotationOps';
import { type EditHistoryActions, useEditHistory } from '../model/useEditHistory';
import { decodeDataUrl } from './decodeDataUrl';

/** The image under the annotations. Its size is in image pixels. */
export interface BaseImage {
  source: HTMLCanvasElement | ImageBitmap;
  width: number;
  height: number;
  edgeColour: string;
  /** True after the user has applied a crop. The image then differs from the capture. */
  isReplaced: boolean;
}

/** Unsaved edits, as stored on disk. */
export interface ImageDraft {
  ops: AnnotationOp[];
  /** The image after the user has applied a crop. Absent if it is still the original capture. */
  croppedDataUrl?: string;
}

/** The image and its annotations. The undo history contains both, because applying a crop changes both. */
interface AnnotatedImage {
  ops: AnnotationOp[];
  base: BaseImage | null;
}

type Steps = Omit<EditHistoryActions<AnnotationOp[]>, 'restart'>;

export interface ImageDocument extends Steps {
  ops: AnnotationOp[];
  canUndo: boolean;
  canRedo: boolean;
  /** Whether the next undo or redo shows the frame of a crop again that was applied, cancelled or undone. */
  restoresCrop: Record<'undo' | 'redo', boolean>;
  /** The image without its annotations. Null until it is decoded. */
  base: BaseImage | null;
  isDirty: boolean;
  /** Applies a crop. The canvas contains the cropped image, with all annotations drawn into it. */
  replaceBase: (canvas: HTMLCanvasElement) => void;
}

export const annotationsOf = (ops: readonly AnnotationOp[]): Annotation[] =>
  ops.flatMap((op) => (op.type === 'annotation' ? [op.annotation] : []));

export const cropOf = (ops: readonly AnnotationOp[]) => ops.find((op) => op.type === 'crop');

export const toAnnotationOp = (annotation: Annotation): AnnotationOp => ({ type: 'annotation', annotation });

/** Applies `change` to the annotations with these IDs. Returns the same array if nothing has changed. */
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
    return toAnnotationOp(annotation);
  });
  return isChanged ? next : ops;
}

async function decodeBaseImage({ dataUrl, width, height }: CapturedImage, draft?: ImageDraft): Promise<BaseImage> {
  const image = await decodeDataUrl(draft?.croppedDataUrl ?? dataUrl);
  const edgeColour = sampleEdgeColour(image);
  if (draft?.croppedDataUrl) {
    const size = { width: image.width, height: image.height };
    const source = Object.assign(document.createElement('canvas'), size);
    source.getContext('2d')?.drawImage(image, 0, 0);
    return { source, ...size, edgeColour, isReplaced: true };
  }
  const fits = image.width === width && image.height === height;
  const source = fits ? image : await createImageBitmap(image, { resizeWidth: width, resizeHeight: height });
  return { source, width, height, edgeColour, isReplaced: false };
}

/**
 * Adapts the undo history, which contains the image and its annotations, for callers that change only the annotations.
 */
function opsSteps({ restart: _, ...steps }: EditHistoryActions<AnnotatedImage>): Steps {
  const toImageChange = (change: (ops: AnnotationOp[]) => AnnotationOp[]) => (now: AnnotatedImage) => {
    const ops = change(now.ops);
    return ops === now.ops ? now : { ...now, ops };
  };
  return {
    ...steps,
    change: (change) => steps.change(toImageChange(change)),
    changeLive: (change) => steps.changeLive(toImageChange(change)),
    changeAll: (change) => steps.changeAll(toImageChange(change)),
  };
}

const nothing: AnnotatedImage = { ops: [], base: null };

/** `draft` contains unsaved edits from before a crash, a quit or a sign-out. */
export function useImageDocument(image: CapturedImage, draft: ImageDraft | undefined): ImageDocument {
  const [first, setFirst] = useState<AnnotationOp[]>([]);
  const [history, steps] = useEditHistory(nothing);
  const ownSteps = useMemo(() => opsSteps(steps), [steps]);

  const load = useEffectEvent((base: BaseImage) => {
    const ops = readAnnotationOps(image.annotations);
    setFirst(base.isReplaced ? [] : ops);
    steps.restart({ ops: draft ? readAnnotationOps(draft.ops) : ops, base });
  });
  const { dataUrl } = image;
  // biome-ignore lint/correctness/useExhaustiveDependencies: reloads only for another capture
  useEffect(() => {
    let isWanted = true;
    decodeBaseImage(image, draft).then(
      (decoded) => isWanted && load(decoded),
      // If the image can't be decoded, the canvas stays empty.
      () => {},
    );
    return () => {
      isWanted = false;
    };
  }, [dataUrl]);

  const { ops, base } = history.present;
  const isSameDocument = ops === first || (ops.length === 0 && first.length === 0);
  const isDirty = (base?.isReplaced ?? false) || !isSameDocument;
  const hasNewCrop = (next = nothing) => !cropOf(ops) && cropOf(next.ops) !== undefined;
  return {
    ...ownSteps,
    ops,
    canUndo: history.past.length > 0,
    canRedo: history.future.length > 0,
    restoresCrop: { undo: hasNewCrop(history.past.at(-1)), redo: hasNewCrop(history.future[0]) },
    base,
    isDirty,
    replaceBase(canvas) {
      const { width, height } = canvas;
      const base = { source: canvas, width, height, edgeColour: sampleEdgeColour(canvas), isReplaced: true };
      steps.change(() => ({ ops: [], base }));
    },
  };
}
