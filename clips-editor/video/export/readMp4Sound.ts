import { readParts } from './readParts';
import type { Packet, RecordedSound } from './readRecordedSound';

interface Mp4Box {
  type: string;
  /** Of its content. */
  start: number;
  end: number;
}

const HEAD = 8;
const LONG_HEAD = 16;

const typeAt = (view: DataView, at: number) =>
  String.fromCharCode(...[0, 1, 2, 3].map((place) => view.getUint8(at + place)));

function boxesIn(view: DataView, { start, end }: Pick<Mp4Box, 'start' | 'end'>): Mp4Box[] {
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

/** The film's table of contents, wherever it stands. */
async function readMovie(film: Blob): Promise<DataView | null> {
  for (let at = 0; at + HEAD <= film.size; ) {
    const head = new DataView(await film.slice(at, at + LONG_HEAD).arrayBuffer());
    const size = head.getUint32(0);
    const length = size === 1 ? Number(head.getBigUint64(HEAD)) : size || film.size - at;
    if (length < HEAD) return null;
    if (typeAt(head, 4) === 'moov') {
      return new DataView(await film.slice(at + (size === 1 ? LONG_HEAD : HEAD), at + length).arrayBuffer());
    }
    at += length;
  }
  return null;
}

/** What a decoder must know; null for another codec than AAC. */
function readAacHeader(view: DataView, entry: Mp4Box): Uint8Array<ArrayBuffer> | null {
  if (entry.type !== 'mp4a') return null;
  // The fields before the inner boxes are longer in some films.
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

/** The rows of a table, each of some whole numbers. */
function rowsOf(view: DataView, box: Mp4Box, columns: number): number[][] {
  const count = view.getUint32(box.start + 4);
  return Array.from({ length: count }, (_, row) =>
    Array.from({ length: columns }, (_, column) => view.getUint32(box.start + 8 + 4 * (row * columns + column))),
  );
}

/**
 * The sound of an MP4 or QuickTime film as it lies there; null for a silent one, and undefined for one that is written in
 * another way than most.
 */
export async function readMp4Sound(film: Blob): Promise<RecordedSound | null | undefined> {
  const view = await readMovie(film);
  if (!view) return undefined;
  const movie = boxesIn(view, { start: 0, end: view.byteLength });
  if (movie.some(({ type }) => type === 'mvex')) return undefined;
  const inside = (box: Mp4Box | undefined, type: string) =>
    box && boxesIn(view, box).find((inner) => inner.type === type);
  const kindOf = (track: Mp4Box) => {
    const handler = inside(inside(track, 'mdia'), 'hdlr');
    return handler && typeAt(view, handler.start + 8);
  };
  const track = movie.find((box) => box.type === 'trak' && kindOf(box) === 'soun');
  if (!track) return null;
  const media = inside(track, 'mdia');
  const table = inside(inside(media, 'minf'), 'stbl');
  const [times, sizes, chunks, description, header] = [
    inside(table, 'stts'),
    inside(table, 'stsz'),
    inside(table, 'stsc'),
    inside(table, 'stsd'),
    inside(media, 'mdhd'),
  ];
  const places = inside(table, 'stco') ?? inside(table, 'co64');
  const entry = description && boxesIn(view, { start: description.start + 8, end: description.end })[0];
  const aac = entry && readAacHeader(view, entry);
  if (!times || !sizes || !chunks || !header || !places || !aac) return undefined;

  const ticks = view.getUint32(header.start + (view.getUint8(header.start) === 1 ? 20 : 12));
  const edits = inside(inside(track, 'edts'), 'elst');
  // The samples at the start that a decoder needs and nobody shall hear. Films that are put together otherwise are rare.
  const isPlain = !edits || (view.getUint8(edits.start) === 0 && view.getUint32(edits.start + 4) === 1);
  if (!isPlain) return undefined;
  const skipped = edits ? view.getInt32(edits.start + 12) : 0;

  const lengths = rowsOf(view, times, 2).flatMap(([count = 0, length = 0]) => new Array<number>(count).fill(length));
  const sameSize = view.getUint32(sizes.start + 4);
  const sizeOf = (packet: number) => sameSize || view.getUint32(sizes.start + 12 + 4 * packet);
  const runs = rowsOf(view, chunks, 3);
  const placeOf = (chunk: number) =>
    places.type === 'stco'
      ? view.getUint32(places.start + 8 + 4 * chunk)
      : Number(view.getBigUint64(places.start + 8 + 8 * chunk));

  const take = readParts(film);
  const packets: Packet[] = [];
  let [time, run] = [-skipped, 0];
  for (let chunk = 0; chunk < view.getUint32(places.start + 4); chunk++) {
    while ((runs[run + 1]?.[0] ?? Number.POSITIVE_INFINITY) <= chunk + 1) run++;
    const count = Math.min(runs[run]?.[1] ?? 0, lengths.length - packets.length);
    const packetSizes = Array.from({ length: count }, (_, at) => sizeOf(packets.length + at));
    const place = placeOf(chunk);
    const size = packetSizes.reduce((sum, one) => sum + one, 0);
    // Copied, so that the pictures around it can be forgotten.
    const bytes = (await take(place, size)).slice();
    let at = 0;
    for (const packetSize of packetSizes) {
      const length = lengths[packets.length] ?? 0;
      const data = bytes.subarray(at, at + packetSize);
      packets.push({ data, time: (1000 * time) / ticks, length: (1000 * length) / ticks, isKey: true });
      time += length;
      at += packetSize;
    }
  }
  const channels = view.getUint16((entry as Mp4Box).start + 16);
  const sampleRate = view.getUint16((entry as Mp4Box).start + 24);
  const codec = `mp4a.40.${(aac[0] ?? 0) >> 3}`;
  return { track: { number: 0, isSound: true, codec, header: aac, channels, sampleRate }, packets };
}
