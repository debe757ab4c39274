// @vitest-environment jsdom
import { act } from 'react';
import { beforeAll, expect, it, vi } from 'vitest';
import { pageForTest } from '../../../foundation/testing/pageForTest';
import { MarkdownMessageBody, type MarkdownMessageBodyProps } from './MarkdownMessageBody';
import { MentionNamerContext } from './MentionNamerContext';
import { preloadMarkdown } from './markdownLibrary';

// Lazy reads the loaded component on its first render. Without this, texts that need the library
// would first show their unformatted substitute.
beforeAll(preloadMarkdown);

const mentionTags = {
  5: { id: '5', mentionUserName: '5', mentionName: 'Ann Lee' },
  6: { id: '6', mentionUserName: '6', mentionName: '' },
};

/**
 * The namer shortens "Ann Lee" to "Ann", which shows that the label uses it while the title keeps
 * the full name. Values in "more" come last and replace the defaults.
 */
async function draw(text: string, more: Partial<MarkdownMessageBodyProps> = {}) {
  await pageForTest()(
    <main>
      <MentionNamerContext value={(_id, name) => name.split(' ')[0] ?? ''}>
        <MarkdownMessageBody text={text} mentionTags={mentionTags} currentUserId={5} {...more} />
      </MentionNamerContext>
    </main>,
  );
  // A test can draw twice, so the last main element is the one just drawn.
  return [...document.querySelectorAll('main')].at(-1) as HTMLElement;
}

/** The second text contains a nested list, so it is rendered by the markdown library. */
it.each(['_@5_ **and** @6, @team', '_@5_ **and** @6, @team\n\n- - x'])('marks mentioned people in %j', async (text) => {
  const page = await draw(text, { highlightNames: ['team'] });
  const labels = [...page.querySelectorAll<HTMLElement>('.mention-label')];
  expect(labels.map(({ textContent, title, className }) => [textContent, title, className])).toEqual([
    ['@Ann', 'Ann Lee', 'mention-label self-label'],
    ['@team', 'team', 'mention-label self-label'],
  ]);
  expect(page.textContent).toContain('and @6');
});

// The cases take both routes. For example, the URL in the second text makes readBlocks return
// null, so the library draws it, while the first text has no URL.
it.each([
  ['one\n  two **three**', 'one two three'],
  ['# Title\n- a\n- b\n\nsee https://a.example now', 'Title a b see https://a.example now'],
  ['Put &lt;name&gt; or &amp;lt; into **it**\n&lt;p&gt;@5', 'Put <name> or &lt; into it <p>@Ann'],
  ['5*3=15, 4*2=8, 长*宽*高 *and* **more**', '5*3=15, 4*2=8, 长*宽*高 and more'],
  [String.raw`**Not** in \\nas\new ¯\_(ツ)_/¯ but in \_a\_b`, String.raw`Not in \\nas\new ¯\_(ツ)_/¯ but in _a_b`],
  ['- [x] done\n- [ ] open', '☑ done ☐ open'],
  ['```\nls```\n**then** ```a b```\n```c d\ne\n``` f', 'ls then a b c d e f'],
  ['```SELECT *\nFROM a\n```\n```sql\nEND\n```\n``` ls', 'SELECT * FROM a END ls'],
  ['1. June\n2. July', '1. June 2. July'],
  ['> 3. June\n\nDates:\n- 3. June\n- 5. July', '3. June Dates: 3. June 5. July'],
  ['>100 in C:\\Temp\\*.*', '>100 in C:\\Temp\\*.*'],
  ['![a picture](https://a.example/b.png) [Boss](mention:9)', 'a picture Boss'],
])('a preview shows %j on one line', async (text, line) => {
  const page = await draw(text, { inline: true });
  // Collapsing white space hides the extra space after each flattened block. It also turns the
  // non-breaking space that drawLine puts after "1." into a normal one.
  expect(page.textContent?.replace(/\s+/g, ' ').trim()).toBe(line);
  // A preview must have nothing to click and no element that starts a new line.
  expect(page.querySelector('a, img, p, li, input, h1')).toBeNull();
});

it('shows ">100", ranges and lines of dashes in a formatted message as they were typed', async () => {
  const page = await draw('- >100 chairs\n- 8. - 10. May, 9~10 and 14~15\n\n>€5\n-----\n**Ben**\n```\n- >1\n```');
  expect(page.textContent?.split(/\n+/).filter(Boolean)).toEqual([
    '>100 chairs',
    '8. - 10. May, 9~10 and 14~15',
    '>€5',
    'Ben',
    '- >1',
  ]);
  // Each selector stands for one misreading: a quote from ">100", a nested list from "8. - 10.",
  // struck-out text between the two "~", and a heading from the dashes below ">€5".
  expect(page.querySelector('blockquote, li li, del, h2')).toBeNull();
});

// Standard markdown would continue the quote's paragraph with "Great!", because the line has no
// empty line before it. Inside the code block, ">" must stay a plain character.
it("the user's reply in the line below a quote is not part of the quote", async () => {
  const page = await draw('> 8. - 10. **May**\nGreat!\n```\n> a\nb\n```');
  const textOf = (tag: string) => page.querySelector(tag)?.textContent?.trim();
  expect([textOf('blockquote'), textOf('pre')]).toEqual(['8. - 10. May', '> a\nb']);
  expect(page.textContent).toContain('Great!');
});

