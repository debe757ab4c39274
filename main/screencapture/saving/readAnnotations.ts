import { readFile } from 'node:fs/promises';
import {
  type AnnotationsSidecar,
  annotationsPathFor,
  hasUnreadableMarks,
  parseAnnotationsSidecar,
} from '../../../common/annotationsFile';

/** The annotations file beside a capture, as it stands; null where there is none to read. */
export async function readAnnotationsText(capturePath: string): Promise<string | null> {
  try {
    return await readFile(annotationsPathFor(capturePath), 'utf8');
  } catch {
    return null;
  }
}

/** "unreadable" where there is a mark of which this version can't tell what it hides. */
export async function readAnnotations(capturePath: string): Promise<AnnotationsSidecar | 'unreadable' | null> {
  const text = await readAnnotationsText(capturePath);
  if (text === null) return null;
  return parseAnnotationsSidecar(text) ?? (hasUnreadableMarks(text) ? 'unreadable' : null);
}
