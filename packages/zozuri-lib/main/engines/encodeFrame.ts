import type { SoundSource } from '../../../../common/zozuri/zozuriRecords';

const HEADER_BYTES = 8;
const kinds = { audio: 0, control: 1 };

/**
 * Encodes a message to a helper program or to the company's relay server. The header contains the kind, the source and
 * the length. Then follows a command, or audio with 16,000 samples per second, one channel and 16 bits.
 */
export function encodeFrame(kind: keyof typeof kinds, source: SoundSource, payload: Uint8Array): Buffer {
  const header = Buffer.alloc(HEADER_BYTES);
  header[0] = kinds[kind];
  header[1] = source === 'system' ? 0 : 1;
  header.writeUInt32LE(payload.length, 4);
  return Buffer.concat([header, payload]);
}

/** Encodes a command. Commands have no source, so the value for "system" is just a placeholder. */
export const encodeCommand = (command: { cmd: string; [field: string]: unknown }): Buffer =>
  encodeFrame('control', 'system', Buffer.from(JSON.stringify(command)));
