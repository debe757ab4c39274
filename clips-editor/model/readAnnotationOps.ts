import { isValidAnnotationOp } from '../../common/annotationMarks';
import type { AnnotationOp } from './annotation';

/** What was drawn on a picture that is opened again. A damaged annotation would keep all others from being drawn. */
export const readAnnotationOps = (ops: readonly unknown[] | undefined): AnnotationOp[] =>
  (ops ?? []).filter((op): op is AnnotationOp => isValidAnnotationOp(op));