// "Thanks!" ends its list although no empty line precedes it, and a line that is bold as a whole,
// such as "**Then**", stays outside the items. In the last case, "at 6" belongs to "Bonn" just as
// "at 5" belongs to "Rome".
it.each([
  ['- milk\n- bread\nThanks!', ['milk', 'bread']],
  ['Pro:\n- cheap\n**Contra:**\n- loud\n  at night\n\nBye', ['cheap', 'loud\nat night']],
  ['1. Rome\n**Then**\n2. Bonn', ['Rome', 'Bonn']],
  ['1. Rome\n\n   at 5\n2. Bonn\nBye', ['Rome\nat 5', 'Bonn']],
  ['1. Rome\nat **5**\n2. Bonn\nat 6', ['Rome\nat 5', 'Bonn\nat 6']],
])('in %j, only text between items or indented text belongs to an item of the list', async (text, items) => {
  const page = await draw(text);
  expect([...page.querySelectorAll('li')].map((item) => item.textContent?.trim())).toEqual(items);
});

it.each(['We **meet** on\n24. December\nin Rome', '\n  We **meet**\nin Rome'])(
  'shows %j as one paragraph',
  async (text) => {
    const page = await draw(text);
    // Neither the date at the start of a line nor the leading line break with its indentation may
    // split the text.
    expect(page.querySelectorAll('p')).toHaveLength(1);
  },
);

it("opens a relative link on the company's website, and shows it as plain text if the company's domain is unknown", async () => {
  const onOpenLink = vi.fn();
  // With onOpenLink set, ExcerptLink cancels the browser's own navigation and passes the complete
  // address to the callback.
  const page = await draw('[the plan](/plans/4) and [x](javascript:alert(1))', { domain: 'acme.example', onOpenLink });
  const [link, ...others] = page.querySelectorAll('a');
  await act(async () => link?.click());
  expect(onOpenLink.mock.calls).toEqual([['https://acme.example/plans/4']]);
  // The "javascript:" link must not become a link element at all, so the first link is the only
  // one.
  expect(others).toEqual([]);
  // Without a domain, resolveAddress returns null for "/plans/4", and ExcerptLink draws only the
  // text.
  expect((await draw('[the plan](/plans/4)')).querySelector('a')).toBeNull();
});

it('shows "<br>" in a table cell as a line break, and elsewhere as it was typed', async () => {
  const page = await draw('Use <br>\n\n| Plan |\n| --- |\n| one<br>**two<br/>three** `<br>` |');
  // Both spellings, "<br>" and "<br/>", become the same element, also inside bold text. The one in
  // code stays text, so it appears escaped here.
  const cell = 'one<br>\n<strong>two<br>\nthree</strong> <code>&lt;br&gt;</code>';
  expect(page.querySelector('td')?.innerHTML).toBe(cell);
  expect(page.querySelector('p')?.textContent).toBe('Use <br>');
});

it.each(['Boat:\n+ cheap\n- cold\n+ quick\n- loud', '- cold\n- 2 h\n+ cheap\n+ **quick**', '99 €\n+ 5 €\n= 104 €'])(
  'shows the signs of %j as they were typed, because pros and cons would become the same bullets',
  async (text) => {
    const page = await draw(text);
    // Comparing the whole text also covers the line breaks and the order of the signs. Only the
    // bold marks may disappear.
    expect(page.textContent).toBe(text.replaceAll('**', ''));
    expect(page.querySelector('li')).toBeNull();
  },
);

it('ends the indented list below "+ Pros" before "+ Cons"', async () => {
  const page = await draw('+ Pros\n  - cheap\n  - quick\n+ Cons\n  - cold');
  const parts = [...page.querySelectorAll('p, li')].map(({ textContent }) => textContent);
  // Had "+ Cons" been taken into the list above it, its text would be missing here as a separate
  // paragraph.
  expect(parts).toEqual(['+ Pros', 'cheap', 'quick', '+ Cons', 'cold']);
});

/** The nested list makes the markdown library render this text. */
it('keeps the columns of a pasted table apart in a formatted message', async () => {
  const page = await draw('Tent 2\t12\t349,00\nStove\t\t59,90\n\n- - **x**');
  const rows = [...page.querySelectorAll<HTMLElement>('p span')];
  // HTML collapses tabs by default, so each row needs "pre-wrap". The two tabs after "Stove" stand
  // for an empty column and must both survive.
  expect(rows.map(({ textContent, style }) => [textContent, style.whiteSpace])).toEqual([
    ['Tent 2\t12\t349,00', 'pre-wrap'],
    ['Stove\t\t59,90', 'pre-wrap'],
  ]);
});

it('a message with a link has no empty lines between its lines', async () => {
  // The URL sends this text to the library. The single typed line break must give exactly one
  // break element.
  expect((await draw('See\nhttps://a.example')).querySelectorAll('br').length).toBe(1);
});

it('users can click an email address that is in italics', async () => {
  // readBlocks replaces underscores with spaces before its search, so it finds this address and
  // leaves the text to the library.
  expect((await draw('_x@a.example_')).querySelector('em a')?.getAttribute('href')).toBe('mailto:x@a.example');
});
