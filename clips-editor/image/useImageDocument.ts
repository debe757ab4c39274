import { useEffect, useEffectEvent, useState } from 'react';
import type { CapturedImage } from '../../common/captureRecords';
import { sampleEdgeColour } from '../draw/sampleEdgeColour';
import type { Annotation, AnnotationOp } from '../model/annotation';
import { readAnnotationOps } from '../model/readAnnotationOps';
import { type EditSteps, useEditHistory } from '../model/useEditHistory';
import { decodeDataUrl } from './decodeDataUrl';

/** The picture under the annotations, at its own size. */
export interface BasePicture {
  source: HTMLCanvasElement | ImageBitmap;
  width: number;
  height: number;
  edgeColour: string;
  /** A crop was applied, so that the picture isn't the capture any more. */
  isReplaced: boolean;
}

/** Edits that nobody has saved yet, as they are kept on the disk. */
export interface ImageDraft {
  ops: AnnotationOp[];
  /** The picture, once it isn't the capture any more. */
  croppedDataUrl?: string;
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

async function decodePicture({ dataUrl, width, height }: CapturedImage, draft?: ImageDraft): Promise<BasePicture> {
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

/** A picture with what is drawn on it. The draft is what an earlier run left unsaved. */
export function useImageDocument(image: CapturedImage, draft: ImageDraft | undefined): ImageDocument {
  const [first, setFirst] = useState<AnnotationOp[]>([]);
  const [history, steps] = useEditHistory(first);
  const [base, setBase] = useState<BasePicture | null>(null);

  const load = useEffectEvent((picture: BasePicture) => {
    const ops = readAnnotationOps(image.annotations);
    setFirst(picture.isReplaced ? [] : ops);
    steps.restart(draft ? readAnnotationOps(draft.ops) : ops);
    setBase(picture);
  });
  const { dataUrl } = image;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another picture is another capture
  useEffect(() => {
    let isWanted = true;
    decodePicture(image, draft).then(
      (picture) => isWanted && load(picture),
      // Without a picture the canvas stays empty, which tells enough.
      () => {},
    );
    return () => {
      isWanted = false;
    };
  }, [dataUrl]);

  const { present: ops } = history;
  const isSameDocument = ops === first || (ops.length === 0 && first.length === 0);
  const isDirty = (base?.isReplaced ?? false) || !isSameDocument;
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
