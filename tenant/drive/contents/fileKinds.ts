/** How clients preview the file. "web" means that only the website can show it. */
type PreviewKind = 'image' | 'pdf' | 'audio' | 'video' | 'text' | 'web';

interface FileKind {
  type: string;
  /**
   * Besides the preview, this value decides in `writeContents.ts` how the bytes of a file are
   * made, so another value for a type also changes its content.
   */
  shows: PreviewKind;
  /** Typical minimum and maximum size in kilobytes. */
  sizes: [number, number];
}

const kind = (type: string, shows: PreviewKind, least: number, most: number): FileKind => ({
  type,
  shows,
  sizes: [least, most],
});
/**
 * `sizeOfContents` picks from this range: a share of 0.125 gives 1 + 23 × 0.125 = 3.875 kilobytes,
 * which is 3968 bytes, plus at most 1023 more.
 */
const text = (type: string) => kind(type, 'text', 1, 24);
const image = (type: string) => kind(type, 'image', 900, 6000);
const video = (type: string) => kind(type, 'video', 4000, 40_000);
const sound = (type: string) => kind(type, 'audio', 700, 9000);
/**
 * The lower limit must leave room for the document itself, because `writeOffice` throws if the
 * requested size is below that of the package without filler.
 */
const office = (type: string) => kind(`application/vnd.${type}`, 'web', 30, 1800);
const openXml = (type: string) => office(`openxmlformats-officedocument.${type}`);
const openDocument = (type: string) => office(`oasis.opendocument.${type}`);

/**
 * Keys are lowercase and have no dot, as `extensionOf` returns them. "jpeg" needs no entry because
 * that function turns it into "jpg".
 */
const kinds: Record<string, FileKind> = {
  txt: text('text/plain'),
  md: text('text/markdown'),
  csv: text('text/csv'),
  json: text('application/json'),
  log: text('text/plain'),
  ts: text('text/plain'),
  py: text('text/x-python'),
  css: text('text/css'),
  html: text('text/html'),
  rtf: kind('application/rtf', 'web', 2, 40),
  pdf: kind('application/pdf', 'pdf', 20, 3000),
  docx: openXml('wordprocessingml.document'),
  xlsx: openXml('spreadsheetml.sheet'),
  pptx: openXml('presentationml.presentation'),
  odt: openDocument('text'),
  ods: openDocument('spreadsheet'),
  odp: openDocument('presentation'),
  png: image('image/png'),
  jpg: image('image/jpeg'),
  webp: image('image/webp'),
  gif: image('image/gif'),
  mp4: video('video/mp4'),
  mov: video('video/quicktime'),
  webm: video('video/webm'),
  mp3: sound('audio/mpeg'),
  m4a: sound('audio/mp4'),
  ogg: sound('audio/ogg'),
  wav: sound('audio/wav'),
  zip: kind('application/zip', 'web', 200, 12_000),
};

const unknownKind = kind('application/octet-stream', 'web', 10, 900);

/** Returns the extension: "jpg" for "Lake.JPEG", and an empty text for a name without one. */
export function extensionOf(name: string): string {
  // Only the part after the last dot counts: "Backup.tar.GZ" gives "gz" and ".env" gives "env". A
  // name that ends with a dot has no extension.
  const ending = /\.([^.]+)$/.exec(name.toLowerCase())?.[1] ?? '';
  return ending === 'jpeg' ? 'jpg' : ending;
}

export const kindOf = (name: string): FileKind => kinds[extensionOf(name)] ?? unknownKind;
