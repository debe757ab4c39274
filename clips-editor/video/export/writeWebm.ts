/** An encoded frame or piece of audio. */
export interface EncodedPart {
  data: Uint8Array<ArrayBuffer>;
  /** In milliseconds. */
  time: number;
  /** True for a key frame, at which decoding can start. */
  isKey: boolean;
}

export interface VideoTrack {
  codec: 'V_VP9' | 'V_VP8';
  width: number;
  height: number;
  colours?: VideoColorSpaceInit | undefined;
  parts: readonly EncodedPart[];
}

export interface SoundTrack {
  channels: number;
  sampleRate: number;
  /** The Opus header, which describes the audio. */
  header: Uint8Array<ArrayBuffer>;
  parts: readonly EncodedPart[];
}

type Bytes = Uint8Array<ArrayBuffer>;
type Content = Bytes | Bytes[] | string | number | { float: number };

const VIDEO = 1;
const SOUND = 2;
/** Maximum length of a cluster. Its blocks store their time as a 16-bit number, which can't exceed 32,767 ms. */
const LONGEST_CLUSTER_MS = 30_000;
/** Nanoseconds of earlier audio that a decoder needs after seeking, before its output is correct. */
const OPUS_PREROLL_NS = 80_000_000;

const sizeOf = (parts: readonly Bytes[]) => parts.reduce((sum, { length }) => sum + length, 0);

/** Converts an integer to bytes. Uses as few bytes as possible, unless `length` is given. */
function wholeNumber(value: number, length = Math.max(1, Math.ceil(Math.log2(value + 1) / 8))): Bytes {
  const bytes = new Uint8Array(length);
  let rest = value;
  for (let at = length - 1; at >= 0; at--) {
    bytes[at] = rest % 256;
    rest = Math.floor(rest / 256);
  }
  return bytes;
}

/**
 * Encodes the size of an element. The position of the first 1 bit in the result is the length of the result in bytes.
 */
function sizeField(size: number): Bytes {
  let length = 1;
  while (size >= 2 ** (7 * length) - 1) length++;
  const bytes = wholeNumber(size, length);
  bytes[0] = (bytes[0] ?? 0) | (1 << (8 - length));
  return bytes;
}

function contentOf(content: Content): Bytes[] {
  if (Array.isArray(content)) return content;
  if (content instanceof Uint8Array) return [content];
  if (typeof content === 'string') return [new TextEncoder().encode(content)];
  if (typeof content === 'number') return [wholeNumber(content)];
  const bytes = new Uint8Array(8);
  new DataView(bytes.buffer).setFloat64(0, content.float);
  return [bytes];
}

function element(id: number, content: Content): Bytes[] {
  const parts = contentOf(content);
  return [wholeNumber(id), sizeField(sizeOf(parts)), ...parts];
}

const primaries: Record<string, number> = { bt709: 1, bt470bg: 5, smpte170m: 6, bt2020: 9 };
const transfers: Record<string, number> = { bt709: 1, smpte170m: 6, linear: 8, 'iec61966-2-1': 13 };
const matrices: Record<string, number> = { rgb: 0, bt709: 1, bt470bg: 5, smpte170m: 6 };

function colourElement(colours: VideoColorSpaceInit | undefined): Bytes[] {
  if (!colours) return [];
  const known = (id: number, table: Record<string, number>, name: string | null | undefined) =>
    name && table[name] !== undefined ? element(id, table[name]) : [];
  return element(0x55b0, [
    ...known(0x55b1, matrices, colours.matrix),
    ...element(0x55b9, colours.fullRange ? 2 : 1),
    ...known(0x55ba, transfers, colours.transfer),
    ...known(0x55bb, primaries, colours.primaries),
  ]);
}

function videoEntry({ codec, width, height, colours }: VideoTrack): Bytes[] {
  const size = [...element(0xb0, width), ...element(0xba, height), ...colourElement(colours)];
  return element(0xae, [
    ...element(0xd7, VIDEO),
    ...element(0x73c5, VIDEO),
    ...element(0x83, 1),
    ...element(0x86, codec),
    ...element(0xe0, size),
  ]);
}

