const SLICE_BYTES = 8 * 1024 * 1024;
const BLOCK_BYTES = 64;

const shifts = [
  [7, 12, 17, 22],
  [5, 9, 14, 20],
  [4, 11, 16, 23],
  [6, 10, 15, 21],
] as const;
const sines = Int32Array.from({ length: 64 }, (_, step) => Math.floor(Math.abs(Math.sin(step + 1)) * 2 ** 32) | 0);

/**
 * Processes one block for an MD5 checksum. Storage servers need MD5, and the browser's `crypto.subtle` doesn't support
 * it.
 */
function digestBlock(state: Int32Array, view: DataView, at: number): void {
  let [a = 0, b = 0, c = 0, d = 0] = state;
  for (let step = 0; step < 64; step += 1) {
    const round = step >> 4;
    let mixed: number;
    let word: number;
    if (round === 0) [mixed, word] = [(b & c) | (~b & d), step];
    else if (round === 1) [mixed, word] = [(d & b) | (~d & c), (5 * step + 1) % 16];
    else if (round === 2) [mixed, word] = [b ^ c ^ d, (3 * step + 5) % 16];
    else [mixed, word] = [c ^ (b | ~d), (7 * step) % 16];
    const sum = (a + mixed + (sines[step] as number) + view.getInt32(at + word * 4, true)) | 0;
    const shift = shifts[round]?.[step % 4] as number;
    [a, d, c, b] = [d, c, b, (b + ((sum << shift) | (sum >>> (32 - shift)))) | 0];
  }
  for (const [place, value] of [a, b, c, d].entries()) state[place] = ((state[place] as number) + value) | 0;
}

function digestBytes(state: Int32Array, bytes: Uint8Array): void {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  for (let at = 0; at < bytes.length; at += BLOCK_BYTES) digestBlock(state, view, at);
}

/** Adds the padding and the file length that MD5 requires at the end. */
function lastBlocks(rest: Uint8Array, fileBytes: number): Uint8Array {
  const blocks = new Uint8Array(Math.ceil((rest.length + 9) / BLOCK_BYTES) * BLOCK_BYTES);
  blocks.set(rest);
  blocks[rest.length] = 0x80;
  new DataView(blocks.buffer).setBigUint64(blocks.length - 8, BigInt(fileBytes) * 8n, true);
  return blocks;
}

/** Returns the MD5 in Base64. Reads the file in slices, because it may be larger than the memory. */
export async function fileChecksum(file: Blob): Promise<string> {
  const state = Int32Array.of(0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476);
  for (let at = 0; at < file.size || at === 0; at += SLICE_BYTES) {
    const bytes = new Uint8Array(await file.slice(at, at + SLICE_BYTES).arrayBuffer());
    const isLast = at + SLICE_BYTES >= file.size;
    const whole = isLast ? bytes.length - (bytes.length % BLOCK_BYTES) : bytes.length;
    digestBytes(state, bytes.subarray(0, whole));
    if (isLast) digestBytes(state, lastBlocks(bytes.subarray(whole), file.size));
  }
  return btoa(String.fromCharCode(...new Uint8Array(state.buffer)));
}
