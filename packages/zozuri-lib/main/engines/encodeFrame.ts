import type { SoundSource } from '../../../../common/zozuri/zozuriRecords';

const HEADER_BYTES = 8;
const kinds = { audio: 0, control: 1 };

/**
 * Encodes a message to the speech program or to the relay server. The payload is a JSON command, or 16-bit mono audio
 * with 16,000 samples per second.
 */
export function encodeFrame(kind: keyof typeof kinds, source: SoundSource, payload: Uint8Array): Buffer {
  const header = Buffer.alloc(HEADER_BYTES);
  header[0] = kinds[kind];
  header[1] = source === 'system' ? 0 : 1;
  header.writeUInt32LE(payload.length, 4);
  return Buffer.concat([header, payload]);
}

/** Encodes a command. A command has no audio source, so "system" is only a placeholder. */
export const encodeCommand = (command: { cmd: string; [field: string]: unknown }): Buffer =>
  encodeFrame('control', 'system', Buffer.from(JSON.stringify(command)));
