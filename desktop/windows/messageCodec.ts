import { createMessageCodec } from './page/createMessageCodec';

/** Encodes and decodes messages in the host. Pages use the same code. */
export const messageCodec = createMessageCodec({
  toText: (bytes) => Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64'),
  // Copies only the bytes of this message. Node.js keeps several small buffers in one large block of memory, and the
  // receiver would otherwise get the whole block.
  fromText: (text) => new Uint8Array(Buffer.from(text, 'base64')),
});
