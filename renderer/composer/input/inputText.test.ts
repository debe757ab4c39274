// @vitest-environment jsdom
import { expect, it, test, vi } from 'vitest';
import { mentionPillHtml } from '../../foundation/messageText/editorHtml';
import { processorTime } from '../../foundation/testing/processorTime';
import { getWordAt } from '../mentions/mentionTrigger';
import { getCurrentElement, insertLineBreak, placeCaretAtEnd } from './caret';
import { EditableField } from './EditableField';
import { extractMentionsAndText } from './extractMentionsAndText';
import { groupLines } from './groupLines';
import { markdownFormatOf } from './markdownShortcuts';
import { pastedHtmlToMarkdown } from './pastedHtmlToMarkdown';
import { handleCurrentNodeWhenMention } from './repairMentionPill';

/**
 * These two pills are shared by the tests below. The key decides the markup: the numeric key 9
 * becomes `mention:9`, while the string key `group:4` is written as it is.
 */
const ana = mentionPillHtml({ key: 9, id: 9, name: 'Ana' });
const ops = mentionPillHtml({ key: 'group:4', id: 4, name: 'Ops', kind: 'group' });

// Each row holds a label, the HTML of the input and the expected markup. A non-breaking space
// comes out as a normal space, and a mention is followed by a space even if none was typed, so
// "see" + pill + ", now" gives a space before the comma. `<div><br></div>` counts as one empty
// line, not two. Square brackets can't stay in a name because the markup encloses it in them:
// `[x]` leaves a space and "x".
test.each([
  ['a mention at the start', `${ana}&nbsp;hi`, '@[Ana](mention:9) hi'],
  ['two mentions in a row', `${ana}&nbsp;${ops}`, '@[Ana](mention:9) @[Ops](group:4)'],
  ['a mention without spaces around it', `see${ana}, now`, 'see @[Ana](mention:9) , now'],
  ['a mention before a line break', `${ana}<br>hi`, '@[Ana](mention:9) \nhi'],
  ['lines in block elements, as Chromium creates them', 'a<div>b</div><div><br></div><div>c</div>', 'a\nb\n\nc'],
  [
    'a name with characters that the markup uses',
    mentionPillHtml({ key: 7, id: 7, name: `A <b> & "c" 'd' [x]` }),
    `@[A <b> & "c" 'd'  x](mention:7)`,
  ],
])('converts the text of an input to markup: %s', (_case, html, text) => {
  expect(extractMentionsAndText(html)).toBe(text);
});

test.each([
  ['hi @', '@'],
  ['hi @an', '@an'],
  ['@an lee', '@an lee'],
  ['mail ann@lee', ''],
  ['hi @abcdefgh', ''],
  ['see #dev', '#dev'],
  ['a#dev', ''],
  ['#dev @a', '@a'],
  [`#${'x'.repeat(41)}`, ''],
  ['plain', ''],
])('in the text %j, finds the unfinished mention %j', (text, word) => {
  expect(getWordAt(text)).toBe(word);
});

/**
 * A plain object is enough here because `markdownFormatOf` reads properties and calls no event
 * methods. Modifiers that a row leaves out are undefined and count as not pressed.
 */
const key = (fields: Partial<KeyboardEvent>) => ({ key: 'b', code: 'KeyB', ...fields }) as KeyboardEvent;

// The command key is Ctrl, or Cmd on a Mac, and holding the other one as well as Alt cancels the
// shortcut. The Cyrillic row falls back to the physical key `KeyB`. The rows with "u" and "X" keep
// `KeyB` as their code, so they show that a Latin letter in `key` takes precedence over the code.
// With Shift, X gives a format but B doesn't.
test.each([
  [key({ ctrlKey: true }), false, 'bold'],
  [key({ metaKey: true }), false, null],
  [key({ metaKey: true }), true, 'bold'],
  [key({ ctrlKey: true }), true, null],
  [key({ ctrlKey: true, altKey: true }), false, null],
  [key({ ctrlKey: true, key: 'и', code: 'KeyB' }), false, 'bold'],
  [key({ ctrlKey: true, key: 'u' }), false, 'underline'],
  [key({ ctrlKey: true, shiftKey: true, key: 'X' }), false, 'strike'],
  [key({ ctrlKey: true, shiftKey: true }), false, null],
])('recognizes formatting shortcuts such as Ctrl+B, or Cmd+B on a Mac', (event, isMac, format) => {
  // The platform is passed explicitly, so the result doesn't depend on the computer that runs the
  // test.
  expect(markdownFormatOf(event, isMac)).toBe(format);
});

