import { readParts } from './readParts';

/** One element of a WebM or Matroska file. Those that only hold others come without data, right before what they hold. */
interface FilmElement {
  id: number;
  data: Uint8Array<ArrayBuffer> | null;
  /** Where the data begins. */
  place: number;
}

/** An id of at most four bytes and a size of at most eight. */
const LONGEST_HEAD = 12;

/** The first bit that is set tells how many bytes a number has. */
const lengthOf = (first: number) => Math.clz32(first) - 23;

export function numberIn(bytes: Uint8Array): number {
  let value = 0;
  for (const byte of bytes) value = value * 256 + byte;
  return value;
}

function readSize(bytes: Uint8Array): number {
  const [first = 0, ...rest] = bytes;
  return numberIn(Uint8Array.of(first & (0xff >> bytes.length), ...rest));
}

/** Goes through a file from its start. Recordings don't tell how long their larger elements are: these are entered. */
export async function* filmElements(film: Blob, entered: ReadonlySet<number>): AsyncGenerator<FilmElement> {
  const take = readParts(film);
  let at = 0;
  while (at < film.size) {
    const head = await take(at, LONGEST_HEAD);
    const idLength = lengthOf(head[0] ?? 0);
    const sizeLength = lengthOf(head[idLength] ?? 0);
    if (idLength > 4 || sizeLength > 8) throw new Error('This is no WebM film');
    const id = numberIn(head.subarray(0, idLength));
    const size = readSize(head.subarray(idLength, idLength + sizeLength));
    at += idLength + sizeLength;
    if (entered.has(id)) {
      yield { id, data: null, place: at };
      continue;
    }
    const data = await take(at, size);
    // A recording that was broken off ends in the middle of something.
    if (data.length < size) return;
    yield { id, data, place: at };
    at += size;
  }
}
