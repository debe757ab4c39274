import { createRangeReader } from '../../../common/createRangeReader';
import { boxesIn, type Mp4Box, readMp4Track } from './readMp4Track';
import type { Packet, RecordedSound } from './readRecordedSound';

/** Returns the configuration of the audio decoder. Null for codecs other than AAC. */
function readAacHeader(view: DataView, entry: Mp4Box): Uint8Array<ArrayBuffer> | null {
  if (entry.type !== 'mp4a') return null;
  // In QuickTime files, the audio description can have additional fields before its inner boxes.
  const version = view.getUint16(entry.start + 8);
  const inner = boxesIn(view, { start: entry.start + 28 + ([0, 16, 36][version] ?? 0), end: entry.end });
  const wrapped = inner.filter(({ type }) => type === 'wave').flatMap((box) => boxesIn(view, box));
  const esds = [...inner, ...wrapped].find(({ type }) => type === 'esds');
  if (!esds) return null;
  let at = esds.start + 4;
  const next = () => {
    const tag = view.getUint8(at++);
    let length = 0;
    let byte = 0x80;
    while (byte & 0x80) {
      byte = view.getUint8(at++);
      length = length * 128 + (byte & 0x7f);
    }
    return { tag, length };
  };
  if (next().tag !== 3) return null;
  at += 3;
  if (next().tag !== 4) return null;
  at += 13;
  const { tag, length } = next();
  return tag === 5 ? Uint8Array.from({ length }, (_, place) => view.getUint8(at + place)) : null;
}

/**
 * Reads the audio of an MP4 or QuickTime file without decoding it. Null if there is none, undefined if it isn't AAC or
 * the file has an unusual structure.
 */
export async function readMp4Sound(video: Blob): Promise<RecordedSound | null | undefined> {
  const track = await readMp4Track(video, 'soun');
  if (!track) return track;
  const { view, entry, samples } = track;
  const aac = readAacHeader(view, entry);
  if (!aac) return undefined;
  const take = createRangeReader(video);
  const packets: Packet[] = [];
  for (const { place, size, time, length } of samples) {
    // Copies the packet. Otherwise, the large buffer that contains it would stay in memory.
    packets.push({ data: (await take(place, size)).slice(), time, length, isKey: true });
  }
  const channels = view.getUint16(entry.start + 16);
  const sampleRate = view.getUint16(entry.start + 24);
  const codec = `mp4a.40.${(aac[0] ?? 0) >> 3}`;
  return { track: { number: 0, isSound: true, codec, header: aac, channels, sampleRate }, packets };
}
