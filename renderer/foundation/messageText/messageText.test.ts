/*
 * Checks how stored messages become readable text: mentions turn into names, Markdown and HTML
 * disappear, and previews are shortened. The mention tests go both ways, because
 * `splitMentionTags` separates markup into a body with IDs and a table of tags, and the other
 * functions join these two into names again. The first group shares one split result, so its tests
 * must not change it. The later tests depend on no shared values.
 */
import { describe, expect, it } from 'vitest';
import { processorTime } from '../testing/processorTime';
import { decodeBasicEntities, desanitize, htmlToPlainText } from './htmlEntities';
import { markdownToPlainText } from './markdownToPlainText';
import { hasBroadcastMention, mentionMarkupToText, mentionTagsToText, splitMentionTags } from './mentionMarkup';
import { shortPreview } from './shortPreview';
import { hasLetters, sameTextIgnoringEntities } from './textChecks';

describe('mentions in stored messages', () => {
  const { body, mentionTags } = splitMentionTags('@[Ana](mention:12) @[Team](group:7) @[Anna](mention:12) @3');

  it('stores each mentioned person only once', () => {
    expect(body).toBe('@12 @Team @12 @3');
    expect(mentionTags).toEqual({ 12: { id: '12', mentionName: 'Ana', mentionUserName: '12' } });
  });

  it('shows mentions with the current names', () => {
    const upper = (_id: string, name: string) => name.toUpperCase();
    expect(mentionTagsToText(body, mentionTags)).toBe('@Ana @Team @Ana @3');
    // The namer is applied to people from markup and from stored IDs, but not to groups, so "Team"
    // keeps its case.
    expect(mentionTagsToText('@[Bo](mention:4) @[Team](group:7) @12', mentionTags, upper)).toBe('@BO @Team @ANA');
    const ending = splitMentionTags('_@[Ana](mention:12)_, @[Ana](mention:12)s, @[Ana](mention:12)3');
    const shown = [mentionTagsToText, mentionMarkupToText].map((show) => show(ending.body, ending.mentionTags));
    expect(shown).toEqual(['_@Ana_, @Anas, @Ana 3', '_@Ana_, @Anas, @Ana 3']);
    expect(mentionMarkupToText('@joe @12 #[x](channel:4)', { joe: { mentionUserName: 'Joe' } as never })).toBe(
      '@Joe @12 #x',
    );
  });
});

it('reads mentions quickly, even in a long text of brackets', () => {
  // The final "](" is needed to get past the quick check in `splitMentionTags`. If the patterns
  // searched to the end of the text from each of the 60,000 openings, the time would grow with the
  // square of the length.
  expect(processorTime(() => splitMentionTags(`${'@['.repeat(60_000)}](`))).toBeLessThan(3000);
});

it.each([
  ['@HERE!', true],
  ['@hereafter', false],
  ['@[Team](group:7)', true],
  ['me@channels.example', false],
])('%s mentions a whole group or channel: %s', (text, isCall) => {
  expect(hasBroadcastMention(text)).toBe(isCall);
});

it.each([
  ['## Title\n\n> quoted\n---\n- one\n  - two\n1. three', 'Title quoted one two 1. three'],
  [
    '**bold** __too__ *slant* _too_. `code` snake_case_name __init__.py 2 * 3 * 4',
    'bold too slant too. code snake_case_name __init__.py 2 * 3 * 4',
  ],
  ['```js\nlet a\n```', 'let a'],
  ['```git pull```', 'git pull'],
  ['Shall we take *A* or *B*? `x` or `y`?', 'Shall we take A or B? x or y?'],
  ['Boxes: 5*3=15, **4*2=8**', 'Boxes: 5*3=15, 4*2=8'],
  ['No idea ¯\\_(ツ)_/¯', 'No idea ¯\\_(ツ)_/¯'],
  ['&gt;100 orders\n&gt; quoted', '&gt;100 orders quoted'],
  ['1. June or\n24. December?', '1. June or 24. December?'],
  ['**Use** ` a_b `, C\\# and \\&lt;5 ¯\\_(ツ)_/¯', 'Use a_b, C# and &lt;5 ¯\\_(ツ)_/¯'],
  ['| Tent | 5 |\n| :--- | ---: |\n| Pole | 4 |', '| Tent | 5 | | Pole | 4 |'],
  ['-_-', '-_-'],
  ['---', '---'],
  ['**bold *and slanted* words** ~~gone~~', 'bold and slanted words gone'],
  ['![cat](a.png) [site](https://x.example) #[general](channel:4)', 'cat site #general'],
  ['@[Ana](mention:12) @[Team](group:7)', '@[Ana](mention:12) @[Team](group:7)'],
])('shows %j without its formatting', (markdown, plain) => {
  // "---" stays because `hasMarkdownSyntax` finds no content in it, so `withoutFormatting` returns
  // before the step that would remove such a line.
  expect(markdownToPlainText(markdown)).toBe(plain);
});

it('shortens a preview to its maximum length', () => {
  // The ellipsis counts towards the maximum: 79 letters and "…" make 80 characters, and a maximum
  // of 3 leaves room for two letters.
  expect(shortPreview('x'.repeat(100))).toBe(`${'x'.repeat(79)}…`);
  expect([shortPreview(' a \n b '), shortPreview(' \n'), shortPreview('abcd', 3)]).toEqual(['a b', null, 'ab…']);
});

it('decodes HTML entities only once, so that "&amp;lt;" becomes "&lt;"', () => {
  expect([decodeBasicEntities('&amp;lt;'), desanitize('&amp;lt; &#039;'), desanitize(5)]).toEqual([
    '&lt;',
    "&lt; '",
    5,
  ]);
  expect(htmlToPlainText('a<br><b>b</b>&nbsp;c')).toBe('a\nb c');
});

it('recognizes texts without words to translate, and translations that are the same as the original', () => {
  // The second text has letters only in a link, an email address, an entity and a mention, and
  // none of these count as words.
  expect(
    ['see', 'https://x.example a@b.example &nbsp; @joe 5', '12:30 tomorrow', 'привет', null].map(hasLetters),
  ).toEqual([true, false, true, true, false]);
  expect(sameTextIgnoringEntities('a & "b"', ' a  &amp; &#34;b&quot;\n')).toBe(true);
  expect(sameTextIgnoringEntities(' ', '')).toBe(false);
});
