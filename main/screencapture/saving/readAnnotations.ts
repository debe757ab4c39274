import { readFile } from 'node:fs/promises';
import {
  type AnnotationsSidecar,
  annotationsPathFor,
  hasUnreadableAnnotations,
  parseAnnotationsSidecar,
} from '../../../common/annotationsFile';

/** Returns the annotations file of a capture as text. Null when it can't be read. */
export async function readAnnotationsText(capturePath: string): Promise<string | null> {
  try {
    return await readFile(annotationsPathFor(capturePath), 'utf8');
  } catch {
    return null;
  }
}

/**
 * Returns the annotations of a capture, or "unreadable" when this version of the app can't draw all of them. The
 * original image must then stay hidden, because an annotation may cover something private.
 */
export async function readAnnotations(capturePath: string): Promise<AnnotationsSidecar | 'unreadable' | null> {
  const text = await readAnnotationsText(capturePath);
  if (text === null) return null;
  return parseAnnotationsSidecar(text) ?? (hasUnreadableAnnotations(text) ? 'unreadable' : null);
}
