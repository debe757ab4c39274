/*
 * Checks the text helpers for notes by comparing fixed inputs with exact outputs: first-line
 * titles, previews, title comparison, conversion between plain text and note HTML, appended bullet
 * points and elapsed time. The cases share no state and need no page or store. Several inputs
 * differ only in spacing, entities or list markup, because those decide which branch a helper
 * takes.
 */
import { expect, test } from 'vitest';
import { formatElapsed } from '../../../common/formatElapsed';
import { appendBulletToNoteHtml, noteHtmlFromText, noteHtmlToPlainText } from './convertNoteText';
import {
  hasWordCharacter,
  noteExcerptFromHtml,
  noteTitleFromHtml,
  sameNotebookTitle,
  textMatchesTitle,
} from './noteTitles';

// The nested list gives "Milk" because the first block ends where a sub-list starts. A run of 130
// characters is cut to 120 and gets an ellipsis.
test.each([
  ['', ''],
  ['<p><br></p>', ''],
  ['<h1>Fish &amp; chips</h1><p>More</p>', 'Fish & chips'],
  ['<p>one<br>two</p>', 'one two'],
  ['<h1></h1><p><br></p><p>After empty lines</p><p>More</p>', 'After empty lines'],
  ['<ol><li data-list="bullet">Milk<ul><li>Oat</li></ul></li><li>Eggs</li></ol>', 'Milk'],
  [`<p>${'x'.repeat(130)}</p>`, `${'x'.repeat(120)}…`],
])('uses the first line of the note %j as its title', (html, title) => {
  expect(noteTitleFromHtml(html)).toBe(title);
});

test('the preview of a note is the text after its title, cut at a word', () => {
  expect(noteExcerptFromHtml('<h1> Weekly  PLAN</h1><p>Call Ann</p>', 'weekly plan')).toBe('Call Ann');
  // The title ends in an ellipsis, so it counts as shortened and the first line only has to start
  // with "weekly plan".
  expect(noteExcerptFromHtml('<p>Weekly plan of the team</p><p>Call Ann</p>', 'Weekly plan…')).toBe('Call Ann');
  // The title doesn't match the first line, so that line stays in the preview.
  expect(noteExcerptFromHtml('<p>Plan</p><p>Call Ann</p>', 'Other')).toBe('Plan Call Ann');
  expect(noteExcerptFromHtml('<ul><li>Milk</li><li>Eggs</li></ul>', 'Milk')).toBe('Eggs');
  expect(noteExcerptFromHtml(`<p>${'x'.repeat(200)}</p>`, '')).toBe(`${'x'.repeat(90)}…`);
  // Twelve characters would end inside the third word, so the cut goes back to the end of the
  // second. The unbroken run above has no space to go back to and is cut at exactly 90.
  expect(noteExcerptFromHtml(`<p>${'word '.repeat(40)}</p>`, '', 12)).toBe('word word…');
  // Without its ellipsis this title is empty, and every text starts with an empty string, so it
  // must not match.
  expect(textMatchesTitle('Anything', '…')).toBe(false);
});

test('compares notebook titles regardless of case and spaces, and requires a letter or a digit', () => {
  expect(sameNotebookTitle(' Big  Plans ', 'big plans')).toBe(true);
  expect([hasWordCharacter('!?…'), hasWordCharacter('会議')]).toEqual([false, true]);
});

test('converts plain text to a note, and a note to plain text', () => {
  expect(noteHtmlFromText('a < "b"\r\n\r\nc')).toBe('<p>a &lt; &quot;b&quot;</p><p><br></p><p>c</p>');
  expect(noteHtmlFromText('  \n ')).toBe('');
  const html =
    '<h2>Plan</h2><ol><li data-list="ordered">a</li><li data-list="ordered">b</li></ol><p>and</p>' +
    '<ol><li data-list="ordered">c</li><li data-list="checked">d</li><li data-list="unchecked">e &amp; f</li><li>g</li></ol>';
  // The paragraph between the lists restarts the numbering at 1.
  expect(noteHtmlToPlainText(html)).toBe('## Plan\n1. a\n2. b\nand\n1. c\n[x] d\n[ ] e & f\n- g');
  const nested = '<ol><li>a<ul><li data-list="checked">b</li><li data-list="unchecked">c</li></ul></li><li>d</li></ol>';
  expect(noteHtmlToPlainText(nested)).toBe('1. a\n  [x] b\n  [ ] c\n2. d');
  expect(noteHtmlToPlainText('<div>only<b>this</b></div>')).toBe('only this');
  // Text that looks like an entity has to survive the round trip, so it may be decoded only once.
  expect(noteHtmlToPlainText(noteHtmlFromText('&lt;br&gt;'))).toBe('&lt;br&gt;');
  const row = (...cells: string[]) => `<tr>${cells.map((cell) => `<td data-row="1">${cell}</td>`).join('')}</tr>`;
  const table = `<table><tbody>${row('Who', '')}${row('', '')}${row('Ann &amp; Bo', '<b>20</b>%')}</tbody></table>`;
  // The row with two empty cells disappears, while a single empty cell keeps its separator.
  expect(noteHtmlToPlainText(`<p>Shares</p>${table}`)).toBe('Shares\nWho |\nAnn & Bo | 20%');
});

test.each([
  ['', '<ol><li data-list="bullet">x &lt;</li></ol>'],
  [
    '<ol><li data-list="bullet">a</li></ol><p><br></p><p></p>',
    '<ol><li data-list="bullet">a</li><li data-list="bullet">x &lt;</li></ol>',
  ],
  ['<ul><li>a</li></ul>', '<ul><li>a</li><li>x &lt;</li></ul>'],
  [
    '<ol><li data-list="ordered">a</li></ol>',
    '<ol><li data-list="ordered">a</li></ol><ol><li data-list="bullet">x &lt;</li></ol>',
  ],
])('appends a bullet point to the note %j', (html, longer) => {
  // The line break becomes a space and the sign is escaped. Empty paragraphs at the end are
  // dropped so that the item joins the list before them, but a numbered list is left alone and a
  // new list follows it.
  expect(appendBulletToNoteHtml(html, ' x\n< ')).toBe(longer);
  expect(appendBulletToNoteHtml(html, ' \n ')).toBe(html);
});

// Negative times count as zero and part seconds are dropped. 3,909,000 ms is 3,909 s, which is 1
// h, 5 min and 9 s.
test.each([
  [-5, '0:00'],
  [59_999, '0:59'],
  [3_600_000, '1:00:00'],
  [3_909_000, '1:05:09'],
])('formats %i milliseconds as %s', (ms, clock) => {
  expect(formatElapsed(ms)).toBe(clock);
});
