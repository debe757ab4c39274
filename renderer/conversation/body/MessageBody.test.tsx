// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { classifyMessageText, messagePatternsOf } from '../../foundation/messageText/messageClassifier';
import { platform } from '../../foundation/platform/platform';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { processorTime } from '../../foundation/testing/processorTime';
import type { Attachment, Message } from '../../server/chatAdapters/records';
import { toMessage } from '../../server/chatAdapters/toMessage';
import { splitLongText } from './content';
import { preloadDriveCard } from './DriveMessageCard';
import { MessageBody } from './MessageBody';
import { preloadMarkdown } from './markdown/markdownLibrary';

/**
 * The same domain goes to the classifier and to the component, so both agree on which links are
 * the company's own.
 */
const domain = 'acme.example.com';
/**
 * Prevents the default action as a real handler would, so a click in these tests doesn't make the
 * page navigate. The tests read the address from its first argument.
 */
const openUrl = vi.fn((_address: string, event: { preventDefault: () => void }) => event.preventDefault());

/**
 * The empty attachment has no ID, so a message takes the path for texts and cards unless a test
 * adds files. A caption also needs the type 'U'.
 */
const fields = { id: 'm', createdAt: Date.now(), msgType: 'U', isSystemMsg: false, attachment: {}, attachments: [] };
const mentionTags = { 5: { id: '5', mentionUserName: '5', mentionName: 'Ann *Lee*' } };

/**
 * Each call draws on a new page by default. Pass the same `show` twice to change the message
 * inside an existing page, as the test for changed texts does.
 */
async function draw(text: string, more: Partial<Message> = {}, show = pageForTest()) {
  const message = { ...fields, message: text, ...more } as Message;
  await show(
    <main>
      <MessageBody
        {...classifyMessageText(text, messagePatternsOf(domain))}
        message={message}
        mentionTagsObj={mentionTags}
        domain={domain}
        currentUser={{ id: 5 }}
        openUrl={openUrl}
        onDownloadAttachment={() => {}}
      />
    </main>,
  );
  // A test can draw several messages, so the last `main` is taken, which is the one just drawn.
  return [...document.querySelectorAll('main')].at(-1) as HTMLElement;
}

/**
 * The async `act` lets React finish the updates that the click causes, including those after a
 * resolved promise, before the test goes on.
 */
const click = (element: Element | null | undefined) => act(async () => (element as HTMLElement).click());

// `openUrl` is shared by the tests, so without clearing it `mock.calls[0]` could be a click from
// an earlier test. The Markdown library is awaited here so that the tests needn't wait for it to
// load.
beforeEach(async () => {
  vi.clearAllMocks();
  store.dispatch({ type: 'navigation/resetStates' });
  await preloadMarkdown();
});

it.each([
  '&lt;img src=x onerror=alert(1)&gt; &amp;lt;b&amp;gt;',
  '**a** &lt;img src=x onerror=alert(1)&gt; &lt;script&gt;alert(1)&lt;/script&gt;',
  '[x](javascript:alert(1)) ![y](javascript:alert(1)) [z](data:text/html,x)',
  '- [x](vbscript:a)\n  - &lt;iframe src=x&gt;',
])('a message cannot run a script, embed a page or contain an unsafe link: %s', async (text) => {
  const page = await draw(text);
  // The texts arrive with escaped characters, which the component decodes before drawing. So this
  // checks that the decoded `<img …>` ends up as text and not as an element.
  expect(page.querySelector('script, iframe, [onerror], img[src], a[href]')).toBeNull();
  // An empty page would pass the check above, so some of the text must be visible too.
  expect(page.textContent).toMatch(/<img|<script|x|iframe/);
});

it.each(['Hello 😀', '**Hello** 😀'])(
  'draws a changed text in a new element, because changing the old element can be slow: %s',
  async (text) => {
    const show = pageForTest();
    // An empty text is drawn first, and its element is kept to see what becomes of it when the
    // text changes.
    const before = (await draw('', {}, show)).querySelector('[dir="auto"]');
    const page = await draw(text, {}, show);
    // The old element must have left the document. If React had reused it for the new text,
    // `isConnected` would still be true.
    expect([page.textContent, before?.isConnected]).toEqual(['Hello 😀', false]);
  },
);