/**
 * Word writes list items as paragraphs, not as `<li>`. The level is in the `mso-list` style and
 * the visible marker is in a span of its own, which must not end up in the item's text.
 */
const wordItem = (marker: string, text: string, level = 1) =>
  `<p style="mso-list:l0 level${level} lfo1"><span style="mso-list:Ignore">${marker}</span>${text}</p>`;

// The columns are a label, the clipboard's plain text, its HTML and the expected result. Sub-items
// are indented by the width of the parent's mark: two spaces below "- ", three below "1. ". Items
// without a parent move up a level. Marks that the plain text already has are kept, not doubled.
// Bold is marked when it sets a part of the text apart, so completely bold text stays plain.
// Tables and extremely long HTML return the plain text unchanged.
test.each([
  [
    'a copied message',
    'Two things\n- one\n- two',
    '<p>Two things</p><ul><li>one</li><li>two</li></ul>',
    'Two things\n- one\n- two',
  ],
  [
    'a list with two levels, after a paragraph',
    'Intro\none\ntwo\nthree',
    '<p>Intro</p><ul><li>one<ul><li>two</li></ul></li><li>three</li></ul>',
    'Intro\n\n- one\n  - two\n- three',
  ],
  [
    'items that are copied without their parent item',
    '   - a\n   - b\n- c\n   - d',
    '<ul><li><ul><li>a</li><li>b</li></ul></li><li>c<ul><li>d</li></ul></li></ul>',
    '- a\n- b\n- c\n  - d',
  ],
  ['a list that starts at 5', '5. a\n6. b', '<ol start="5"><li>a</li><li>b</li></ol>', '5. a\n6. b'],
  [
    'a list from Word on the web',
    'a\nb',
    '<ol><li data-aria-level="1">a</li></ol><ul><li data-aria-level="2">b</li></ul>',
    '1. a\n   - b',
  ],
  ['a list whose first item has its own number', 'a\nb', '<ol><li value="3">a</li><li>b</li></ol>', '3. a\n2. b'],
  [
    'numbered steps with code',
    'Run npm start now\nOpen app.env\nDone',
    '<ol><li>Run <code>npm start</code> now</li><li><p>Open <span style="font-family: Menlo">app.env</span></p></li><li>Done</li></ol>',
    '1. Run npm start now\n2. Open app.env\n3. Done',
  ],
  ['a list from Word', 'a) x\nb) y', wordItem('a)', 'x') + wordItem('b)', 'y'), '1. x\n2. y'],
  [
    'two lists with headings from Word',
    '· x\nFor Ben:\n· y',
    `${wordItem('·', 'x')}<p>For Ben:</p>${wordItem('·', 'y')}`,
    '- x\n\nFor Ben:\n\n- y',
  ],
  [
    'a list with links, from an answer of Ask AI',
    '• Prices (https://a.example/p): all\n• b',
    '<ul><li><a href="https://a.example/p">Prices</a>: all</li><li>b</li></ul>',
    '- Prices (https://a.example/p): all\n- b',
  ],
  [
    'a copied message with formatted list items',
    '1. **Ana**: _all_\n   - a\n2. [b](https://b.example)\n   - `c`\n3. d',
    '<ol><li><strong>Ana</strong>: <em>all</em><ul><li>a</li></ul></li><li><a href="https://b.example">b</a><ul><li><code>c</code></li></ul></li><li>d</li></ol>',
    '1. **Ana**: _all_\n   - a\n2. [b](https://b.example)\n   - `c`\n3. d',
  ],
  [
    'a copied checklist with sub-items',
    '- [ ] Buy\n  - milk\n- [x] Pay',
    '<ul><li><input type="checkbox"> Buy<ul><li>milk</li></ul></li><li><input type="checkbox" checked> Pay</li></ul>',
    '- [ ] Buy\n  - milk\n- [x] Pay',
  ],
  ['text after a list', 'a\n\nend', '<ul><li>a</li></ul><p>end</p>', '- a\n\nend'],
  [
    'a list item whose first line is followed by a paragraph',
    'a\nmore\nb',
    '<ul><li>a<p>more</p></li><li>b</li></ul>',
    '- a\n  more\n- b',
  ],
  [
    'two lists with headings',
    'Pro:\n- a\nContra:\n- b',
    '<p>Pro:</p><ul><li>a</li></ul><p>Contra:</p><ul><li>b</li></ul>',
    'Pro:\n- a\n\nContra:\n- b',
  ],
  [
    'minutes with numbered topics that are text',
    'Stock\norder\n2. Photos\nsend',
    '<ol><li>Stock</li></ol><ul><li>order</li></ul><p>2. Photos</p><ul><li>send</li></ul>',
    '1. Stock\n- order\n\n2. Photos\n\n- send',
  ],
  ['one bold word', 'this is the one word', '<p>this is the <b>one</b> word</p>', 'this is the **one** word'],
  [
    'a name that is bold only the second time',
    'Ana and Ben wrote.\n- Ben: Ben is here\n- Ana: no',
    '<p>Ana and Ben wrote.</p><ul><li><b>Ben</b>: Ben is here</li><li><b>Ana</b>: no</li></ul>',
    'Ana and Ben wrote.\n- **Ben**: Ben is here\n- **Ana**: no',
  ],
  [
    'a bold word that is also in the address of a link',
    'See plan (https://a.example/plan). The plan is new',
    '<p>See <a href="https://a.example/plan">plan</a>. The <b>plan</b> is new</p>',
    'See plan (https://a.example/plan). The **plan** is new',
  ],
  ['text that is completely bold, without marks', 'all of it', '<p><b>all of it</b></p>', 'all of it'],
  [
    'text in a <b> element with normal weight, without marks',
    'all of it now',
    '<b style="font-weight:normal">all</b> of it now',
    'all of it now',
  ],
  [
    'bold punctuation inside a word, without marks',
    'ab(c)de and more text',
    'ab<b>(c)</b>de and more text',
    'ab(c)de and more text',
  ],
  ['a table as plain text', 'a b', '<table><tr><td><ul><li>a b</li></ul></td></tr></table>', 'a b'],
  ['very long HTML as plain text', 'a', `<ul><li>a</li></ul>${' '.repeat(500_000)}`, 'a'],
])('pastes HTML as Markdown: %s', (_case, text, html, pasted) => {
  // Both arguments are strings, so the compiler wouldn't notice if they were swapped: the plain
  // text comes first, then the HTML.
  expect(pastedHtmlToMarkdown(text, html)).toBe(pasted);
});

