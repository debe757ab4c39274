import { numberIn, webmElements } from '../../../common/webmElements';
import { readMp4Sound } from './readMp4Sound';
import type { EncodedPart } from './writeWebm';

const [SEGMENT, INFO, TRACKS, TRACK, AUDIO, CLUSTER, GROUP] = [
  0x18538067, 0x1549a966, 0x1654ae6b, 0xae, 0xe1, 0x1f43b675, 0xa0,
];
const entered = new Set([SEGMENT, INFO, TRACKS, TRACK, AUDIO, CLUSTER, GROUP]);
const WEBM = 0x1a45dfa3;
const IS_SOUND = 2;
const LACED = 0x06;

export interface Packet extends EncodedPart {
  /** Duration in milliseconds. */
  length: number;
}

export interface RecordedTrack {
  number: number;
  isSound: boolean;
  /** Name of the codec, as `AudioDecoder` needs it. */
  codec: string;
  header: Uint8Array<ArrayBuffer>;
  channels: number;
  sampleRate: number;
}

/**
 * Returns the duration of an Opus packet. Its first byte contains the duration of a frame and, usually, the number of
 * frames.
 */
export function opusPacketMs([first = 0, second = 0]: Uint8Array): number {
  const mode = first >> 3;
  const spoken = [10, 20, 40, 60][mode & 3] ?? 20;
  const full = [2.5, 5, 10, 20][mode & 3] ?? 20;
  const frame = mode < 12 ? spoken : mode < 16 ? [10, 20][mode & 1] : full;
  const counts = [1, 2, 2, second & 0x3f];
  return (frame ?? 20) * (counts[first & 3] ?? 1);
}

export interface RecordedSound {
  track: RecordedTrack;
  packets: Packet[];
}

/**
 * Reads the audio of a WebM recording without decoding it. Null if there is none, undefined if the file is structured
 * differently from this app's recordings.
 */
async function readWebmSound(video: Blob): Promise<RecordedSound | null | undefined> {
  const tracks: RecordedTrack[] = [];
  const packets: Packet[] = [];
  let [ticks, clusterTime] = [1_000_000, 0];
  let sound: RecordedTrack | undefined;
  for await (const { id, data } of webmElements(video, entered)) {
    const track = tracks.at(-1);
    if (id === TRACK) {
      tracks.push({ number: 0, isSound: false, codec: '', header: new Uint8Array(), channels: 1, sampleRate: 48_000 });
    } else if (id === CLUSTER && !sound) {
      sound = tracks.find(({ isSound }) => isSound);
      if (!sound) return null;
      if (sound.codec !== 'A_OPUS') return undefined;
      sound.codec = 'opus';
    }
    if (!data) continue;
    if (id === 0x2ad7b1) ticks = numberIn(data);
    else if (id === 0xe7) clusterTime = numberIn(data);
    else if (id === 0xd7 && track) track.number = numberIn(data);
    else if (id === 0x83 && track) track.isSound = numberIn(data) === IS_SOUND;
    else if (id === 0x86 && track) track.codec = new TextDecoder().decode(data).replace(/\0+$/, '');
    else if (id === 0x63a2 && track) track.header = data.slice();
    else if (id === 0x9f && track) track.channels = numberIn(data);
    else if ((id === 0xa3 || id === 0xa1) && sound && data[0] === (0x80 | sound.number)) {
      if ((data[3] ?? 0) & LACED) return undefined;
      const offset = new DataView(data.buffer, data.byteOffset).getInt16(1);
      const packet = data.slice(4);
      const time = ((clusterTime + offset) * ticks) / 1e6;
      packets.push({ data: packet, time, isKey: true, length: opusPacketMs(packet) });
    }
  }
  return sound ? { track: sound, packets } : null;
}

export const isWebm = async (video: Blob): Promise<boolean> =>
  numberIn(new Uint8Array(await video.slice(0, 4).arrayBuffer())) === WEBM;

/**
 * Reads the audio of a video without decoding it. Null if there is none, undefined if the file's structure or audio
 * format isn't supported.
 */
export async function readRecordedSound(video: Blob): Promise<RecordedSound | null | undefined> {
  return ((await isWebm(video)) ? readWebmSound(video) : readMp4Sound(video)).catch(() => undefined);
}
