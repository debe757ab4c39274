// @vitest-environment jsdom
import { afterEach, describe, expect, it } from 'vitest';
import {
  clearMentionChannels,
  makeChannelMention,
  rememberMentionChannels,
  setChannelResolver,
} from './channelMentions';
import {
  editorHtmlToMarkup,
  markupToEditorHtml,
  mentionMarkupToEditorHtml,
  mentionPillHtml,
  messageToEditorHtml,
} from './editorHtml';
import { bodyWithGroups, splitMentionTags } from './mentionMarkup';

// Remembered channels and the resolver outlive a single test. Without this reset, a later test
// could show channel 40 as "news" instead of "general".
afterEach(() => {
  clearMentionChannels();
  setChannelResolver(null);
});

/**
 * These elements serve as expected values below. The keys of groups and channels have a prefix, so
 * that group 7 and a person with the ID 7 don't share a key.
 */
const ana = mentionPillHtml({ key: 12, id: 12, name: 'Ana' });
const team = mentionPillHtml({ key: 'group:7', id: 7, name: 'Team', kind: 'group' });
const general = mentionPillHtml({ key: 'channel:40', id: 40, name: 'general', kind: 'channel' });

it('creates the HTML of a mention with all its attributes, and escapes the name', () => {
  expect(mentionPillHtml({ key: 5, id: 5, name: '"A" <b>', self: true })).toBe(
    '<kv-mention data-key="5" data-id="5" data-value="&quot;A&quot; &lt;b&gt;" data-label="&quot;A&quot; &lt;b&gt;" ' +
      'class="mention mention-label self-label m-0">&quot;A&quot; &lt;b&gt;</kv-mention>',
  );
  // `data-kind` is written only for groups and channels. When the HTML is read back, a mention
  // without it counts as a person.
  expect(general).toBe(
    '<kv-mention data-key="channel:40" data-id="40" data-value="general" data-label="#general" ' +
      'data-kind="channel" class="mention mention-label m-0">#general</kv-mention>',
  );
});

describe('the HTML of the editor', () => {
  it('converts the editor’s HTML to a text with mentions in markup, and returns the IDs of the mentioned people', () => {
    // Ana is mentioned twice, but her ID is listed once. Groups and channels add no ID. `body` has
    // the markup to send, `text` what a reader sees.
    expect(editorHtmlToMarkup(`${ana} hi${team}${general}${ana}`)).toEqual({
      body: '@[Ana](mention:12) hi@[Team](group:7)#[general](channel:40)@[Ana](mention:12)',
      mentionUserIds: [12],
      text: '@Ana hi@Team#general@Ana',
    });
  });

  it.each([
    ['block elements and line breaks as lines', '<div>a</div><div>b<br>c</div><p><b>d</b></p>', 'a\nb\nc\nd'],
    ['non-breaking spaces as normal ones', ' a&nbsp;b&nbsp;', 'a b'],
    ['a mention without a user as plain text', '<kv-mention data-id="0" data-value="x">@who</kv-mention>', '@who'],
    [
      'a name without the brackets that would end its markup',
      '<kv-mention data-id="3" data-value="A [x]">A</kv-mention>',
      '@[A  x](mention:3)',
    ],
    ['an empty text', '', ''],
  ])('converts the editor’s HTML to text: returns %s', (_name, html, body) => {
    expect(editorHtmlToMarkup(html).body).toBe(body);
  });

  it('does not run scripts when it reads the editor’s HTML', () => {
    const page = window as { ran?: boolean };
    editorHtmlToMarkup('<img src="x" onerror="window.ran = true"><script>window.ran = true</script>');
    expect(page.ran).toBeUndefined();
  });
});

describe('a message that is opened in the editor', () => {
  it('a message stays the same when it is opened in the editor and sent again', () => {
    // The text must not begin or end with white space, because `editorHtmlToMarkup` trims it and
    // the comparison would fail.
    const markup = 'a < b & "c"\n@[Ana](mention:12) @[Team](group:7)\n\n#[general](channel:40)!';
    expect(markupToEditorHtml(markup)).toContain(`a &lt; b &amp; &quot;c&quot;<br>${ana} ${team}<br><br>${general}!`);
    expect(editorHtmlToMarkup(markupToEditorHtml(markup)).body).toBe(markup);
  });

  it('the editor shows the current name of a mentioned channel, and hides the name of a private channel', () => {
    setChannelResolver((id) => (id === 40 ? { name: 'news', archived: false } : null));
    // The resolver returns null for 41, so the remembered entry decides. Only the label hides the
    // name: `data-value` keeps the "x" from the markup.
    rememberMentionChannels([{ id: 41, name: null, isPrivate: true, archived: false }]);
    const html = markupToEditorHtml('#[general](channel:40)#[x](channel:41)');
    expect(html).toContain('data-value="news" data-label="#news"');
    expect(html).toContain('data-value="x" data-label="private channel"');
  });

  it('recognizes a mention by an ID or another word that is listed in `mentionTags`', () => {
    const tag = (id: string, mentionName: string) => ({ id, mentionName, mentionUserName: id });
    const tags = { 12: tag('12', 'Ana'), joe: tag('9', 'Joe') };
    expect(mentionMarkupToEditorHtml('@12 @joe @nobody #[general](channel:40) @[Team](group:7)', tags, 'joe')).toBe(
      `${ana} ${mentionPillHtml({ key: 'joe', id: '9', name: 'Joe', self: true })} @nobody ${general} ${team}&nbsp;`,
    );
  });
});

describe('a stored message in the editor', () => {
  // Derives all fields of a stored message from one markup, as `messageToEditorHtml` expects them.
  const record = (markup: string) => {
    const { body: message, mentionTags } = splitMentionTags(markup);
    return { message, mentionTags, bodyWithGroups: bodyWithGroups(markup) };
  };

  it.each([
    ['with a group, a user and @here', '@Team @[Team](group:7) @[Ana](mention:12) @here'],
    ['with names that are stored with HTML entities', '@[R&amp;D](group:8) @[Pat O&#39;Neil](mention:5)!'],
    ['with a user, but no group', '@[Pat O&#39;Neil](mention:5) &lt;b&gt;'],
    [
      'with a mention inside formatting, and one with a letter after it',
      '_thanks @[Ana](mention:12)_ for @[Ben](mention:1)s plan',
    ],
  ])('does not change a message %s when it is opened in the editor and saved', (_name, markup) => {
    // Entities are decoded when the message is opened, so the saved text contains "R&D" where the
    // stored one had "R&amp;D".
    const written = markup.replace(/&amp;/g, '&').replace(/&#39;/g, "'").replace('&lt;', '<').replace('&gt;', '>');
    expect(editorHtmlToMarkup(messageToEditorHtml(record(markup))).body).toBe(written);
  });

  it('opens an edited message with its new text, even if `bodyWithGroups` still contains the old text', () => {
    // The old text no longer matches `message`, so `bodyWithGroups` is ignored and the group
    // doesn't reappear.
    const edited = { ...record('@[Team](group:7) at nine'), message: 'at ten' };
    expect(messageToEditorHtml(edited)).toBe('at ten');
  });
});

it('removes brackets and line breaks from a channel’s name, because they would end the markup of its mention', () => {
  // "]", the line break and "[" each become a space, hence three spaces between "a" and "b". The
  // outer spaces are trimmed. A missing name gets a fixed substitute.
  expect([makeChannelMention(4, ' a]\n[b '), makeChannelMention(4, null)]).toEqual([
    '#[a   b](channel:4)',
    '#[private-channel](channel:4)',
  ]);
});
