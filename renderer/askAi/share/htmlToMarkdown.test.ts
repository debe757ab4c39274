// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { answerToMessage, htmlToMarkdown } from './htmlToMarkdown';

// Each row holds HTML and the expected Markdown. In a list item, every line after the first is
// indented by the width of the mark, even an empty one. This is why two spaces stand alone between
// "b" and "c". After "1. ", it is three spaces.
test.each([
  ['<p>One</p><p>Two *2*</p>', 'One\n\nTwo \\*2\\*'],
  ['<h2>Plan</h2><ul><li>a</li><li><p>b</p><p>c</p></li></ul>', '## Plan\n\n- a\n- b\n  \n  c'],
  ['<ol start="3"><li>x</li><li><b>y</b></li></ol>', '3. x\n4. **y**'],
  ['<ol start="24"><li>May</li><li value="3">June</li></ol>', '24. May\n3. June'],
  ['<ol><li>a<ul><li>b</li></ul></li><li>c</li></ol>', '1. a\n   \n   - b\n2. c'],
  ['<ul><li>[x] a</li><li>[ ] b [x]</li></ul>', '- [x] a\n- [ ] b \\[x\\]'],
  ['<code>a``b</code>', '``` a``b ```'],
  ['<pre>if (a_b)\n  go\n</pre>', '```\nif (a_b)\n  go\n```'],
  ['<a href="https://a.example/>x">at</a> <a href="/app">in</a>', '[at](<https://a.example/%3Ex>) in'],
  ['<a href="javascript:alert(1)">no</a>', 'no'],
  ['<blockquote>one<br>two</blockquote>', '> one\n> two'],
  ['<table><thead><tr><th>a|b</th><th>c</th></tr></thead></table>', '| a\\|b | c |\n| --- | --- |'],
  ['<table></table>', ''],
])('converts %s to Markdown', (html, markdown) => {
  const holder = document.createElement('div');
  holder.innerHTML = html;
  // The holder is itself a `div`, which is written as a block with empty lines around it. Without
  // `trim`, no row would match.
  expect(htmlToMarkdown(holder).trim()).toBe(markdown);
});

test('adds backslashes only to a message with formatting, because they would be visible in all others', () => {
  // Both calls have the same `text`, and only the `<b>` differs. Here the result is `text` itself,
  // not the converted HTML.
  expect(answerToMessage({ text: 'C# and a_b', html: '<p>C# and a_b</p>' })).toBe('C# and a_b');
  expect(answerToMessage({ text: 'C# and a_b', html: '<p>C# and <b>a_b</b></p>' })).toBe('C\\# and **a\\_b**');
});
