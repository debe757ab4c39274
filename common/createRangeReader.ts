const WINDOW_BYTES = 4 * 2 ** 20;

/**
 * Returns a function that reads parts of a file. It keeps a few megabytes in memory, because reading each small part
 * from the file would be slow.
 */
export function createRangeReader(file: Blob): (at: number, length: number) => Promise<Uint8Array<ArrayBuffer>> {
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
