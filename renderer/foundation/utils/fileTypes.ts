/**
 * Maps a file extension to an icon class and to a picture drawn as inline SVG. The rows of
 * extensions are flattened once, when the module loads, into a map that both lookups read. For the
 * picture, the row's image name selects a colour and a short sign, and the SVG is built anew on
 * each call. An extension that the map doesn't hold gets a plain fallback, so callers needn't
 * check first. The map's keys are lower case without a dot, and only the icon lookup converts its
 * input to that form.
 */
type ImageName =
  | 'archive'
  | 'video'
  | 'audio'
  | 'document'
  | 'presentation'
  | 'spreadsheet'
  | 'other'
  | 'pdf'
  | 'photoshop'
  | 'illustrator'
  | 'generic';

/** One row for each kind of file: its icon class, its image and its extensions. */
const families: ReadonlyArray<readonly [iconClass: string, image: ImageName, extensions: string]> = [
  [
    'fa-file-zipper',
    'archive',
    '7z a apk ar bz2 cab cpio deb dmg egg gz iso jar lha mar pea rar rpm s7z shar tar tbz2 tgz tlz war whl xpi zip zipx xz pak crx exe msi bin',
  ],
  [
    'fa-file-video',
    'video',
    '3g2 3gp aaf asf avchd avi drc flv m2v m4p m4v mkv mng mov mp2 mp4 mpe mpeg mpg mpv mxf nsv ogg ogv ogm qt rm rmvb roq srt svi vob webm wmv',
  ],
  ['fa-file-audio', 'audio', 'aac aiff ape au flac gsm it m3u m4a mid mod mp3 mpa pls ra s3m sid wav wma xm'],
  ['fa-file-word', 'document', 'doc docx'],
  ['fa-file-lines', 'document', 'pages odt rtf txt ebook log md msg org tex wpd wps'],
  ['fa-file-powerpoint', 'presentation', 'ppt pptx'],
  ['fa-file-invoice', 'presentation', 'odp'],
  ['fa-file-excel', 'spreadsheet', 'xls xlsx'],
  ['fa-file-spreadsheet', 'spreadsheet', 'ods csv'],
  ['fa-file-image', 'photoshop', 'psd'],
  ['fa-file-image', 'illustrator', 'ai'],
  ['fa-file-image', 'generic', 'bmp dds gif jpg jpeg png xcf tga thm tif tiff yuv xd eps ps svg dwg dxf gpx kml kmz'],
  ['fa-file', 'generic', 'eot otf ttf woff woff2'],
  ['fa-file', 'other', 'ics vcf 3dm 3ds max class'],
  [
    'fa-file-code',
    'generic',
    'c cc clj cpp cs cxx el go h java lua m m4 php pl po py rb rs sh swift vb vcxproj xcodeproj xml diff patch',
  ],
  ['fa-file-pdf', 'pdf', 'pdf'],
];

/**
 * Splits at single spaces, so a row needs exactly one space between extensions. If an extension
 * stood in two rows, the later row would win, because a Map overwrites earlier entries.
 */
const byExtension = new Map(
  families.flatMap(([iconClass, image, extensions]) =>
    extensions.split(' ').map((extension) => [extension, { iconClass, image }] as const),
  ),
);

export function getFileIconClass(extension: string | null | undefined): string {
  // ".PDF" becomes "pdf" and gives 'fa-file-pdf'. Only the first dot is removed, so ".tar.gz"
  // becomes "tar.gz", matches no key and gives 'fa-file', as null does.
  return byExtension.get((extension ?? '').toLowerCase().replace('.', ''))?.iconClass ?? 'fa-file';
}

/**
 * The Record type makes the compiler demand an entry here for each name in ImageName.
 */
const images: Record<ImageName, readonly [colour: string, sign: string]> = {
  archive: ['#8a6d3b', 'ZIP'],
  video: ['#b0413e', '▶'],
  audio: ['#7a4fb5', '♪'],
  document: ['#2f6fde', 'DOC'],
  presentation: ['#d2691e', 'PPT'],
  spreadsheet: ['#1e8449', 'XLS'],
  other: ['#5d6d7e', '•••'],
  pdf: ['#c0392b', 'PDF'],
  photoshop: ['#0b5394', 'PSD'],
  illustrator: ['#b9770e', 'AI'],
  generic: ['#7f8c8d', ''],
};

function draw([colour, sign]: readonly [string, string]): string {
  const svg =
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 48 60" width="48" height="60">` +
    `<path d="M6 1h26l15 15v40a3 3 0 0 1-3 3H6a3 3 0 0 1-3-3V4a3 3 0 0 1 3-3z" fill="#fff" stroke="${colour}" stroke-width="2"/>` +
    `<path d="M32 1v12a3 3 0 0 0 3 3h12z" fill="${colour}" opacity=".35"/>` +
    `<rect x="3" y="34" width="44" height="17" fill="${colour}"/>` +
    `<text x="25" y="47" font-family="sans-serif" font-size="13" font-weight="700" text-anchor="middle" fill="#fff">${sign}</text></svg>`;
  // The encoding is required, because the # of a colour would otherwise start a URL fragment and
  // cut the picture off.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

/** Returns the image for a file extension, which must be in lower case. */
export function getFileTypeImage(extension: string | null | undefined): string {
  return draw(images[byExtension.get(extension ?? '')?.image ?? 'generic']);
}

/** A placeholder for images without a preview. */
export const placeholderImage =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAASwAAADhCAMAAABFoniZAAAABGdBTUEAALGPC/xhBQAAACBjSFJNAAB6JgAAgIQAAPoAAACA6AAAdTAAAOpgAAA6mAAAF3CculE8AAAAA1BMVEXl6ewuU8lnAAAAB3RJTUUH6gwXAysjpWQiIQAAAFhJREFUeNrtwTEBAAAAwqD1T20MH6AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAOBsCJwAAcPM7U0AAAAldEVYdGRhdGU6Y3JlYXRlADIwMjYtMTItMjNUMDM6NDM6MzUrMDA6MDCo2an7AAAAJXRFWHRkYXRlOm1vZGlmeQAyMDI2LTEyLTIzVDAzOjQzOjM1KzAwOjAw2YQRRwAAAABJRU5ErkJggg==';

/**
 * Keeps the case and drops the dot: "a.tar.GZ" gives "GZ", "README" gives "file", and a name that
 * ends in a dot gives an empty text.
 */
export function getFileExtension(name: string): string {
  return name.includes('.') ? name.slice(name.lastIndexOf('.') + 1) : 'file';
}
