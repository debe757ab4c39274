// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { createNoteQuill } from './createNoteQuill';
import { placeBubble } from './FormattingBubble';
import { installPastedImageUpload } from './installPastedImageUpload';
import { linkAddress, normalizeLinkInput } from './normalizeLinkInput';
import { setLineStyle, toggleFormat } from './noteCommands';
import { fillNote, loadNoteHtml, readNoteHtml } from './noteHtml';
import { installTitleLine } from './titleLine';

// Nothing is laid out here.
Range.prototype.getBoundingClientRect = () => new DOMRect();

let editor: ReturnType<typeof createNoteQuill>;
beforeEach(() => {
  document.body.innerHTML = '<div id="note"></div>';
  editor = createNoteQuill(document.getElementById('note') as HTMLElement);
  editor.enable(true);
});

test.each([
  ['', ''],
  ['<p>One</p><p>Two&nbsp; spaces, and <strong>bold</strong> text</p>', undefined],
  ['<ul><li data-list="checked">Done</li><li data-list="unchecked">To do</li></ul>', undefined],
  ['<ol><li>A<ul><li>B</li></ul></li></ol>', undefined],
  ['<table><tbody><tr><td>1</td><td>2</td></tr></tbody></table>', expect.stringContaining('<td data-row')],
  ['<p>a<script>alert(1)</script><a href="javascript:alert(1)">b</a></p>', expect.not.stringMatching(/script/)],
])('keeps %s', (html, kept = html) => {
  loadNoteHtml(editor, html);
  const read = readNoteHtml(editor);
  expect(read).toEqual(kept);
  loadNoteHtml(editor, read);
  expect(readNoteHtml(editor)).toBe(read);
  expect(editor.history.stack.undo).toEqual([]);
});

const kinds = [
  '<h1>Plan</h1><p>Text, <strong>bold</strong></p><p></p>',
  '<ul><li data-list="checked">Done</li></ul><ol><li>A<ul><li>B</li></ul></li><li>C</li></ol>',
  '<pre>one\ntwo\nthree</pre><blockquote>Said</blockquote>',
  '<table><tbody><tr><td>1</td><td>2</td></tr><tr><td>3</td><td>4</td></tr></tbody></table>',
];
test.each(kinds.map((_, index) => kinds.slice(index).concat(kinds.slice(0, index)).join('')))(
  'a text put in by portions is the same: %s',
  async (html) => {
    loadNoteHtml(editor, html);
    const whole = editor.getContents();
    for (let first = 1; first < 16; first += 1) {
      const other = createNoteQuill(document.body.appendChild(document.createElement('div')));
      await new Promise<void>((resolve) => {
        fillNote(other, html, resolve, first);
      });
      expect(other.getContents().ops).toEqual(whole.ops);
      expect(readNoteHtml(other)).toBe(readNoteHtml(editor));
    }
  },
);

test('the first line is the title, whatever it is made, unless it is no plain text', () => {
  loadNoteHtml(editor, '<p>Plan</p><p>Text</p>');
  installTitleLine(editor);
  expect(readNoteHtml(editor)).toBe('<h1>Plan</h1><p>Text</p>');
  editor.setSelection(0, 0);
  setLineStyle(editor, '2');
  expect(readNoteHtml(editor)).toBe('<h1>Plan</h1><p>Text</p>');
  setLineStyle(editor, 'blockquote');
  expect(readNoteHtml(editor)).toBe('<blockquote>Plan</blockquote><p>Text</p>');
});

test('the toolbar works on what was selected before it was pressed', () => {
  loadNoteHtml(editor, '<p>One two</p>');
  editor.setSelection(0, 3);
  toggleFormat(editor, 'bold');
  toggleFormat(editor, 'list', 'check');
  expect(readNoteHtml(editor)).toBe('<ul><li data-list="unchecked"><strong>One</strong> two</li></ul>');
  toggleFormat(editor, 'list', 'check');
  expect(readNoteHtml(editor)).toBe('<p><strong>One</strong> two</p>');
});

test('pasted pictures are stored one after the other, before they stand in the text', async () => {
  const names: string[] = [];
  installPastedImageUpload(editor, async (file) => {
    names.push(file.name);
    return names.length === 1 ? undefined : `https://x.example/${names.length}.png`;
  });
  const picture = (kind: string) => `<img src="data:image/${kind};base64,AAAA">`;
  editor.setContents(
    editor.clipboard.convert({ html: `<p>a${picture('png')}${picture('JPEG')}</p>`, text: '' }),
    'user',
  );
  expect(readNoteHtml(editor)).toBe('<p>a</p>');
  await vi.waitFor(() => expect(readNoteHtml(editor)).toContain('src="https://x.example/2.png"'));
  expect(names).toEqual(['pasted-image.png', 'pasted-image.jpg']);
});

test.each([
  [' HTTPS://a.example/x ', 'HTTPS://a.example/x', 'HTTPS://a.example/x'],
  ['ann@a.example', 'mailto:ann@a.example', 'mailto:ann@a.example'],
  ['www.a.example/path', 'www.a.example/path', 'https://www.a.example/path'],
  ['two words', '', 'https://two words'],
  ['plan', '', 'https://plan'],
  ['', '', ''],
])('takes %j for the address %j', (text, suggested, address) =>
  expect([normalizeLinkInput(text), linkAddress(text)]).toEqual([suggested, address]),
);

test('the formatting bubble stays within the text', () => {
  const bubble = { width: 200, height: 30 };
  const sheet = { width: 500, height: 400 };
  const at = (left: number, top: number) => placeBubble({ left, top, bottom: top + 20, width: 40 }, bubble, sheet);
  expect([at(100, 100), at(480, 100), at(0, 10)]).toEqual([
    { left: 20, top: 62 },
    { left: 300, top: 62 },
    { left: 0, top: 38 },
  ]);
});

test.each([
  ['<p>Plan</p>', 0, false, '<p>Plan</p>'],
  ['<ul><li>A</li><li>B</li></ul>', 2, true, '<ul><li>A<ul><li>B</li></ul></li></ul>'],
  ['<ul><li>A</li><li>B</li></ul>', 3, false, '<ul><li>A</li><li>B</li></ul>'],
])('Tab in %s at %d is taken: %s', (html, place, isTaken, after) => {
  loadNoteHtml(editor, html);
  editor.setSelection(place, 0);
  const press = new KeyboardEvent('keydown', { key: 'Tab', bubbles: true, cancelable: true });
  editor.root.dispatchEvent(press);
  expect([press.defaultPrevented, readNoteHtml(editor)]).toEqual([isTaken, after]);
});
