/*
 * Renders Markdown to static HTML with the `gfm` plugin and checks the tags that come out. Each
 * test covers one deviation from what plain Markdown would give or one limit, and none depends on
 * another. Most reduce the HTML to the part in question with a regular expression or by removing
 * line breaks.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import Markdown from 'react-markdown';
import { expect, it } from 'vitest';
import { gfm } from './gfm';

/**
 * Each row has a single written cell below a header with `wide` columns, so all further cells are
 * filled in. Header cells are `th` and aren't counted.
 */
const cellsOf = (wide: number, rows: number, tables = 1) => {
  const table = ['|a'.repeat(wide), '|-'.repeat(wide), ...Array(rows).fill('|b')].join('\n');
  const text = Array(tables).fill(table).join('\n\n');
  return renderToStaticMarkup(<Markdown remarkPlugins={[gfm]}>{text}</Markdown>).match(/<td/g)?.length;
};

it('fills short table rows up to the width of the header, but does not create hundreds of thousands of cells', () => {
  // 3 × 2 cells are filled. 600 × 530 would be 318,000, so only the 530 written ones remain. Of 20
  // tables, the first is filled and the other 19 keep 99 cells each, so the limit spans the whole
  // text.
  expect([cellsOf(3, 2), cellsOf(600, 530), cellsOf(99, 99, 20)]).toEqual([6, 530, 99 * 99 + 19 * 99]);
});

it('leaves the quotation marks around a web address out of its link', () => {
  const html = renderToStaticMarkup(
    <Markdown remarkPlugins={[gfm]}>{'“See https://a.test/b”, „https://a.test/c“'}</Markdown>,
  );
  expect(html.match(/href="[^"]*"/g)).toEqual(['href="https://a.test/b"', 'href="https://a.test/c"']);
});

it('keeps the numbers of a list as they were written, but counts items that all begin with "1."', () => {
  const numbersOf = (text: string) => {
    const html = renderToStaticMarkup(<Markdown remarkPlugins={[gfm]}>{text}</Markdown>);
    // Collects the start of the list and the explicit numbers of items. A bare `<li>` is an item
    // that simply counts on.
    return html.match(/(?<=<(?:ol start|li value)=")\d+|<li>/g);
  };
  expect(numbersOf('24. December\n3. January\n4. January')).toEqual(['24', '<li>', '3', '4']);
  expect(numbersOf('24. December\n24. December')).toEqual(['24', '<li>', '24']);
  expect(numbersOf('1. One\n1. Two')).toEqual(['<li>', '<li>']);
});

it('formats bold text that ends with punctuation in Chinese and Japanese, which have no spaces between words', () => {
  // `String.raw` keeps the backslashes, so the escaped stars reach the parser and stay visible.
  const text = String.raw`**注意！**请看，明日は**「会議」**です。**时间：**5月*「x」*と**y**这*不是*问题 \*\*啊！\*\*是 2 ** 3, a** b **c`;
  const html = renderToStaticMarkup(<Markdown remarkPlugins={[gfm]}>{text}</Markdown>);
  expect(html.match(/(?<=<(?:strong|em)>)[^<]*/g)).toEqual(['注意！', '「会議」', '时间：', '「x」', 'y', '不是']);
});

it('keeps the asterisks of multiplications and database queries, which would otherwise become italics', () => {
  const text = '10*20*30, count(*) or max(*), a.*, b.* *yes*';
  const html = renderToStaticMarkup(<Markdown remarkPlugins={[gfm]}>{text}</Markdown>);
  expect(html).toBe(`<p>${text.replace('*yes*', '<em>yes</em>')}</p>`);
});

it('keeps line breaks, also those that are written as "<br>" in the cell of a table', () => {
  const text = '**Date:** 3 March\nat 10:00\n\n| Plan |\n| --- |\n| one<br>**two**<br/>three |';
  const html = renderToStaticMarkup(<Markdown remarkPlugins={[gfm]}>{text}</Markdown>).replaceAll('\n', '');
  expect(html).toContain('3 March<br/>at 10:00');
  expect(html).toContain('<td>one<br/><strong>two</strong><br/>three</td>');
});

it('keeps the indentation of lines, as in code, except below the bullet of a list', () => {
  const text = 'a:\n  b:\n    **c**\n\n- d\n  e\n    f';
  const html = renderToStaticMarkup(<Markdown remarkPlugins={[gfm]}>{text}</Markdown>);
  // Non-breaking spaces are shown as "_". Below the bullet, two of the four spaces before "f"
  // belong to the list item, so two remain.
  expect(html.replaceAll('\n', '').replaceAll('\u00a0', '_')).toBe(
    '<p>a:<br/>__b:<br/>____<strong>c</strong></p><ul><li>d<br/>e<br/>__f</li></ul>',
  );
});

it('shows a line of dashes below a paragraph as a line, instead of turning the paragraph into a heading', () => {
  const html = renderToStaticMarkup(<Markdown remarkPlugins={[gfm]}>{'Thanks!\n---\nRobin'}</Markdown>);
  expect(html.replaceAll('\n', '')).toBe('<p>Thanks!</p><hr/><p>Robin</p>');
});
