import { readFile } from 'node:fs/promises';
import { type AnnotationsSidecar, annotationsPathFor, parseAnnotationsSidecar } from '../../../common/annotationsFile';

/** The annotations file beside a capture, as it stands; null where there is none to read. */
export async function readAnnotationsText(capturePath: string): Promise<string | null> {
  try {
    return await readFile(annotationsPathFor(capturePath), 'utf8');
  } catch {
    return null;
  }
}

export async function readAnnotations(capturePath: string): Promise<AnnotationsSidecar | null> {
  const text = await readAnnotationsText(capturePath);
  return text === null ? null : parseAnnotationsSidecar(text);
}
