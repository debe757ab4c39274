/*
 * Turns plain text into the bytes of a ZIP-based document, entirely in memory. `writeOffice`
 * splits the text into lines and passes them to the writer for the ending, which returns a map
 * from paths in the package to their content. The Office formats share `openXml`, the OpenDocument
 * formats share `openDocument`, and both leave the body to their callers. The map is then zipped
 * together with a filler entry, which brings the file to a requested size.
 */
import { strToU8, type Zippable, zipSync } from 'fflate';

/**
 * The ampersand has to be replaced first, otherwise the one in a new `&lt;` would be escaped
 * again. "a < b & c" becomes "a &lt; b &amp; c". Quotes stay as they are, so the result fits
 * between tags but not in an attribute.
 */
const escapeXml = (text: string) => text.replace(/&/g, '&amp;').replace(/</g, '&lt;');
const xml = (content: string) => strToU8(`<?xml version="1.0" encoding="UTF-8" standalone="yes"?>${content}`);

const PACKAGE = 'http://schemas.openxmlformats.org/package/2006';
/**
 * Serves both as the start of the relationship types and as the namespace of the `r:id` attributes
 * that refer to them.
 */
const OFFICE = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const MAIN = 'application/vnd.openxmlformats-officedocument';

/** Links the parts of an Office file, for example "officeDocument" to "word/document.xml". */
const relations = (...targets: [kind: string, target: string][]) =>
  xml(
    `<Relationships xmlns="${PACKAGE}/relationships">${targets
      .map(([kind, target], at) => `<Relationship Id="r${at + 1}" Type="${OFFICE}/${kind}" Target="${target}"/>`)
      .join('')}</Relationships>`,
  );

/**
 * Builds what the Office formats have in common: the list of content types, the link to the main
 * part and the additional parts. The main part is only registered here, so the caller must add its
 * content under the same path. The entry for "bin" covers the filler that `writeOffice` adds.
 */
function openXml(main: [path: string, type: string], parts: Record<string, [type: string, content: string]>): Zippable {
  const types = [main, ...Object.entries(parts).map(([path, [type]]) => [path, type])]
    .map(([path, type]) => `<Override PartName="/${path}" ContentType="${MAIN}.${type}+xml"/>`)
    .join('');
  return {
    '[Content_Types].xml': xml(
      `<Types xmlns="${PACKAGE}/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/><Default Extension="bin" ContentType="application/octet-stream"/>${types}</Types>`,
    ),
    '_rels/.rels': relations(['officeDocument', main[0]]),
    ...Object.fromEntries(Object.entries(parts).map(([path, [, content]]) => [path, xml(content)])),
  };
}

const WORD = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main';
function word(lines: string[]): Zippable {
  const text = lines.map((line) => `<w:p><w:r><w:t xml:space="preserve">${escapeXml(line)}</w:t></w:r></w:p>`).join('');
  return {
    ...openXml(['word/document.xml', 'wordprocessingml.document.main'], {}),
    'word/document.xml': xml(`<w:document xmlns:w="${WORD}"><w:body>${text}</w:body></w:document>`),
  };
}

const SHEET = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
function sheet(lines: string[]): Zippable {
  // A semicolon separates cells, and an empty cell is still written, so "a;;c" puts "c" in the
  // third column. Cells are inline strings, which means that numbers are stored as text and no
  // separate table of strings is needed.
  const rows = lines
    .map((line) => line.split(';').map((cell) => `<c t="inlineStr"><is><t>${escapeXml(cell)}</t></is></c>`))
    .map((cells) => `<row>${cells.join('')}</row>`);
  // `r:id="r1"` in the workbook refers to the first target passed to `relations`. Such targets are
  // relative to the folder of the part that links to them, here `xl`.
  return {
    ...openXml(['xl/workbook.xml', 'spreadsheetml.sheet.main'], {
      'xl/worksheets/sheet1.xml': [
        'spreadsheetml.worksheet',
        `<worksheet xmlns="${SHEET}"><sheetData>${rows.join('')}</sheetData></worksheet>`,
      ],
    }),
    'xl/workbook.xml': xml(
      `<workbook xmlns="${SHEET}" xmlns:r="${OFFICE}"><sheets><sheet name="Sheet 1" sheetId="1" r:id="r1"/></sheets></workbook>`,
    ),
    'xl/_rels/workbook.xml.rels': relations(['worksheet', 'worksheets/sheet1.xml']),
  };
}

const DRAWING = 'http://schemas.openxmlformats.org/drawingml/2006/main';
const SLIDES = 'http://schemas.openxmlformats.org/presentationml/2006/main';
const slideSpaces = `xmlns:a="${DRAWING}" xmlns:r="${OFFICE}" xmlns:p="${SLIDES}"`;
/**
 * A shape tree has to begin with these group properties, even when it contains no shapes.
 */
