import { createRangeReader } from './createRangeReader';

/** An element of a WebM or Matroska file. `data` is null if the element's children follow as separate elements. */
interface WebmElement {
  id: number;
  data: Uint8Array<ArrayBuffer> | null;
  /** Position of the data in the file. */
  place: number;
}

/** Bytes of an element's header: up to four for the id and up to eight for the size. */
const LONGEST_HEAD = 12;

/** Returns a number's length in bytes: the position of the first set bit in its first byte, from the left. */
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

/**
 * Reads the elements of a video file in order. `entered` contains the ids of elements whose children are read one by
 * one, because recordings don't contain the size of large elements.
 */
export async function* webmElements(video: Blob, entered: ReadonlySet<number>): AsyncGenerator<WebmElement> {
  const take = createRangeReader(video);
  let at = 0;
  while (at < video.size) {
    const head = await take(at, LONGEST_HEAD);
    const idLength = lengthOf(head[0] ?? 0);
    const sizeLength = lengthOf(head[idLength] ?? 0);
    if (idLength > 4 || sizeLength > 8) throw new Error('This is not a WebM file');
    const id = numberIn(head.subarray(0, idLength));
    const size = readSize(head.subarray(idLength, idLength + sizeLength));
    at += idLength + sizeLength;
    if (entered.has(id)) {
      yield { id, data: null, place: at };
      continue;
    }
    const data = await take(at, size);
    // The file of an interrupted recording can end in the middle of an element. That element is left out.
    if (data.length < size) return;
    yield { id, data, place: at };
    at += size;
  }
}