function soundEntry({ channels, sampleRate, header }: SoundTrack): Bytes[] {
  // The Opus header contains the number of audio samples that players must skip at the start.
  const skipped = header.length > 11 ? (header[10] ?? 0) + 256 * (header[11] ?? 0) : 0;
  return element(0xae, [
    ...element(0xd7, SOUND),
    ...element(0x73c5, SOUND),
    ...element(0x83, 2),
    ...element(0x86, 'A_OPUS'),
    ...element(0x63a2, header),
    ...element(0x56aa, Math.round((skipped * 1e9) / 48_000)),
    ...element(0x56bb, OPUS_PREROLL_NS),
    ...element(0xe1, [...element(0xb5, { float: sampleRate }), ...element(0x9f, channels)]),
  ]);
}

interface Cluster {
  time: number;
  blocks: Bytes[];
}

/**
 * Groups frames and audio into clusters in playback order. Each key frame starts a new cluster, because players seek to
 * the start of a cluster.
 */
function toClusters(video: VideoTrack, sound: SoundTrack | null): Cluster[] {
  const all = [
    ...video.parts.map((part) => ({ ...part, track: VIDEO })),
    ...(sound?.parts ?? []).map((part) => ({ ...part, track: SOUND })),
  ].sort((a, b) => a.time - b.time || a.track - b.track);
  const clusters: Cluster[] = [];
  for (const { data, time, isKey, track } of all) {
    let cluster = clusters.at(-1);
    if (!cluster || (track === VIDEO && isKey) || time - cluster.time > LONGEST_CLUSTER_MS) {
      cluster = { time, blocks: [] };
      clusters.push(cluster);
    }
    const head = new Uint8Array([0x80 | track, 0, 0, isKey ? 0x80 : 0]);
    new DataView(head.buffer).setInt16(1, time - cluster.time);
    // Does the same as `element`, but without temporary arrays, because there are many blocks.
    cluster.blocks.push(wholeNumber(0xa3), sizeField(head.length + data.length), head, data);
  }
  return clusters;
}

/**
 * Returns the index that players use for seeking. `places` are the positions of the clusters, counted from the start of
 * the WebM segment's content.
 */
function cuesElement(clusters: readonly Cluster[], places: readonly number[]): Bytes[] {
  return element(
    0x1c53bb6b,
    clusters.flatMap(({ time }, at) => {
      const place = [...element(0xf7, VIDEO), ...element(0xf1, wholeNumber(places[at] ?? 0, 8))];
      return element(0xbb, [...element(0xb3, wholeNumber(time, 8)), ...element(0xb7, place)]);
    }),
  );
}

/** Writes encoded frames and audio to a WebM file that contains its length and supports seeking. */
export function writeWebm(video: VideoTrack, sound: SoundTrack | null, durationMs: number): Blob {
  const header = element(0x1a45dfa3, [
    ...element(0x4286, 1),
    ...element(0x42f7, 1),
    ...element(0x42f2, 4),
    ...element(0x42f3, 8),
    ...element(0x4282, 'webm'),
    ...element(0x4287, 4),
    ...element(0x4285, 2),
  ]);
  const info = element(0x1549a966, [
    ...element(0x2ad7b1, 1_000_000),
    ...element(0x4489, { float: durationMs }),
    ...element(0x4d80, 'clips'),
    ...element(0x5741, 'clips'),
  ]);
  const tracks = element(0x1654ae6b, [...videoEntry(video), ...(sound ? soundEntry(sound) : [])]);
  const clusters = toClusters(video, sound);
  const written = clusters.map(({ time, blocks }) => element(0x1f43b675, [...element(0xe7, time), ...blocks]));
  // The seek index comes before the clusters. It contains their positions, which depend on its own length. So this
  // length is measured with empty positions, which take the same space.
  let place = sizeOf(info) + sizeOf(tracks) + sizeOf(cuesElement(clusters, []));
  const places = written.map((parts) => {
    const start = place;
    place += sizeOf(parts);
    return start;
  });
  const content = [...info, ...tracks, ...cuesElement(clusters, places), ...written.flat()];
  return new Blob([...header, ...element(0x18538067, content)], { type: 'video/webm' });
}
