import type { SoundSource } from '../../../../common/zozuri/zozuriRecords';

const HEADER_BYTES = 8;
const kinds = { audio: 0, control: 1 };

/**
 * A piece of the stream that carries a meeting to an engine, a helper program or the tenant's relay: its kind, its source
 * and its length, and then sound (16 kHz, one channel, 16 bits) or a command.
 */
export function encodeFrame(kind: keyof typeof kinds, source: SoundSource, payload: Uint8Array): Buffer {
  const header = Buffer.alloc(HEADER_BYTES);
  header[0] = kinds[kind];
  header[1] = source === 'system' ? 0 : 1;
  header.writeUInt32LE(payload.length, 4);
  return Buffer.concat([header, payload]);
}

/** Commands belong to no source, which is written like the system's. */
export const encodeCommand = (command: { cmd: string; [field: string]: unknown }): Buffer =>
  encodeFrame('control', 'system', Buffer.from(JSON.stringify(command)));