it('pastes 4,000 list items in less than three seconds', () => {
  const lines = Array.from({ length: 4000 }, (_, index) => `item ${index}`);
  // Declared outside the callback because `processorTime` returns the time, not the converted
  // text.
  let pasted = '';
  const time = processorTime(() => {
    pasted = pastedHtmlToMarkdown(lines.join('\n'), `<ul><li>${lines.join('</li><li>')}</li></ul>`);
  });
  // One line per item shows that none was lost, merged or split by an empty line.
  expect(pasted.split('\n')).toHaveLength(4000);
  expect(time).toBeLessThan(3000);
});

it('groups the lines of a long text without changing its content', () => {
  // Each line adds a text, a mention and a line break, so the ungrouped input would have about
  // 6,000 direct children.
  const html = Array.from({ length: 2000 }, (_, line) => `${line} ${ana}`).join('<br>');
  const input = document.createElement('div');
  input.innerHTML = groupLines(html);
  // Counts the children of the input and of each span inside it, because grouping must not merely
  // move the long list of siblings one level down.
  const longest = Math.max(...[input, ...input.querySelectorAll('span')].map(({ childNodes }) => childNodes.length));
  expect(longest).toBeLessThan(200);
  expect(extractMentionsAndText(input.innerHTML)).toBe(extractMentionsAndText(html));
  // Grouping again must change nothing. Otherwise, repeated calls would nest the spans deeper and
  // deeper.
  expect(groupLines(input.innerHTML)).toBe(input.innerHTML);
});

