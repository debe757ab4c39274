/*
 * Checks that the fast path, readSimpleMarkdown followed by drawSimpleMarkdown, gives the same
 * visible HTML as react-markdown with the gfm plugin. Both results pass through `bare` before they
 * are compared. The reader may decline a text by returning null, so the tests cover texts that it
 * must draw alike, texts that it must decline, and random mixes where it may do either but must
 * not draw anything differently.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import Markdown from 'react-markdown';
import { expect, it } from 'vitest';
import { gfm } from '../../../foundation/messageText/gfm';
import { readSimpleMarkdown } from '../../text/readSimpleMarkdown';
import { drawSimpleMarkdown } from './drawSimpleMarkdown';

/** Removes differences in the HTML that aren't visible on the page, so that two results can be compared. */
const bare = (html: string) =>
  html
    .replace(/<br\/>\n?/g, '\n')
    .replace(/(?<=<\/?(?:p|ul|ol|li|pre|blockquote|h\d)[^>]*>)\n+|\n+(?=<\/?(?:p|ul|ol|li|pre|blockquote|h\d))/g, '')
    .replace(/\n(?=<\/code><\/pre>)| class=""|(?<=<ol) start="1"/g, '');

const drawing = {
  text: (text: string) => text,
  code: (text: string) => text,
  link: (text: string, href: string) => <a href={href}>{text}</a>,
};

/**
 * Returns null if the reader declines the text. Otherwise the outer div is cut off, because the
 * library's output has no such wrapper.
 */
function drawShort(text: string): string | null {
  const blocks = readSimpleMarkdown(text);
  return blocks && bare(renderToStaticMarkup(drawSimpleMarkdown(blocks, drawing))).replace(/^<div[^>]*>|<\/div>$/g, '');
}

const drawFull = (text: string): string =>
  bare(renderToStaticMarkup(<Markdown remarkPlugins={[gfm]}>{text}</Markdown>));

it.each([
  'plain',
  'a **bold** word, *one* and _another_, ~~gone~~ and `code * x`',
  'one\ntwo\n\nthree',
  'What is left:\n- the texts\n- **the** pictures\n\n1. a\n2. b\n\n5) five',
  '# Title\ntext\n> quoted\n> twice\n\n```js\nif (a < b) {\n  c();\n}\n```\nend',
  'see [the page](https://example.com/a?b=1#c) now',
  'snake_case_name and 2 + 3 = 5 & so on',
])('the fast renderer draws %j like the markdown library', (text) => {
  expect(drawShort(text)).toBe(drawFull(text));
});

it.each([
  '| a | b |\n|---|---|\n| 1 | 2 |',
  '- a\n  - b',
  '[ ] task',
  'a\n===',
  '***both***',
  '<b>x</b>',
  '![a](b)',
  '- a\n\n- b',
])('the fast renderer leaves %j to the markdown library', (text) => expect(readSimpleMarkdown(text)).toBeNull());

/** Returns the same random numbers in each run. */
function randomFrom(seed: number) {
  let state = seed;
  return (below: number) => {
    // The product can exceed 2^53 and be rounded, but the rounding is the same in each run. Seed 7
    // gives 1282168116 first, so `random(12)` returns 7 and the first text has 8 pieces.
    state = (state * 1_103_515_245 + 12_345) % 2_147_483_648;
    return Math.floor((state / 2_147_483_648) * below);
  };
}

const marks = [
  '**',
  '*',
  '_',
  '__',
  '~~',
  '~',
  '`',
  '```',
  '- ',
  '+ ',
  '1. ',
  '2) ',
  '# ',
  '## ',
  '> ',
  '---',
  '===',
  '|',
];
const others = [
  '[x](https://e.example/a)',
  '[',
  ']',
  '(',
  ')',
  '<',
  '>',
  '&',
  '&amp;',
  '\\',
  '!',
  '.',
  ':',
  '\t',
  '    ',
];
const words = ['a', 'b1', 'Zoë', '日本', ' ', ' ', '\n', '\n', '\n\n'];

it('the fast renderer draws random texts like the markdown library, or leaves them to that library', () => {
  // The words are in the list three times, so 27 of the 60 pieces are words, spaces or line
  // breaks.
  const pieces = [...marks, ...others, ...words, ...words, ...words];
  const random = randomFrom(7);
  let taken = 0;
  for (let round = 0; round < 20_000; round += 1) {
    const text = Array.from({ length: 1 + random(12) }, () => pieces[random(pieces.length)]).join('');
    const short = drawShort(text);
    if (short === null) continue;
    taken += 1;
    // Compares the strings first and calls `expect` only on a difference, so that a failure also
    // prints the text that caused it.
    if (short !== drawFull(text)) expect({ text, drawn: short }).toEqual({ text, drawn: drawFull(text) });
  }
  // Without this, a reader that declined each random text would pass.
  expect(taken).toBeGreaterThan(1000);
});
