// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { mentionPillHtml } from '../../foundation/messageText/editorHtml';
import { extractMentionsAndText } from './extractMentionsAndText';
import { toggleMarkdownWrap } from './markdownShortcuts';

const ana = mentionPillHtml({ key: 9, id: 9, name: 'Ana' });

/** In `html`, brackets enclose the selection. Returns the new text and the text that is selected afterwards. */
function toggle(html: string, marker = '**'): string {
  // The brackets become `<hr>` elements because an element can mark a place between any two nodes,
  // also directly beside a mention. A bracket can't be used as normal text in these cases.
  document.body.innerHTML = `<div contenteditable="true" tabindex="0">${html.replace(/[[\]]/g, '<hr>')}</div>`;
  const input = document.body.firstElementChild as HTMLElement;
  const range = document.createRange();
  const [start, end] = input.querySelectorAll('hr');
  range.setStartAfter(start as Element);
  range.setEndBefore(end as Element);
  getSelection()?.removeAllRanges();
  getSelection()?.addRange(range);
  // Removed after the selection is set, since the DOM keeps a live range in place when nodes
  // disappear. The text stays split into several nodes. In "one **[two]** three" the marks and the
  // word are therefore in different nodes, which takes the HTML branch of `toggleMarkdownWrap`.
  for (const edge of [start, end]) edge?.remove();
  toggleMarkdownWrap(document, input, marker);
  // In jsdom, a `<br>` adds nothing to this string, so two marked lines read "two****three".
  const chosen = getSelection()?.toString();
  return `${extractMentionsAndText(input.innerHTML)} | ${chosen}`;
}

// The selection afterwards excludes the outer marks. In the last row, the first "- " is skipped,
// and the marks go around the break and the next list mark.
test.each([
  ['one [two] three', 'one **two** three | two'],
  ['one **[two]** three', 'one two three | two'],
  ['one [**two**] three', 'one two three | two'],
  ['one [two ]three', 'one **two** three | two'],
  [`hi [${ana}]`, 'hi **@[Ana](mention:9)** | Ana'],
  [`[${ana}&nbsp;and more] here`, '**@[Ana](mention:9) and more** here | Ana\u00a0and more'],
  [`one<br>[two<br>three]`, 'one\n**two**\n**three** | two****three'],
  ['[- one <br>- two<br><br>three]', '- **one** \n- **two**\n\n**three** | one** - **two****three'],
])('when the user toggles bold, adds or removes ** around the selection in %j', (html, marked) => {
  expect(toggle(html)).toBe(marked);
});

/** "|" is the position of the caret. */
test.each([
  ['**', 'so |', 'so **|**'],
  ['**', 'so **good|**', 'so **good**|'],
  ['**', 'so **good |**', 'so **good** |'],
  ['**', 'so **|**', 'so |'],
  ['**', 'so** good |**', 'so **good** |'],
  ['**', '**so** good|**bad**', '**so** good**|****bad**'],
  ['**', '**so<br>good|<br>**bad**', '**so\ngood**|**\n**bad**'],
  ['_', 'so _good|_', 'so _good_|'],
  ['_', 'so_good|_bad', 'so_good_|__bad'],
])('toggling %s at the caret changes %j to %j', (marker, html, marked) => {
  document.body.innerHTML = `<div contenteditable="true">${html.replace('|', '<hr>')}</div>`;
  const input = document.body.firstElementChild as HTMLElement;
  const place = input.querySelector('hr') as Element;
  getSelection()?.collapse(input, [...input.childNodes].indexOf(place));
  place.remove();
  // Joins the texts that the `<hr>` had separated and moves the caret into the joined node. For
  // "so **good|**" it gets offset 9, where `leaveMarks` finds the closing mark.
  input.normalize();
  toggleMarkdownWrap(document, input, marker);
  const { focusNode, focusOffset } = getSelection() as Selection;
  const [node, offset] = [focusNode as Node, focusOffset];
  if (node instanceof Text) node.insertData(offset, '|');
  else node.insertBefore(new Text('|'), node.childNodes[offset] ?? null);
  expect(extractMentionsAndText(input.innerHTML)).toBe(marked);
});

test.each(['one<br>[two<br>three] four', '[- one<br>- two<br><br>three]', `see [${ana}] there`])(
  'toggling bold twice leaves %j unchanged',
  (html) => {
    const before = extractMentionsAndText(html.replace(/[[\]]/g, ''));
    toggle(html);
    const input = document.body.firstElementChild as HTMLElement;
    // Works on the selection that the first toggle left. It lies between the marks, so they are
    // found and removed.
    toggleMarkdownWrap(document, input, '**');
    expect(extractMentionsAndText(input.innerHTML)).toBe(before);
  },
);
