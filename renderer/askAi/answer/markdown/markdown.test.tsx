// @vitest-environment jsdom
import { act } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import Markdown from 'react-markdown';
import remarkGfm from 'remark-gfm';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../../foundation/testing/pageForTest';
import { settle } from '../../../foundation/testing/settle';
import { AnswerMarkdown } from './AnswerMarkdown';
import { AskAiFindContext } from './AskAiFindContext';
import { findMatches } from './findMatches';
import { readMarkdown } from './readMarkdown';
import { splitBlocks } from './splitBlocks';

const draw = (text: string) => renderToStaticMarkup(<Markdown remarkPlugins={[remarkGfm]}>{text}</Markdown>);

/** Returns a random number generator that gives the same numbers in each run. */
function randomFrom(seed: number) {
  let state = seed;
  return (below: number) => {
    // The product can exceed 2^53 and be rounded, but it is rounded the same way in each run. The
    // result is between 0 and `below` - 1.
    state = (state * 1_103_515_245 + 12_345) % 2_147_483_648;
    return Math.floor((state / 2_147_483_648) * below);
  };
}

it('parsing a Markdown text in parts gives the same result as parsing it as a whole', () => {
  const random = randomFrom(5);
  // The empty line is listed three times so that blank lines come up more often, in 3 of 26 picks
  // on average.
  const lines = ['', '', '', 'word', '- a', '  - b', '1. c', '2) d', '    deep', '```', '~~~', '````', '# T', '> q'];
  const more = [
    '---',
    '| a | b |',
    '|---|---|',
    '| 1 | 2 |',
    '* * *',
    '  x',
    '[x]: /y',
    'see [x]',
    '* e',
    '===',
    '-',
    '\tt',
  ];
  const pieces = [...lines, ...more];
  let cuts = 0;
  for (let round = 0; round < 500; round++) {
    const text = Array.from({ length: 2 + random(10) }, () => pieces[random(pieces.length)]).join('\n');
    const blocks = splitBlocks(text);
    expect(blocks.join('')).toBe(text);
    // Ignores differences in white space, because joining the parts adds line breaks between their
    // elements.
    const bare = (html: string) =>
      html
        .replace(/\s+/g, ' ')
        .replace(/> (?=<)/g, '>')
        .trim();
    // The text is on both sides only so that a failure shows which input caused it.
    expect({ text, html: bare(blocks.map(draw).join('\n')) }).toEqual({ text, html: bare(draw(text)) });
    cuts += blocks.length - 1;
  }
  // Without this, the test would also pass if `splitBlocks` never cut anything.
  expect(cuts).toBeGreaterThan(60);
});

async function show(text: string, more: Partial<Parameters<typeof AnswerMarkdown>[0]> = {}, query = '') {
  await pageForTest()(
    <main>
      <AskAiFindContext value={{ query, activeId: '' }}>
        <AnswerMarkdown text={text} onCitation={() => {}} {...more} />
      </AskAiFindContext>
    </main>,
  );
  // Takes the last main element, in case the document still contains an earlier page.
  return [...document.querySelectorAll('main')].at(-1) as HTMLElement;
}

/**
 * Parses in the same thread in place of a real worker. The result arrives later, so the component
 * is first shown without it, as in the app.
 */
class TestWorker {
  onmessage = (_event: { data: unknown }) => {};
  terminate() {}
  postMessage(text: string) {
    setImmediate(() => this.onmessage({ data: readMarkdown(text) }));
  }
}

const many = (line: (place: number) => string) => Array.from({ length: 400 }, (_, place) => line(place)).join('\n');
/**
 * These 55 characters in 400 lines make 22,000, more than the 15,000 that `AnswerMarkdown` parses
 * at once, so the worker is needed.
 */
const words = 'some words '.repeat(5);

// Each case has a selector that finds the numbered element of each line, so that missing, repeated
// or swapped lines are noticed.
it.each([
  ['a table', `All:\n| No. | Words |\n| --- | --- |\n${many((row) => `| **${row}** | ${words}|`)}`, 'td strong'],
  ['a table in a list', `- All:\n\n  | No. |\n  | --- |\n${many((row) => `  | **${row}** ${words}|`)}`, 'li td strong'],
  ['a list', many((item) => `- **${item}** ${words}`), 'li strong'],
  ['a list with link definitions', `[x]: /y\n\n${many((item) => `1. [${item}][x] ${words}`)}`, 'ol a'],
  ['a paragraph', many((line) => `**${line}** ${words}`), 'p strong'],
])('displays %s completely, even if it is very long', async (_name, text, numbers) => {
  vi.stubGlobal('Worker', TestWorker);
  const page = await show(`${text}\n\nthe **end**`);
  // Markdown characters must not be visible while the text is being parsed.
  expect([...page.querySelectorAll('p:not([hidden])')].some(({ textContent }) => textContent?.includes('**'))).toBe(
    false,
  );
  // Counts again until the results of the worker have been rendered.
  await vi.waitFor(async () => {
    await act(settle);
    expect(page.querySelectorAll(numbers).length).toBeGreaterThan(399);
  });
  const drawn = [...page.querySelectorAll(numbers)].map(({ textContent }) => textContent);
  // In the paragraph case, the selector also finds the closing "end", which makes 401 elements.
  // Only the first 400 are numbered.
  expect(drawn.slice(0, 400)).toEqual(Array.from({ length: 400 }, (_, place) => `${place}`));
  // `textContent` includes hidden elements, so this also shows that the unparsed rest is gone.
  expect(page.textContent?.match(/\*\*|\|/)).toBeNull();
});