const emptyGroup =
  '<p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="0" cy="0"/><a:chOff x="0" y="0"/><a:chExt cx="0" cy="0"/></a:xfrm></p:grpSpPr>';
/**
 * The theme needs all twelve names in this order. Even positions become dark and odd ones white,
 * so dk1 is dark and lt1 is white. The first four are mapped by hand in the slide master, the rest
 * by `map`.
 */
const colors = 'dk1 lt1 dk2 lt2 accent1 accent2 accent3 accent4 accent5 accent6 hlink folHlink'.split(' ');
const fill = '<a:solidFill><a:schemeClr val="phClr"/></a:solidFill>';
const font = '<a:latin typeface="Arial"/><a:ea typeface=""/><a:cs typeface=""/>';
/**
 * The fills, lines, effects and background fills are each repeated three times because the format
 * requires at least three entries in these lists.
 */
const theme = `<a:theme xmlns:a="${DRAWING}" name="Plain"><a:themeElements><a:clrScheme name="Plain">${colors
  .map((name, at) => `<a:${name}><a:srgbClr val="${at % 2 ? 'FFFFFF' : '1D2523'}"/></a:${name}>`)
  .join(
    '',
  )}</a:clrScheme><a:fontScheme name="Plain"><a:majorFont>${font}</a:majorFont><a:minorFont>${font}</a:minorFont></a:fontScheme><a:fmtScheme name="Plain"><a:fillStyleLst>${fill.repeat(3)}</a:fillStyleLst><a:lnStyleLst>${`<a:ln>${fill}</a:ln>`.repeat(3)}</a:lnStyleLst><a:effectStyleLst>${'<a:effectStyle><a:effectLst/></a:effectStyle>'.repeat(3)}</a:effectStyleLst><a:bgFillStyleLst>${fill.repeat(3)}</a:bgFillStyleLst></a:fmtScheme></a:themeElements></a:theme>`;

/** Creates one slide with the text, and the master, layout and theme that every presentation needs. */
function slides(lines: string[]): Zippable {
  const text = lines.map((line) => `<a:p><a:r><a:rPr lang="en" sz="1600"/><a:t>${escapeXml(line)}</a:t></a:r></a:p>`);
  // Id 2 is used because `emptyGroup` already has id 1. The box ends at 600000 + 8000000 = 8600000
  // horizontally and 6200000 vertically, within the slide size of 9144000 by 6858000 set below.
  const box = `<p:sp><p:nvSpPr><p:cNvPr id="2" name="Text"/><p:cNvSpPr txBox="1"/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="600000" y="600000"/><a:ext cx="8000000" cy="5600000"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr><p:txBody><a:bodyPr/><a:lstStyle/>${text.join('')}</p:txBody></p:sp>`;
  const tree = (content: string) => `<p:cSld><p:spTree>${emptyGroup}${content}</p:spTree></p:cSld>`;
  const map = colors.slice(4).map((name) => `${name}="${name}"`);
  // Master, layout and slide refer to each other through ids that `relations` assigns by position:
  // in the presentation, r1 is the master and r2 the slide. Reordering the targets requires
  // changing the `r:id` values too. The ids of master and layout must differ from each other and
  // start at 2147483648, those of slides at 256.
  return {
    ...openXml(['ppt/presentation.xml', 'presentationml.presentation.main'], {
      'ppt/slides/slide1.xml': ['presentationml.slide', `<p:sld ${slideSpaces}>${tree(box)}</p:sld>`],
      'ppt/slideLayouts/slideLayout1.xml': [
        'presentationml.slideLayout',
        `<p:sldLayout ${slideSpaces}>${tree('')}</p:sldLayout>`,
      ],
      'ppt/slideMasters/slideMaster1.xml': [
        'presentationml.slideMaster',
        `<p:sldMaster ${slideSpaces}>${tree('')}<p:clrMap bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2" ${map.join(' ')}/><p:sldLayoutIdLst><p:sldLayoutId id="2147483649" r:id="r1"/></p:sldLayoutIdLst></p:sldMaster>`,
      ],
      'ppt/theme/theme1.xml': ['theme', theme],
    }),
    'ppt/presentation.xml': xml(
      `<p:presentation ${slideSpaces}><p:sldMasterIdLst><p:sldMasterId id="2147483648" r:id="r1"/></p:sldMasterIdLst><p:sldIdLst><p:sldId id="256" r:id="r2"/></p:sldIdLst><p:sldSz cx="9144000" cy="6858000"/><p:notesSz cx="6858000" cy="9144000"/></p:presentation>`,
    ),
    'ppt/_rels/presentation.xml.rels': relations(
      ['slideMaster', 'slideMasters/slideMaster1.xml'],
      ['slide', 'slides/slide1.xml'],
    ),
    'ppt/slides/_rels/slide1.xml.rels': relations(['slideLayout', '../slideLayouts/slideLayout1.xml']),
    'ppt/slideLayouts/_rels/slideLayout1.xml.rels': relations(['slideMaster', '../slideMasters/slideMaster1.xml']),
    'ppt/slideMasters/_rels/slideMaster1.xml.rels': relations(
      ['slideLayout', '../slideLayouts/slideLayout1.xml'],
      ['theme', '../theme/theme1.xml'],
    ),
  };
}

