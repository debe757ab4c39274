import { isValidAnnotationOp } from '../../common/annotationMarks';
import type { AnnotationOp } from './annotation';

/** Returns the valid annotations of a saved image. A damaged annotation would prevent all others from being drawn. */
export const readAnnotationOps = (ops: readonly unknown[] | undefined): AnnotationOp[] =>
  (ops ?? []).filter((op): op is AnnotationOp => isValidAnnotationOp(op));