it('shows a part of an answer as plain text when this part is nested too deeply to be parsed', async () => {
  vi.stubGlobal('Worker', TestWorker);
  // One copy has 631 characters, so 25 copies have 15,775. The only line break within the first
  // 15,000 characters follows "first", so that line is parsed at once and the rest goes to the
  // worker.
  const deep = `${'*a _b '.repeat(70)}x${'_ *'.repeat(70)}`;
  expect(readMarkdown(deep)).toBeNull();
  const page = await show(`**first**\n${deep.repeat(25)}`);
  await act(settle);
  expect(page.querySelector('strong')?.textContent).toBe('first');
  // The rest is hidden while the worker is parsing, and must become visible when the worker
  // returns no tree.
  expect(page.querySelector('p:not([hidden]):last-child')?.textContent?.includes(deep.repeat(25))).toBe(true);
});

it('turns the markers of known sources into buttons, except in code and links', async () => {
  const onCitation = vi.fn();
  // Two sources share a marker, so the button must belong to the first one, with index 0. No
  // source has the marker [3], which stays text.
  const sources = [{ title: 'Plan', marker: '[2]' }, { title: 'Other', marker: '[2]' }, { title: 'Last' }];
  const page = await show('One [2], two [3].\n\n`a[2]` and [see \\[2\\]](https://a.example)', { sources, onCitation });
  const buttons = [...page.querySelectorAll('button')];
  expect(buttons.map((button) => [button.textContent, button.title])).toEqual([['[2]', 'Plan']]);
  await act(async () => buttons[0]?.click());
  expect(onCitation).toHaveBeenCalledWith(0, buttons[0]);
});

it('opens only safe links, runs no scripts and loads no images from an answer', async () => {
  const onOpenLink = vi.fn();
  const text = [
    '[a](/apps/x) [b](https://b.example/) [c](//c.example) [d](https://u:p@d.example) [e](javascript:alert(1))',
    '<img src=x onerror=alert(1)><script>alert(1)</script> ![chart](https://f.example/p.png)',
  ].join('\n\n');
  const page = await show(text, { onOpenLink });
  // Keeps the test page from following links that `onOpenLink` doesn't receive, as their own click
  // handler doesn't prevent this.
  const stopped = (event: Event) => event.preventDefault();
  page.addEventListener('click', stopped);
  for (const link of page.querySelectorAll('a')) await act(async () => link.click());
  // The third address comes from the image, which has become a link. The links c and d are clicked
  // too, but must not be passed on.
  expect(onOpenLink.mock.calls.flat()).toEqual(['/apps/x', 'https://b.example/', 'https://f.example/p.png']);
  expect(page.querySelector('img, script, [href^="javascript"]')).toBeNull();
  expect(page.textContent).toContain('<img src=x');
});

// In Markdown, ">" after "- " starts a quotation, and the heading in the next line would continue
// it. Neither may happen here, while ">= 5" in the code must stay the same.
it('shows "- >100 leads" and headings between lists as they were written, and leaves code as it is', async () => {
  const page = await show('- >100 leads\n**Contra:**\n- cost\n\n1. Query:\n   ```\n   a\n   >= 5\n   ```');
  expect([...page.querySelectorAll('li')].map((item) => item.textContent?.trim())).toEqual([
    '>100 leads',
    'cost',
    'Query:\na\n>= 5',
  ]);
});

it.each(['- a\n- b\n-', '1. a\n2. b\n3.'])(
  'does not change the distances in a list while its next item is arriving: %j',
  async (text) => {
    const page = await show(text);
    // A list with blank lines between its items gets paragraphs in them, which would move the
    // items apart. No paragraph means that the list is still tight.
    expect([page.querySelectorAll('li').length, page.querySelector('p')]).toEqual([3, null]);
  },
);

it('highlights a match that continues into bold text, but none that continues into the next paragraph', async () => {
  const page = await show('foo **bar** foo\n\nbar `foo b`', {}, 'o b');
  const marks = [...page.querySelectorAll('mark')];
  // The first two marks are one match, split where the bold text starts. The end of the first
  // paragraph and "bar" would make another match if paragraphs were joined.
  expect(marks.map(({ textContent }) => textContent)).toEqual(['o ', 'b', 'o b']);
  const ids = marks.map((mark) => mark.dataset.askaiFindId);
  // Three marks with two IDs: the parts of the split match share one.
  expect([ids[0] === ids[1], new Set(ids).size]).toEqual([true, 2]);
});

// Special characters are searched for literally. The "ß" checks that positions refer to the
// original text: in upper case it becomes "SS", which would move 7 and 10 to 8 and 11.
it.each([
  ['a.b a-b', '.', [1]],
  ['a.b a-b', 'A-', [4]],
  ['Straße ÄÖ äö', 'äö', [7, 10]],
  ['a b', '  ', []],
  ['1-2 (x) [y] {z} ^ $ | / \\', '(X) [y] {z} ^ $ | / \\', [4]],
])('in the text %j, a search for %j finds the positions %j', (text, query, starts) => {
  expect(findMatches(text, query).map(({ start }) => start)).toEqual(starts);
});
