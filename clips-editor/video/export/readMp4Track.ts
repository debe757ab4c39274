/** A box of an MP4 or QuickTime file, which can contain other boxes. */
export interface Mp4Box {
  type: string;
  /** Position of the box's content in the `DataView` from which the box was read. */
  start: number;
  end: number;
}

/** A frame or a piece of audio, with its position in the file. Times are in milliseconds. */
interface Mp4Sample {
  place: number;
  size: number;
  time: number;
  length: number;
  /** True for a key frame, at which decoding can start. */
  isKey: boolean;
}

interface Mp4Track {
  view: DataView;
  /** The box that describes how the track is encoded. */
  entry: Mp4Box;
  /** False when the video must be rotated, mirrored or scaled for display. */
  isUpright: boolean;
  /** In the order in which they must be decoded. */
  samples: Mp4Sample[];
}

const HEAD = 8;
const LONG_HEAD = 16;
const ONE = 0x10000;

const typeAt = (view: DataView, at: number) =>
  String.fromCharCode(...[0, 1, 2, 3].map((place) => view.getUint8(at + place)));

export function boxesIn(view: DataView, { start, end }: Pick<Mp4Box, 'start' | 'end'>): Mp4Box[] {
  const boxes: Mp4Box[] = [];
  for (let at = start; at + HEAD <= end; ) {
    const size = view.getUint32(at);
    const isLong = size === 1;
    const length = isLong ? Number(view.getBigUint64(at + HEAD)) : size || end - at;
    if (length < HEAD) break;
    boxes.push({ type: typeAt(view, at + 4), start: at + (isLong ? LONG_HEAD : HEAD), end: at + length });
    at += length;
  }
  return boxes;
}

/** Reads the `moov` box, which describes the tracks and can be anywhere in the file. Null if there is none. */
async function readMovie(video: Blob): Promise<DataView | null> {
  for (let at = 0; at + HEAD <= video.size; ) {
    const head = new DataView(await video.slice(at, at + LONG_HEAD).arrayBuffer());
    const size = head.getUint32(0);
    const length = size === 1 ? Number(head.getBigUint64(HEAD)) : size || video.size - at;
    if (length < HEAD) return null;
    if (typeAt(head, 4) === 'moov') {
      return new DataView(await video.slice(at + (size === 1 ? LONG_HEAD : HEAD), at + length).arrayBuffer());
    }
    at += length;
  }
  return null;
}

function rowsOf(view: DataView, box: Mp4Box, columns: number): number[][] {
  const count = view.getUint32(box.start + 4);
  return Array.from({ length: count }, (_, row) =>
    Array.from({ length: columns }, (_, column) => view.getUint32(box.start + 8 + 4 * (row * columns + column))),
  );
}

/**
 * Expands a table to one value per frame or piece of audio. Each row contains a count and the value that is repeated.
 */
const unfold = (rows: number[][]) => rows.flatMap(([count = 0, value = 0]) => new Array<number>(count).fill(value));

/** Reads the first audio or video track. Null if there is none, undefined if the file has an unusual structure. */
export async function readMp4Track(video: Blob, kind: 'soun' | 'vide'): Promise<Mp4Track | null | undefined> {
  const view = await readMovie(video);
  if (!view) return undefined;
  const movie = boxesIn(view, { start: 0, end: view.byteLength });
  if (movie.some(({ type }) => type === 'mvex')) return undefined;
  const inside = (box: Mp4Box | undefined, type: string) =>
    box && boxesIn(view, box).find((inner) => inner.type === type);
  const kindOf = (track: Mp4Box) => {
    const handler = inside(inside(track, 'mdia'), 'hdlr');
    return handler && typeAt(view, handler.start + 8);
  };
  const track = movie.find((box) => box.type === 'trak' && kindOf(box) === kind);
  if (!track) return null;
  const media = inside(track, 'mdia');
  const table = inside(inside(media, 'minf'), 'stbl');
  const [times, sizes, chunks, description, header, trackHeader] = [
    inside(table, 'stts'),
    inside(table, 'stsz'),
    inside(table, 'stsc'),
    inside(table, 'stsd'),
    inside(media, 'mdhd'),
    inside(track, 'tkhd'),
  ];
  const places = inside(table, 'stco') ?? inside(table, 'co64');
  const entry = description && boxesIn(view, { start: description.start + 8, end: description.end })[0];
  if (!times || !sizes || !chunks || !header || !trackHeader || !places || !entry) return undefined;

  const edits = inside(inside(track, 'edts'), 'elst');
  // Only edit lists with a single entry are supported. This entry contains the time to skip at the start. The browser
  // decodes the few files with other edit lists.
  const isPlain = !edits || (view.getUint8(edits.start) === 0 && view.getUint32(edits.start + 4) === 1);
  if (!isPlain) return undefined;
  const skipped = edits ? view.getInt32(edits.start + 12) : 0;
  const ticks = view.getUint32(header.start + (view.getUint8(header.start) === 1 ? 20 : 12));
  const inMs = (time: number) => (1000 * time) / ticks;

  const lengths = unfold(rowsOf(view, times, 2));
  // Files can store frames in another order than they are displayed. This table contains the delay of each frame.
  const delayTable = inside(table, 'ctts');
  const delays = delayTable ? unfold(rowsOf(view, delayTable, 2)).map((delay) => delay | 0) : [];
  const keyTable = inside(table, 'stss');
  const keys = keyTable && new Set(rowsOf(view, keyTable, 1).map(([number = 0]) => number - 1));
  const sameSize = view.getUint32(sizes.start + 4);
  const sizeOf = (sample: number) => sameSize || view.getUint32(sizes.start + 12 + 4 * sample);
  const runs = rowsOf(view, chunks, 3);
  const placeOf = (chunk: number) =>
    places.type === 'stco'
      ? view.getUint32(places.start + 8 + 4 * chunk)
      : Number(view.getBigUint64(places.start + 8 + 8 * chunk));

  const samples: Mp4Sample[] = [];
  let [time, run] = [-skipped, 0];
  for (let chunk = 0; chunk < view.getUint32(places.start + 4); chunk++) {
    while ((runs[run + 1]?.[0] ?? Number.POSITIVE_INFINITY) <= chunk + 1) run++;
    let place = placeOf(chunk);
    const last = Math.min(samples.length + (runs[run]?.[1] ?? 0), lengths.length);
    while (samples.length < last) {
      const at = samples.length;
      const [size, length] = [sizeOf(at), lengths[at] ?? 0];
      const isKey = keys?.has(at) ?? true;
      samples.push({ place, size, time: inMs(time + (delays[at] ?? 0)), length: inMs(length), isKey });
      time += length;
      place += size;
    }
  }
  const matrix = trackHeader.start + (view.getUint8(trackHeader.start) === 1 ? 52 : 40);
  const isUpright = [ONE, 0, 0, 0, ONE].every((value, at) => view.getInt32(matrix + 4 * at) === value);
  return { view, entry, isUpright, samples };
}