/** An unused file inside the document. It fills the document up to the requested size. */
const FILLER = 'media/filler.bin';

const OPEN = 'urn:oasis:names:tc:opendocument:xmlns';
function openDocument(type: string, body: string): Zippable {
  // The namespace is called "drawing", but its usual prefix is `draw`. The one for `svg` is added
  // separately because its name ends differently.
  const spaces = ['office', 'text', 'table', 'drawing', 'manifest'].map(
    (name) => `xmlns:${name === 'drawing' ? 'draw' : name}="${OPEN}:${name}:1.0"`,
  );
  spaces.push(`xmlns:svg="${OPEN}:svg-compatible:1.0"`);
  const mime = `application/vnd.oasis.opendocument.${type}`;
  const entry = (path: string, kind: string) =>
    `<manifest:file-entry manifest:full-path="${path}" manifest:media-type="${kind}"/>`;
  // `mimetype` must be the first entry and uncompressed, so that programs can recognize the type
  // from the start of the file. The zip keeps the order of these keys. The manifest also lists the
  // filler, since `writeOffice` adds it to every package.
  return {
    mimetype: [strToU8(mime), { level: 0 }],
    'content.xml': xml(
      `<office:document-content ${spaces.join(' ')} office:version="1.3"><office:body>${body}</office:body></office:document-content>`,
    ),
    'META-INF/manifest.xml': xml(
      `<manifest:manifest ${spaces.join(' ')} manifest:version="1.3">${entry('/', mime)}${entry('content.xml', 'text/xml')}${entry(FILLER, '')}</manifest:manifest>`,
    ),
  };
}

const paragraphs = (lines: string[]) => lines.map((line) => `<text:p>${escapeXml(line)}</text:p>`).join('');
/**
 * The keys also determine the result of `isPacked`, so a format added here is at once treated as
 * packed when sizes and contents are generated.
 */
const writers: Record<string, (lines: string[]) => Zippable> = {
  docx: word,
  xlsx: sheet,
  pptx: slides,
  odt: (lines) => openDocument('text', `<office:text>${paragraphs(lines)}</office:text>`),
  ods: (lines) => {
    const rows = lines.map((line) => {
      const cells = line.split(';').map((cell) => `<table:table-cell>${paragraphs([cell])}</table:table-cell>`);
      return `<table:table-row>${cells.join('')}</table:table-row>`;
    });
    const table = `<table:table table:name="Sheet 1">${rows.join('')}</table:table>`;
    return openDocument('spreadsheet', `<office:spreadsheet>${table}</office:spreadsheet>`);
  },
  // The frame needs a position and size of its own, and these attributes are the reason for the
  // `svg` namespace in `openDocument`.
  odp: (lines) => {
    const place = 'svg:x="2cm" svg:y="2cm" svg:width="24cm" svg:height="14cm"';
    const box = `<draw:frame ${place}><draw:text-box>${paragraphs(lines)}</draw:text-box></draw:frame>`;
    return openDocument('presentation', `<office:presentation><draw:page>${box}</draw:page></office:presentation>`);
  },
  zip: (lines) => ({ 'Read me.txt': strToU8(lines.join('\n')), 'Notes/First.txt': strToU8(lines[0] ?? '') }),
};

export const isPacked = (ending: string): boolean => ending in writers;

/** A fixed date, so that the same document always has the same bytes. */
const options = { mtime: new Date(2026, 0, 5, 9) };

/**
 * Creates a document, spreadsheet, presentation or archive with this text. With `size`, the file has exactly that many
 * bytes.
 */
export function writeOffice(ending: string, text: string, size?: number): Buffer {
  // Blank lines inside the text remain and become empty paragraphs or rows. An empty text still
  // gives one empty line.
  const parts = writers[ending]?.(text.trim().split('\n')) ?? {};
  // The filler is stored without compression, so each of its bytes makes the file exactly one byte
  // longer. Compressed zeros would shrink to almost nothing.
  const pack = (filler: number) =>
    Buffer.from(zipSync({ ...parts, [FILLER]: [new Uint8Array(filler), { level: 0 }] }, options));
  // The filler entry exists even with no bytes, so its headers are already counted. If this
  // package has 2000 bytes and 30720 are requested, a filler of 28720 bytes gives exactly 30720.
  const plain = pack(0);
  if (size === undefined) return plain;
  if (size < plain.length) throw new Error(`${size} bytes are too few for a file of the kind ${ending}.`);
  return pack(size - plain.length);
}
