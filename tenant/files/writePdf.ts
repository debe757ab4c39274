/**
 * Builds a PDF as a string: the numbered objects first, then a table of their positions. String
 * positions serve as byte offsets because Latin-1 writes one byte per character; another encoding
 * would break the table.
 */
const LINE = 64;

/** Breaks a text into lines of about `LINE` characters. Long words are not split. */
function wrap(text: string): string[] {
  return text.split('\n').flatMap((paragraph) => {
    const lines = [''];
    for (const word of paragraph.split(' ')) {
      const last = lines.at(-1) ?? '';
      // The joining space isn't counted: 60 characters plus a word of 4 stay together, as a line
      // of 65.
      if (last.length + word.length > LINE) lines.push(word);
      else lines[lines.length - 1] = last ? `${last} ${word}` : word;
    }
    return lines;
  });
}

function drawText(text: string): string {
  const escaped = wrap(text).map((line) => line.replace(/[()\\]/g, '\\$&'));
  return `BT /F1 12 Tf 72 770 Td 18 TL ${escaped.map((line) => `(${line}) Tj T*`).join(' ')} ET`;
}

/** Creates a PDF with one page for each text. Only Latin-1 characters are supported. */
export function writePdf(pages: string[]): Buffer {
  // Objects 1 to 3 are the catalog, page list and font, then each text adds a page and its
  // content. Two texts give pages 4 and 6 with contents 5 and 7.
  const pageNumbers = pages.map((_, index) => 4 + index * 2);
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pageNumbers.map((number) => `${number} 0 R`).join(' ')}] >>`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
    ...pages.flatMap((text, index) => {
      const content = drawText(text);
      const page = `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Resources << /Font << /F1 3 0 R >> >> /Contents ${5 + index * 2} 0 R >>`;
      return [page, `<< /Length ${Buffer.byteLength(content, 'latin1')} >>\nstream\n${content}\nendstream`];
    }),
  ];
  let file = '%PDF-1.4\n';
  const places = objects.map((object, index) => {
    const place = file.length;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return place;
  });
  // Entries must be exactly 20 bytes long, so the padding and the space before the line break have
  // to stay.
  const table = places.map((place) => `${String(place).padStart(10, '0')} 00000 n \n`).join('');
  const size = objects.length + 1;
  const end = `xref\n0 ${size}\n0000000000 65535 f \n${table}trailer\n<< /Size ${size} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF\n`;
  return Buffer.from(file + end, 'latin1');
}
