import { numberIn, webmElements } from '../../../common/webmElements';
import { boxesIn, type Mp4Box, readMp4Track } from './readMp4Track';
import { isWebm } from './readRecordedSound';

/** Position of an encoded frame in the file. */
export interface FramePosition {
  place: number;
  size: number;
  /** Display time in milliseconds. */
  time: number;
  isKey: boolean;
}

export interface RecordedFrames {
  config: VideoDecoderConfig;
  /** In the order in which they must be decoded. */
  packets: FramePosition[];
}

const [SEGMENT, TRACKS, TRACK, CLUSTER, GROUP] = [0x18538067, 0x1654ae6b, 0xae, 0x1f43b675, 0xa0];
const entered = new Set([SEGMENT, TRACKS, TRACK, CLUSTER, GROUP, 0x1549a966]);
const IS_VIDEO = 1;
const LACED = 0x06;
/** Number of bytes before a block's data: the track, the time within the cluster, and flags. */
const BLOCK_HEAD = 4;

const hex = (bytes: Iterable<number>) => [...bytes].map((byte) => byte.toString(16).padStart(2, '0')).join('');

/** Returns the configuration for decoding H.264. The codec's name includes the profile from the header. */
const avcConfig = (header: Uint8Array<ArrayBuffer>): VideoDecoderConfig => ({
  codec: `avc1.${hex(header.subarray(1, 4))}`,
  description: header,
});

function webmConfig(codec: string, header: Uint8Array<ArrayBuffer>): VideoDecoderConfig | undefined {
  if (codec === 'V_VP8') return { codec: 'vp8' };
  if (codec === 'V_VP9') return { codec: 'vp09.00.51.08' };
  return codec === 'V_MPEG4/ISO/AVC' && header.length > 4 ? avcConfig(header) : undefined;
}

async function readWebmFrames(video: Blob): Promise<RecordedFrames | undefined> {
  const tracks: { number: number; type: number; codec: string; header: Uint8Array<ArrayBuffer> }[] = [];
  const packets: FramePosition[] = [];
  let [ticks, clusterTime] = [1_000_000, 0];
  let ofGroup: FramePosition | null = null;
  let number: number | undefined;
  for await (const { id, data, place } of webmElements(video, entered)) {
    const track = tracks.at(-1);
    if (id === TRACK) tracks.push({ number: 0, type: 0, codec: '', header: new Uint8Array() });
    else if (id === CLUSTER) number ??= tracks.find(({ type }) => type === IS_VIDEO)?.number;
    else if (id === GROUP) ofGroup = null;
    if (!data) continue;
    if (id === 0x2ad7b1) ticks = numberIn(data);
    else if (id === 0xe7) clusterTime = numberIn(data);
    else if (id === 0xd7 && track) track.number = numberIn(data);
    else if (id === 0x83 && track) track.type = numberIn(data);
    else if (id === 0x86 && track) track.codec = new TextDecoder().decode(data).replace(/\0+$/, '');
    else if (id === 0x63a2 && track) track.header = data.slice();
    // A `ReferenceBlock` element follows a frame that can't be decoded alone, so this frame isn't a key frame.
    else if (id === 0xfb && ofGroup) ofGroup.isKey = false;
    else if ((id === 0xa3 || id === 0xa1) && number !== undefined && data[0] === (0x80 | number)) {
      const flags = data[3] ?? 0;
      if (flags & LACED) return undefined;
      const time = ((clusterTime + new DataView(data.buffer, data.byteOffset).getInt16(1)) * ticks) / 1e6;
      const isKey = id === 0xa1 || (flags & 0x80) !== 0;
      const packet = { place: place + BLOCK_HEAD, size: data.length - BLOCK_HEAD, time, isKey };
      packets.push(packet);
      if (id === 0xa1) ofGroup = packet;
    }
  }
  const track = tracks.find(({ type }) => type === IS_VIDEO);
  const config = track && webmConfig(track.codec, track.header);
  return config && { config, packets };
}

async function readMp4Frames(video: Blob): Promise<RecordedFrames | undefined> {
  const track = await readMp4Track(video, 'vide');
  // In MP4 files, only H.264 (`avc1`) is supported, because the track descriptions of other codecs are structured
  // differently.
  if (!track?.isUpright || track.entry.type !== 'avc1') return undefined;
  const { view, entry, samples: packets } = track;
  const header = boxesIn(view, { start: entry.start + 78, end: entry.end }).find(({ type }) => type === 'avcC');
  const bytes = ({ start, end }: Mp4Box) =>
    new Uint8Array(view.buffer as ArrayBuffer, view.byteOffset).slice(start, end);
  return header && { config: avcConfig(bytes(header)), packets };
}

/** Reads the colour space from the player. A decoder would otherwise guess it, and the colours could change. */
function coloursOf(player: HTMLVideoElement): VideoColorSpaceInit {
  const frame = new VideoFrame(player);
  const colours = frame.colorSpace.toJSON();
  frame.close();
  return colours;
}

/**
 * Finds the encoded frames in the file of a video that is open in `player`. Undefined if the file has an unusual
 * structure, or if `VideoDecoder` can't decode it.
 */
export async function readRecordedFrames(video: Blob, player: HTMLVideoElement): Promise<RecordedFrames | undefined> {
  try {
    const frames = await ((await isWebm(video)) ? readWebmFrames(video) : readMp4Frames(video));
    if (!frames?.packets[0]?.isKey) return undefined;
    const config = { ...frames.config, colorSpace: coloursOf(player) };
    return (await VideoDecoder.isConfigSupported(config)).supported ? { ...frames, config } : undefined;
  } catch {
    return undefined;
  }
}