it.each([
  ['lists', '- '],
  ['quotes', '> '],
  ['numbered lists', '1. '],
  ['lists and quotes', '> - '],
])(
  'shows the text of deeply nested %s without formatting, because rendering it could exceed the stack',
  async (_kind, mark) => {
    // Fills almost 4000 characters with marks: "- " is repeated 1995 times, which gives 3994
    // characters with the word at the end, and "> - " 997 times.
    const text = `${mark.repeat(Math.floor(3990 / mark.length))}deep`;
    const page = await draw(text);
    expect(page.textContent).toBe(text);
    expect(page.querySelector('li, blockquote')).toBeNull();
    // Three levels are still formatted, so it is the depth that turns formatting off and not the
    // kind of mark.
    expect((await draw(`${mark.repeat(3)}_a_ **b**`)).querySelector('li, blockquote')).not.toBeNull();
  },
);

/** The second text begins with "- - ", so it is rendered by the markdown library, which finds links in its own way. */
it.each(['', '- - '])(
  'in a text that begins with %j, a link does not include the quotation marks or brackets around it',
  async (mark) => {
    // The brackets around the second address must stay outside the link, but the pair in `c_(d)`
    // belongs to the address and must stay inside.
    const page = await draw(`${mark}“https://a.example/b” (see https://a.example/c_(d)) "https://a.example/e"`);
    const links = [...page.querySelectorAll('a')].map((link) => [link.textContent, link.getAttribute('href')]);
    const addresses = ['b', 'c_(d)', 'e'].map((path) => `https://a.example/${path}`);
    // Compares both the visible text and the target, since a link could look right and still lead
    // to an address with a stray quotation mark.
    expect(links).toEqual(addresses.map((address) => [address, address]));
  },
);

it('users can click links and email addresses that are in italics', async () => {
  // Underscores may occur in addresses, so the closing one has to be read as the end of the
  // italics and not as part of the link.
  const page = await draw('_See https://a.example/b_ or write to _x@a.example_');
  const addresses = [...page.querySelectorAll('em a')].map((link) => link.getAttribute('href'));
  expect(addresses).toEqual(['https://a.example/b', 'mailto:x@a.example']);
});

it('a click on a footnote number scrolls to the note in the same message', async () => {
  // Both messages use the same footnote label. If the target were looked up by label in the whole
  // document, a click in the second message could find the note of the first.
  const texts = ['**Other**[^1]\n\n[^1]: No', '**This**[^1]\n\n[^1]: Yes'];
  const shown = vi.fn();
  Element.prototype.scrollIntoView = function show() {
    shown(this.textContent);
  };
  const [, page] = [await draw(texts[0] ?? ''), await draw(texts[1] ?? '')];
  const event = new MouseEvent('click', { bubbles: true, cancelable: true });
  await act(async () => void page?.querySelector('sup a')?.dispatchEvent(event));
  // The default action must be prevented as well, or the click would also change the address of
  // the page.
  expect([event.defaultPrevented, shown.mock.calls[0]?.[0]]).toEqual([true, expect.stringContaining('Yes')]);
});

it('shows only the beginning of an extremely long text', async () => {
  // Makes 1,200,000 characters, 6 for each repetition, and passes them through `toMessage` as a
  // record with server field names.
  const { message = '' } = toMessage({ id: 1, room_id: 2, body: '**a** '.repeat(200_000) }) ?? {};
  const page = await draw(message);
  // The asterisks are still visible, so the shortened text is shown without formatting, and the
  // ellipsis marks the cut.
  expect(page.textContent).toMatch(/^\*\*a\*\* .*…$/);
});

it('opens links to the company’s own pages in the app, and all other links in the browser', async () => {
  const openOutside = vi.spyOn(platform.shell, 'openExternal').mockResolvedValue();
  // The second address contains `&amp;`, which must be decoded exactly once. The browser is then
  // expected to get `x=1&y=2`.
  const page = await draw(`https://${domain}/apps/chat/rooms/5 https://b.example/?x=1&amp;y=2`);
  const [inside, outside] = page.querySelectorAll('a');
  await click(inside);
  expect(openUrl.mock.calls[0]?.[0]).toBe(`https://${domain}/apps/chat/rooms/5`);
  await click(outside);
  expect(openOutside.mock.calls).toEqual([['https://b.example/?x=1&y=2']]);
  expect(outside?.rel).toBe('noopener noreferrer');
});

it.each([
  ['Https://b.example/x', 'Https://b.example/x'],
  ['see www.b.example', 'https://www.b.example'],
])('adds https:// to the link in %j only if it is missing', async (text, href) => {
  // The scheme is recognized in spite of its capital letter, and the address keeps its spelling.
  expect((await draw(text)).querySelector('a')?.getAttribute('href')).toBe(href);
});

