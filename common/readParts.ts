const WINDOW_BYTES = 4 * 2 ** 20;

/** Answers parts of a file, with a few megabytes of it in memory at a time: asking for each part alone would take long. */
export function readParts(file: Blob): (at: number, length: number) => Promise<Uint8Array<ArrayBuffer>> {
  let start = 0;
  let bytes = new Uint8Array();
  return async (at, length) => {
    const isHere = at >= start && Math.min(at + length, file.size) <= start + bytes.length;
    if (!isHere) {
      start = at;
      bytes = new Uint8Array(await file.slice(at, at + Math.max(WINDOW_BYTES, length)).arrayBuffer());
    }
    return bytes.subarray(at - start, at - start + length);
  };
}
