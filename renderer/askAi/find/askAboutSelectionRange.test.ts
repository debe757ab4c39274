// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { askAboutSelectionRange } from './askAboutSelectionRange';

// The main element is the conversation. It holds a question without the answer attribute and two
// answers, the first of which has a button inside its code block. One more answer lies outside.
document.body.innerHTML = `
  <main>
    <p id="question">Where?</p>
    <div data-askai-answer><p id="one">In the <b id="bold">big</b> tent</p><pre><button id="copy">Copy</button>code</pre><p id="last">End</p></div>
    <div data-askai-answer><p id="other">Elsewhere</p></div>
  </main>
  <div data-askai-answer id="outside">Not here</div>`;

/**
 * The ends of the range are elements, so offsets count child nodes: 0 up to childNodes.length
 * covers the whole content. With untilStart, the range stops before the first child of the last
 * element, as after a triple click.
 */
function select(from: string, to: string, untilStart = false) {
  const [start, end] = [document.getElementById(from), document.getElementById(to)] as HTMLElement[];
  const range = document.createRange();
  range.setStart(start as Node, 0);
  range.setEnd(end as Node, untilStart ? 0 : (end?.childNodes.length ?? 0));
  const selection = document.getSelection() as Selection;
  selection.removeAllRanges();
  selection.addRange(range);
  return askAboutSelectionRange(document.querySelector('main'), selection)?.text;
}

// From 'last' to 'other', the end lies in the second answer and is moved back. The range then
// reads "End". This equals the selected text only if the selection stopped before "Elsewhere".
it.each([
  ['a paragraph of an answer', 'one', 'one', false, 'In the big tent'],
  ['a word of an answer', 'bold', 'bold', false, 'big'],
  ['a paragraph after a triple click', 'last', 'other', true, 'End'],
  ['two answers', 'last', 'other', false, undefined],
  ['a question', 'question', 'question', false, undefined],
  ['a button', 'copy', 'copy', false, undefined],
  ['text around a button', 'one', 'last', false, undefined],
  ['an answer outside the conversation', 'outside', 'outside', false, undefined],
])('when the user selects %s, returns the text that can be quoted, or undefined', (_, from, to, untilStart, text) => {
  expect(select(from, to, untilStart)).toBe(text);
});
