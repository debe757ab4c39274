// @vitest-environment jsdom
import { expect, it, test } from 'vitest';
import { withoutAddedLines } from '../../foundation/messageText/withoutAddedLines';
import { copyShownText, shownHtml } from './copyShownText';
import { joinCells } from './joinCells';
import { pastedHtmlText } from './pastedHtmlText';
import { writtenTextToHtml } from './writtenTextToHtml';

// The expected strings are exact, so every tag and entity counts. In the dates row, `3.` after
// `24.` breaks the sequence and needs its own `value`, but `4.` simply follows `3.` and needs
// none. `>9` is no quote, unlike `> q`, and underscores within `a_b_c` or a URL stay text.
test.each([
  ['bold, italic and struck text', '**Bold _both_** ~~no~~ a_b_c 🚀', '<b>Bold <i>both</i></b> <s>no</s> a_b_c 🚀'],
  ['code, without changes to its content', '`a**b**c` **`<x>`**', '<code>a**b**c</code> <b><code>&lt;x&gt;</code></b>'],
  [
    'links and URLs',
    '**[site](https://a.example/?b=1&c=2)** https://a.example/_x_/',
    '<b><a href="https://a.example/?b=1&amp;c=2">site</a></b> https://a.example/_x_/',
  ],
  [
    'nested lists',
    'Intro\n- one\n  - deep\n- two\n\n3. three\n4. four\nend',
    'Intro<ul><li>one<ul><li>deep</li></ul></li><li>two</li></ul><ol start="3"><li>three</li><li>four</li></ol>end',
  ],
  ['dates', '24. May\n3. June\n4. June', '<ol start="24"><li>May</li><li value="3">June</li><li>June</li></ol>'],
  [
    'line breaks, quotes and code blocks',
    'a\n\n>9\n> q\n```\n- **x**\n```',
    'a<br><br>&gt;9<blockquote>q</blockquote><pre><code>- **x**</code></pre>',
  ],
  ['a code block without an end, as plain text', '```\nx', '```<br>x'],
])('converts copied text to HTML: %s', (_case, text, html) => {
  expect(writtenTextToHtml(text)).toBe(html);
});

// `pasteText` falls back to this conversion when the plain text gives an empty result. A line
// break in the HTML source counts as a space within a paragraph and adds no blank line between two
// paragraphs.
test.each([
  ['paragraphs', '<style>p{}</style><p>Only <b>this</b>\n one</p>\n<p>two<br>three</p>', 'Only this one\ntwo\nthree'],
  ['a table', '<table><tr><td>a</td><td>b</td></tr><tr><td>c</td><td>d</td></tr></table>', 'a\tb\nc\td'],
  ['nothing for an image', '<img src="https://a.example/x.png">', ''],
])('when the clipboard contains only HTML, pastes %s', (_case, html, text) => {
  expect(pastedHtmlText(html)).toBe(text);
});

// A blank line is dropped only if the paragraphs have no space below them and all of them are
// separated by one. So a bottom margin or padding keeps the text as it is, and so does the last
// row, where only the first gap is a blank line. A paragraph with just a space remains as a line.
it.each([
  ['margin: 0cm; font-size: 11pt', 'Hi,\r\n\r\n \r\n\r\nAnn\r\n\r\nSales', 'Hi,\n \nAnn\nSales'],
  ['margin: 0in;', 'Hi,\n\nthanks!\n\nAnn\n\nSales', 'Hi,\nthanks!\nAnn\nSales'],
  ['margin: 0px;', 'Hi,\n\n \n\nAnn\n\nSales', 'Hi,\n \nAnn\nSales'],
  ['margin: 0px; padding-bottom: 10px;', 'Hi,\n\nthanks!\n\nAnn\n\nSales', 'Hi,\n\nthanks!\n\nAnn\n\nSales'],
  ['margin: 0.5em 0px;', 'Hi,\n\n \n\nAnn\n\nSales', 'Hi,\n\n \n\nAnn\n\nSales'],
  ['margin: 0px 0px 10px;', 'Hi,\n\nthanks!\n\nAnn\n\nSales', 'Hi,\n\nthanks!\n\nAnn\n\nSales'],
  ['margin: 0;', 'Hi,\n\nthanks!\nAnn\nSales', 'Hi,\n\nthanks!\nAnn\nSales'],
])('pastes paragraphs with the style %j as far apart as they were shown', (style, copied, text) => {
  // Four paragraphs match the four in each copied text, counting the one that holds only a space.
  const html = `<p class="x" style="${style}">x</p>`.repeat(4);
  expect(withoutAddedLines(copied, html)).toBe(text);
});

