import { createMessageCodec } from './page/createMessageCodec';

/** Encodes and decodes messages in the host. Pages use the same code for the other end. */
export const messageCodec = createMessageCodec({
  toText: (bytes) => Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64'),
  // Makes a copy. Node.js keeps small buffers in one large block, and all of it would be included otherwise.
  fromText: (text) => new Uint8Array(Buffer.from(text, 'base64')),
});