it.each(['hello @5 and @6', '**hello** @5 and @6', 'a\n- - hello @5 and @6'])(
  'in %j, shows the name of a mentioned person even if it contains asterisks',
  async (text) => {
    const page = await draw(text);
    const [label, ...more] = page.querySelectorAll('.mention-label');
    // The label is marked as the reader's own although the current user's ID is the number 5 and
    // the tag holds the string '5'. No second label may exist, because 6 has no tag.
    expect([label?.textContent, label?.classList.contains('self-label'), more.length]).toEqual(['@Ann *Lee*', true, 0]);
    expect(page.textContent).toContain('and @6');
  },
);

it('shows mentions inside code as plain text', async () => {
  // The markup is replaced by readable names even in code, but the asterisks of the name stay, and
  // the channel shows the name from its brackets.
  expect((await draw('`@5 #[x](channel:4)`')).querySelector('code')?.textContent).toBe('@Ann *Lee* #x');
  expect((await draw('| a |\n|---|\n| `@5` |')).querySelector('code')?.textContent).toBe('@Ann *Lee*');
  // An indented line is code too.
  expect((await draw('**a**\n\n    @5 x')).querySelector('code')?.textContent).toBe('@Ann *Lee* x\n');
});

it('a mention of a channel shows its current name and links to the channel', async () => {
  // Only channel 4 is put into the store. The name in the store must win over "old name" in the
  // message, while channel 7 falls back to the name in its own markup.
  store.dispatch(addChats({ G4: { id: 'G4', teamId: 4, isChannel: true, name: 'new name' } } as never));
  const page = await draw('see #[old name](channel:4), #[private-channel](channel:6) and #[gone](channel:7)');
  // The name `private-channel` is shown as words without a number sign. The second space before
  // them belongs to that label.
  expect(page.textContent).toBe('see #new name,  private channel and #gone');
  await click(page.querySelector('a'));
  expect(openUrl.mock.calls[0]?.[0]).toBe(`https://${domain}/apps/chat/rooms/4`);
});

it('shows a link to a call as an invitation, and after an hour only says when the call started', async () => {
  const call = `https://${domain}/msc/4`;
  const page = await draw(`**now** ${call}`);
  // A text with a call link isn't treated as Markdown, so the asterisks around "now" remain.
  expect(page.textContent).toContain('**now**');
  await click(page.querySelector('a'));
  expect(openUrl.mock.calls[0]?.[0]).toBe(call);
  // An hour is 3,600,000 milliseconds, so this message is 100 seconds past the limit.
  const over = await draw(call, { createdAt: Date.now() - 3_700_000 });
  expect(over.textContent).toMatch(/^Call started at \d/);
  expect(over.querySelector('a')).toBeNull();
});

const image = (id: number, more: Partial<Attachment> = {}) =>
  ({
    id,
    name: `${id}.png`,
    contentType: 'image/png',
    downloadUrl: `https://b.example/${id}.png`,
    ...more,
  }) as Attachment;

it('a message with several images shows them in a grid, and a link to a call as a normal link instead of an invitation', async () => {
  // Five images and one text file. Only the images count for the grid, and the file is listed
  // below it.
  const attachments = [image(1), image(2), image(3), image(4), image(5), image(6, { contentType: 'text/plain' })];
  const page = await draw(`https://${domain}/msc/4 @5`, { attachment: attachments[0], attachments });
  // The grid has four tiles for five images, so one image is left over and is counted on the last
  // tile.
  expect(page.querySelectorAll('[data-tiles="4"] > *')).toHaveLength(4);
  // The text is "+1", which is hidden from screen readers, directly followed by the spoken "1 more
  // image". The end of the pattern makes sure that the singular is used.
  expect(page.textContent).toMatch(/\+11 more image(?!s)/);
  expect(page.textContent).toContain('Download all');
  expect(page.querySelector('a')?.textContent).toBe(`https://${domain}/msc/4`);
  const single = await draw('', {
    attachment: image(1),
    attachments: [image(1), image(6, { contentType: 'a/b' })],
  });
  // Two files of which only one is an image don't make a grid.
  expect(single.querySelector('[data-tiles]')).toBeNull();
});

it('splits a long right-to-left text into parts, because the browser would take seconds to lay it out in one piece', async () => {
  // Five characters repeated 7800 times make 39,000.
  const text = 'שלום '.repeat(7800);
  const page = await draw(text);
  const parts = [...(page.querySelector('[dir="auto"]')?.childNodes ?? [])].map((node) => node.textContent?.length);
  // Joined together, the parts must give the exact text, so no space may get lost where it is
  // split.
  expect(page.textContent).toBe(text);
  expect(Math.max(...parts.map(Number))).toBeLessThan(1100);
});