it('turns a mention into plain text when the user changes its name, and keeps the caret in its line', () => {
  // The line break before the mention matters: a caret at the start of the name could otherwise
  // slip to the end of the previous line unnoticed.
  document.body.innerHTML = `<div contenteditable="true">so<br>${ana}</div>`;
  const input = document.body.firstElementChild as HTMLElement;
  const name = input.querySelector('kv-mention')?.firstChild as Text;
  // Changes "Ana" to "na", as if the user had deleted the first letter. The text then no longer
  // matches the mentioned name.
  name.deleteData(0, 1);
  getSelection()?.collapse(name, 0);
  handleCurrentNodeWhenMention(input, name.parentElement);
  expect(extractMentionsAndText(input.innerHTML)).toBe('so\nna');
  // The mention's element is gone by now, so the caret has to be in the text "na" at offset 0, not
  // behind "so".
  expect(getSelection()).toMatchObject({ focusNode: { nodeValue: 'na' }, focusOffset: 0 });
});

it('turns a mention into plain text when the user begins a new line inside its name', () => {
  document.body.innerHTML = `<div contenteditable="true">${ana} and ${ops}</div>`;
  const input = document.body.firstElementChild as HTMLElement;
  const [first, last] = [...input.querySelectorAll('kv-mention')].map(({ firstChild }) => firstChild as Text);
  // The caret is between "A" and "na", so the break splits the name into two lines.
  getSelection()?.collapse(first as Text, 1);
  expect(getCurrentElement(input)).toBe(first?.parentNode);
  insertLineBreak(input);
  expect(extractMentionsAndText(input.innerHTML)).toBe('A\nna and @[Ops](group:4)');
  // Selects "ps" in "Ops". This text node must have survived the first line break, which concerns
  // the other mention. The selected letters are replaced, so just "O" remains, as plain text.
  getSelection()?.setBaseAndExtent(last as Text, 1, last as Text, 3);
  insertLineBreak(input);
  expect(extractMentionsAndText(input.innerHTML)).toBe('A\nna and O');
});

// Chromium doesn't display a single `<br>` at the end of a block as a new line, so two are
// inserted there. In Firefox one is inserted, but the input must already end with another `<br>`.
// The second row gets it added, the third already has it.
it.each([
  ['Chrome/130.0', 'one', '<br><br>', 'one'],
  ['Firefox/140.0', 'one', '<br>', 'one<br>'],
  ['Firefox/140.0', 'one<br><br>', '<br>', 'one<br><br>'],
])('in %s, a new line after "%s" is inserted as "%s"', (browser, html, inserted, text) => {
  // The modules are already loaded at this point, so the browser has to be detected during the
  // call.
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(browser);
  document.body.innerHTML = `<div contenteditable="true">${html}</div>`;
  const input = document.body.firstElementChild as HTMLElement;
  // For "one" this is offset 1, behind the text. "one<br><br>" has three child nodes, so the caret
  // is at offset 2, between the two breaks.
  getSelection()?.collapse(input, Math.max(1, input.childNodes.length - 1));
  // jsdom has no `execCommand`. This substitute reports success but inserts nothing, so the final
  // HTML shows just what `insertLineBreak` changes by itself.
  const execCommand = vi.fn(() => true);
  Object.assign(document, { execCommand });
  insertLineBreak(input);
  Object.assign(document, { execCommand: undefined });
  expect(execCommand).toHaveBeenCalledWith('insertHTML', false, inserted);
  expect(input.innerHTML).toBe(text);
});

it('does not move the caret to an input that cannot take keyboard focus', () => {
  document.body.innerHTML = '<p tabindex="0">Reply</p><p>Message</p>';
  const [reply, covered] = document.querySelectorAll('p');
  // The order matters. If the box without `tabindex` came first, the second call would move the
  // caret to "Reply" anyway and hide a mistake.
  for (const box of [reply, covered]) placeCaretAtEnd(box as HTMLElement);
  expect([document.activeElement, getSelection()?.focusNode]).toEqual([reply, reply]);
});

it('after a message was sent, the caret is in the input again, although Firefox removes it', () => {
  const input = document.createElement('div');
  input.tabIndex = 0;
  // This `moveBefore` moves nothing and just drops the selection, which is the effect that `clear`
  // has to make up for. The caret must therefore be placed after the move.
  const parent = Object.assign(document.createElement('div'), { moveBefore: () => getSelection()?.removeAllRanges() });
  parent.append(input);
  document.body.append(parent);
  new EditableField(input, () => ({})).clear();
  expect(getSelection()?.focusNode).toBe(input);
  parent.remove();
});
