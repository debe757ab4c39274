import { createMessageCodec } from './page/createMessageCodec';

/** The host's side of every message; the same code runs in the pages. */
export const messageCodec = createMessageCodec({
  toText: (bytes) => Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64'),
  // Node cuts small buffers from one shared block: a value of its own must not carry the neighbours along.
  fromText: (text) => new Uint8Array(Buffer.from(text, 'base64')),
});
