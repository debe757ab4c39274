/*
 * Turns a seed into a stored file and registers it with its company. `contentOf` picks the type by
 * which field the seed has, and leaves `bytes` as a function, so nothing is drawn or written until
 * it is first called. Later calls reuse the result.
 */
import type { FileSeed } from '../CompanySeed';
import type { Company } from '../company/Company';
import type { StoredFile } from '../company/records';
import { drawLandscape, LANDSCAPE } from '../images/drawLandscape';
import { writeHum } from './writeHum';
import { writePdf } from './writePdf';

/**
 * Wraps the result in an object, so that even a null result counts as made. If `make` throws,
 * nothing is kept and the next call tries again.
 */
function once<Value>(make: () => Value): () => Value {
  let made: { value: Value } | null = null;
  return () => {
    made ??= { value: make() };
    return made.value;
  };
}

/** Drawn images, keyed by their colours, because drawing is slow. */
const drawn = new Map<string, Buffer>();
function landscape(colors: [string, string, string]): Buffer {
  const key = colors.join();
  const image = drawn.get(key) ?? drawLandscape(colors);
  drawn.set(key, image);
  return image;
}

function contentOf(seed: FileSeed): Omit<StoredFile, 'id' | 'name' | 'state'> {
  if ('colors' in seed) {
    return { type: 'image/png', kind: 'image', ...LANDSCAPE, bytes: () => landscape(seed.colors) };
  }
  if ('pages' in seed) return { type: 'application/pdf', kind: 'file', bytes: once(() => writePdf(seed.pages)) };
  if ('seconds' in seed) {
    const durationMs = seed.seconds * 1000;
    return { type: 'audio/wav', kind: 'file', durationMs, bytes: once(() => writeHum(seed.seconds)) };
  }
  return { type: 'text/plain', kind: 'file', bytes: once(() => Buffer.from(seed.text)) };
}

export function seedFile(company: Company, seed: FileSeed): StoredFile {
  const file: StoredFile = { id: company.nextId(), name: seed.name, state: 'ready', ...contentOf(seed) };
  company.files.set(file.id, file);
  return file;
}