it('pastes the cells of a table in an email on one line for each row', () => {
  // The text before the table also has a `Desk` line followed by a price, which must not be
  // joined. The brackets and `$` would have a special meaning in a regular expression.
  const html = '<table><tr><td><p>Chair (red)</p></td><td><p>$5</p></td></tr><tr><td>Desk</td><td>$9</td></tr></table>';
  expect(joinCells('An old Desk\n$90\n\nChair (red)\n\n$5\n\nDesk\n$9\n\nBye', html)).toBe(
    'An old Desk\n$90\n\nChair (red)\t$5\n\nDesk\t$9\n\nBye',
  );
});

it('copies displayed text without styles, images, buttons and internal links', () => {
  // The `pre-wrap` style makes the line break in the text a `<br>`, and `list-style-type:none`
  // turns the second list into plain `<div>` elements. The relative link keeps only its text.
  document.body.innerHTML =
    '<article id="m1" class="row"><button style="user-select:none">Tools</button>' +
    '<div class="text" style="white-space:pre-wrap">Hi <span class="mention" title="Ana Lee">@Ana</span>\n' +
    '<a href="https://a.example/" target="_blank" style="color:red">site</a> <a href="/apps/chat/rooms/4">room</a>' +
    '<img src="https://files.example/x?token=1"></div><ol class="l" start="24"><li>May</li><li value="3">June</li></ol>' +
    '<ul style="list-style-type:none"><li>row</li></ul></article>';
  const range = document.createRange();
  range.selectNodeContents(document.body);
  expect(shownHtml(range)).toBe(
    '<div><div>Hi @Ana<br><a href="https://a.example/">site</a> room</div>' +
      '<ol start="24"><li>May</li><li value="3">June</li></ol><div><div>row</div></div></div>',
  );
  // Part of a single line is copied without a paragraph around it.
  const link = document.querySelector('a')?.firstChild as Text;
  // Offsets 1 to 3 of `site` select `it`. `shownHtml` climbs from the text past the `<a>` to the
  // `<div>`, so the link is kept but the `<div>` isn't written.
  range.setStart(link, 1);
  range.setEnd(link, 3);
  expect(shownHtml(range)).toBe('<a href="https://a.example/">it</a>');
});

it('copies several lines of displayed code as a code block, and a part of one line as text', () => {
  document.body.innerHTML = '<pre><code>if a:\n  b\nc</code></pre>';
  const code = document.querySelector('code')?.firstChild as Text;
  const range = document.createRange();
  // Offsets 3 to 9 run from `a` up to the line break before `c`. They include one line break,
  // which is what makes `shownHtml` keep the `<pre>`.
  range.setStart(code, 3);
  range.setEnd(code, 9);
  expect(shownHtml(range)).toBe('<pre><code>a:\n  b</code></pre>');
  range.setEnd(code, 4);
  expect(shownHtml(range)).toBe('<code>a</code>');

  // The preview of a text file isn't code.
  document.body.innerHTML = '<pre style="white-space:pre-wrap">one\ntwo</pre>';
  // There is no `<code>` in this `<pre>`, so its line break becomes a `<br>` and the `<pre>`
  // itself is left out.
  range.selectNodeContents(document.querySelector('pre')?.firstChild as Text);
  expect(shownHtml(range)).toBe('one<br>two');
});

it('copies a part of a displayed list with its numbers, also as plain text', () => {
  document.body.innerHTML = '<ol>\n<li>a</li>\n<li><b>b</b></li>\n<li>c&nbsp;d</li>\n</ol>';
  const items = document.querySelectorAll('li');
  const copy = (first: number, last: number) => {
    // Each item has one child node, so offset 1 is the end of the last item.
    getSelection()?.setBaseAndExtent(items[first] as Element, 0, items[last] as Element, 1);
    const copied: Record<string, string> = {};
    // Trimming keeps blanks at either end of the copied text out of the comparison.
    const clipboardData = { setData: (type: string, text: string) => Object.assign(copied, { [type]: text.trim() }) };
    copyShownText({ clipboardData, preventDefault() {} } as unknown as ClipboardEvent);
    return copied;
  };
  // One item lies above the selection, so the list starts at 1 + 1 = 2. The bold tags are removed
  // before the plain text is made, which is why `b` has no asterisks there.
  expect(copy(1, 2)).toEqual({
    'text/plain': '2. b\n3. c d',
    'text/html': '<ol start="2"><li><b>b</b></li>\n<li>c\u00a0d</li></ol>',
  });
  // With both ends in the same `<li>`, only its content is written. The HTML then has no `<li`,
  // and the plain text gets no number.
  expect(copy(1, 1)['text/plain']).toBe('b');
});