it.each(['aא', 'бא', 'a\ufe8e'])(
  'splits a long text into parts on separate lines if its writing direction changes thousands of times: %s',
  async (turn) => {
    // Each pair has one left-to-right and one right-to-left letter, so the direction changes at
    // every one of the 39,000 characters. There are no spaces at which the text could be split.
    const text = turn.repeat(19_500);
    const page = await draw(text);
    const parts = [...page.querySelectorAll<HTMLElement>('[dir="auto"] > span')];
    expect(parts.map(({ textContent }) => textContent).join('')).toBe(text);
    expect(Math.max(...parts.map(({ textContent }) => textContent?.length ?? 0))).toBeLessThan(1300);
  },
);

it('splits a thousand texts into parts within 300 milliseconds', () => {
  // Each text has 995 characters, so this measures the cost of many ordinary messages and not of a
  // single huge one.
  const texts = Array.from({ length: 1000 }, () => 'word '.repeat(199));
  expect(processorTime(() => texts.forEach((text) => void splitLongText(text)))).toBeLessThan(300);
});

it('shows a card for a plan shared from another app, and a system message as unformatted text', async () => {
  const url = `https://${domain}/plans/4`;
  const sharedRecordTag = { app: 'plans', label: 'plan', title: 'The plan', url };
  const page = await draw(`read **this**\n${url}`, { sharedRecordTag });
  // The link has gone from the text because the card's button replaces it, and the words before it
  // are formatted as a note.
  expect(page.textContent).toBe('read thisDadizi · PlanThe planOpen');
  expect((await draw('**Ann** joined', { isSystemMsg: true })).textContent).toBe('**Ann** joined');
});

it.each([
  ['replaces the name and the link', 'Plan.pdf\n\nURL', {}, ''],
  ['is shown with the comment of the sender', 'Plan.pdf\n\nread **this**\n\nURL', {}, 'read this'],
  ['leaves any other text visible', 'see URL', {}, `see https://${domain}/apps/drive/drives/2/items/4`],
  ['is missing for a link to another file', 'see URL', { id: '5' }, null],
])('the card of a Drive file %s', async (_name, text, file, expected) => {
  // The card is loaded on demand and shows nothing until then, so it has to be there before the
  // page is read.
  await preloadDriveCard();
  const url = `https://${domain}/apps/drive/drives/2/items/4`;
  // The card appears only if these IDs match those in the link. The last case changes the file to
  // 5 while the link still leads to 4.
  const driveFile = { id: '4', drive_id: '2', name: 'Plan.pdf', byte_size: 2048, content_type: null, ...file };
  const page = await draw(text.replace('URL', url), { driveFile });
  const card = page.querySelector('[data-testid="drive-chat-card"]');
  const words = 'Plan.pdfDrive · 2 KBOpen in DriveAccess is checked when you open the file.';
  if (expected === null) return expect(card).toBeNull();
  // The text before the card must be exactly the expected one. In the first case that is nothing,
  // since the name and the link are both left out.
  expect([page.textContent, card?.textContent]).toEqual([expected + words, words]);
  await click(card?.querySelector('button'));
  expect(openUrl.mock.lastCall?.[0]).toBe(url);
  // While the body is masked, the same message must not offer a button for opening the file.
  expect((await draw(text.replace('URL', url), { driveFile, bodyMasked: true })).querySelector('button')).toBeNull();
});

it('a phone number opens a menu for calling or copying it, and gets the keyboard focus back when the menu closes', async () => {
  const copy = vi.spyOn(platform.clipboard, 'writeText').mockResolvedValue();
  const page = await draw('call +1 415 555 0100');
  const number = page.querySelector<HTMLElement>('[data-detected="phone"]');
  // jsdom doesn't move the focus on `click()`, so the number is focused first. Otherwise there
  // would be no focus to give back at the end.
  number?.focus();
  await click(number);
  // Searches the whole document, so the entries are found even if the menu is drawn outside the
  // message.
  const entries = [...document.querySelectorAll<HTMLElement>('[role="menuitem"]')];
  expect(entries.map(({ textContent }) => textContent)).toEqual(['Call', 'Copy number']);
  await click(entries[1]);
  expect(copy).toHaveBeenCalledWith('+1 415 555 0100');
  expect(document.querySelector('[role="menu"]')).toBeNull();
  expect(document.activeElement).toBe(number);
});
