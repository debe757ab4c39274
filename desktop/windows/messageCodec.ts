import { createMessageCodec } from './page/createMessageCodec';

/** Encodes and decodes messages in the host. Pages run the same code. */
export const messageCodec = createMessageCodec({
  toText: (bytes) => Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64'),
  // Copied, because Node.js keeps small buffers in one shared block, which would be included.
  fromText: (text) => new Uint8Array(Buffer.from(text, 'base64')),
});
