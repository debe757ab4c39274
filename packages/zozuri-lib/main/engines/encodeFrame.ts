import type { SoundSource } from '../../../../common/zozuri/zozuriRecords';

const HEADER_BYTES = 8;
const kinds = { audio: 0, control: 1 };

/**
 * Encodes a message to an engine, which is a helper program or the company's relay. The header contains kind, source
 * and length. Audio (16 kHz, one channel, 16 bits) or a command follows.
 */
export function encodeFrame(kind: keyof typeof kinds, source: SoundSource, payload: Uint8Array): Buffer {
  const header = Buffer.alloc(HEADER_BYTES);
  header[0] = kinds[kind];
  header[1] = source === 'system' ? 0 : 1;
  header.writeUInt32LE(payload.length, 4);
  return Buffer.concat([header, payload]);
}

/** Commands have no source, so the header contains the same value as for "system". */
export const encodeCommand = (command: { cmd: string; [field: string]: unknown }): Buffer =>
  encodeFrame('control', 'system', Buffer.from(JSON.stringify(command)));
