// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { Conf } from '../../foundation/config/Conf';
import { store } from '../../foundation/store/store';
import * as toast from '../../foundation/utils/showToast';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { artifactsReady, meetingPushed } from '../aiNotepadSlice';
import { selectNoteHtml } from '../notepadSelectors';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { aNote } from '../testRecords';
import { addMessageToNoteAsync } from './addMessageToNoteAsync';
import { type MessageNoteSource, messageToNoteContent } from './messageToNoteContent';
import { saveMessageToNotepadAsync } from './saveMessageToNotepadAsync';

/**
 * The tests dispatch to the app's real store and replace just the service calls, the toast and the
 * config with spies. What one test puts into the store can therefore be seen by a later one, which
 * is why the notes below have different ids.
 */
const { dispatch, getState } = store;
const source: MessageNoteSource = { text: 'Bring the tent', authorName: 'Ann' };
/**
 * Hands over `when` itself, so the default value that formats `sentAt` isn't computed and the
 * byline doesn't depend on a clock or time zone.
 */
const contentOf = (fields: Partial<MessageNoteSource>, when = '') =>
  messageToNoteContent({ ...source, ...fields }, when);

beforeEach(() => {
  // Has to come before the toast spy, which it would otherwise remove. It also drops the calls
  // counted in the previous test.
  vi.restoreAllMocks();
  vi.spyOn(toast, 'showToast').mockReturnValue('');
  dispatch({ type: 'navigation/resetStates' });
  // The session ID "t" is the token that the test of `updateMeetingNotes` below expects as first
  // argument.
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
});

// The rows cover the four forms of the byline: with and without a room, each with and without a
// time. The spaces around " Fair " are trimmed, and a blank author name is replaced by "Someone".
it.each([
  ['Ann', {}, ''],
  ['Ann · noon', {}, 'noon'],
  ['Ann in Fair · noon', { roomName: ' Fair ' }, 'noon'],
  ['Ann in Fair', { roomName: 'Fair' }, ''],
  ['Someone', { authorName: ' ' }, ''],
])('a note from a chat message shows "%s" above the quoted message', (byline, fields, when) => {
  // The byline goes into the pattern unescaped. A new row with a character such as "(" or "?"
  // would need escaping first.
  expect(contentOf(fields, when).html).toMatch(`<p><strong>${byline}</strong></p><blockquote>`);
});

it('a note from a chat message shows the time in the user’s time zone', () => {
  // The argument is evaluated before `mockReturnValue` takes effect, so the inner `Conf.Get()`
  // still returns the real config. The mock is a copy of it with two fields replaced.
  vi.spyOn(Conf, 'Get').mockReturnValue({ ...Conf.Get(), UserTimeZone: 'Etc/UTC', TimeFormat: '' } as never);
  // Leaves out the second argument, so that `whenSent` formats the time here.
  const { text } = messageToNoteContent({ ...source, sentAt: Date.parse('2026-06-02T15:04:00Z') });
  expect(text).toBe('Ann · Jun 2, 2026 3:04 PM\nBring the tent');
});

it('a note from a chat message has the first words of the message as its title', () => {
  expect(contentOf({ text: '\n  First \nsecond' }).title).toBe('First');
  // The text has 103 characters. The first 79 end with the complete 16th "word", but the cut goes
  // back to the last space, at index 74, so 15 words remain. A cut at a space is allowed because
  // 74 is more than 40.
  const long = contentOf({ text: `${'word '.repeat(20)}end` }).title;
  expect(long).toBe(`${'word '.repeat(15).trim()}…`);
  // Without a space to cut at, 79 characters and the ellipsis make exactly the 80 that a title may
  // have.
  expect(contentOf({ text: 'x'.repeat(120) }).title).toBe(`${'x'.repeat(79)}…`);
  // A message without text takes the name of its attachment as title, and the author's name only
  // if there is no attachment either.
  expect(contentOf({ text: '', attachmentName: 'plan.pdf' }).title).toBe('plan.pdf');
  expect(contentOf({ text: '' }).title).toBe('Message from Ann');
});

it('a note from a chat message quotes each line, and shows HTML in the message as plain text', () => {
  // Each "\r\n" counts as one line break, so the text has three lines. The empty one in the middle
  // becomes a quote with `<br>`.
  const { html } = contentOf({ text: 'a < b\r\n\r\n"&"', attachmentName: 'x&y', link: 'https://s/?a="b' });
  expect(html).toContain(
    '<blockquote>a &lt; b</blockquote><blockquote><br></blockquote><blockquote>&quot;&amp;&quot;</blockquote>',
  );
  expect(html).toContain('<p>Attachment: x&amp;y</p><p><a href="https://s/?a=&quot;b">');
  expect(contentOf({ link: 'javascript:alert(1)' }).html).not.toContain('<a');
});

it('the title of a note from a formatted message contains no Markdown', () => {
  // The lone asterisk in "5*3=15" has no partner and stays. The "&" isn't escaped, because a title
  // is plain text and not HTML.
  expect(contentOf({ text: '- **Two** _tents_ & 5*3=15' }).title).toBe('Two tents & 5*3=15');
});

// The rows check the cases in which patterns meet: formatting nested in a link label inside bold
// text, underscores within an address, and a label that is itself an address and must not become a
// link inside a link. Code loses its backticks, but the "**" in it stays.
it.each([
  ['- **Price:** 5*3=15', '- <strong>Price:</strong> 5*3=15'],
  [
    '**See [the _new_ shop](https://a.example/?b="_c_)**',
    '<strong>See <a href="https://a.example/?b=&quot;_c_">the <em>new</em> shop</a></strong>',
  ],
  ['(https://a.example/_b_). 5', '(<a href="https://a.example/_b_">https://a.example/_b_</a>). 5'],
  ['[https://a.example/b…](https://a.example/bc)', '<a href="https://a.example/bc">https://a.example/b…</a>'],
  ['~~€20~~ `2**10` __init__.py', '<s>€20</s> 2**10 __init__.py'],
])('a note from the message "%s" keeps its formatting', (text, html) => {
  expect(contentOf({ text }).html).toContain(`<blockquote>${html}</blockquote>`);
});

it('a note from a message with code keeps the underscores of the code', () => {
  // The closing fence switches code off again, so `__Important__` on the line after it becomes
  // bold while `__init__` stays as typed.
  const { html } = contentOf({ text: '```\ndef __init__(self):\n```\n__Important__' });
  expect(html).toContain('<blockquote>def __init__(self):</blockquote>');
  expect(html).toContain('<strong>Important</strong>');
});

it('shows that a chat message is saved before sending the formatting of its note', async () => {
  const made = aNote(8, { has_ai_lifecycle: false, notes_html: '<p>Ann</p>' });
  vi.spyOn(service, 'createQuickNote').mockResolvedValue(made);
  vi.spyOn(service, 'getMeeting').mockResolvedValue(made);
  const format = vi.spyOn(service, 'updateMeetingNotes').mockResolvedValue(undefined);
  await dispatch(saveMessageToNotepadAsync(source));
  expect(format).toHaveBeenCalledWith('t', '8', expect.stringContaining('<strong>Ann'));
  // `save` shows the toast as soon as the note exists and only then sends the HTML, so a slow or
  // failed second request doesn't delay the confirmation.
  expect(vi.mocked(toast.showToast)).toHaveBeenCalledBefore(format);
});

it('creates only one note if the user saves a chat message again before the server has responded', async () => {
  // The promise never settles, so the first save is still running when the next ones start. Saves
  // are joined by the JSON of the source: the two equal copies share one request, and the message
  // with another text makes the second.
  const create = vi.spyOn(service, 'createQuickNote').mockReturnValue(new Promise(() => {}));
  void dispatch(saveMessageToNotepadAsync({ ...source }));
  void dispatch(saveMessageToNotepadAsync({ ...source }));
  void dispatch(saveMessageToNotepadAsync({ ...source, text: 'Another message' }));
  expect(create).toHaveBeenCalledTimes(2);
});

it('loads the text of a note before adding a chat message to it', async () => {
  // Replies with the HTML that was sent, as if the server had saved it unchanged.
  vi.spyOn(service, 'updateMeetingNotes').mockImplementation(async (_token, id, html) => ({
    meeting_id: id,
    notes: '',
    notes_html: html,
    status: 'completed',
    saved_at: new Date().toISOString(),
  }));
  const whole = aNote(5, { title: 'Trip', has_ai_lifecycle: false, notes_html: '<p>Old words</p>' });
  const read = vi.spyOn(service, 'getMeeting').mockResolvedValue(whole);
  // Notes in the list have no text, so it has to be loaded first.
  dispatch(meetingPushed({ meeting: { ...whole, notes_html: null }, created: false }));

  dispatch(navigationSliceActions.setOnlineStatus(false));
  expect(await dispatch(addMessageToNoteAsync(5, source))).toBe(false);
  expect(toast.showToast).toHaveBeenLastCalledWith('notepad_add_needs_connection', 'error');
  // While offline, the function gives up before it asks the server for the text.
  expect(read).not.toHaveBeenCalled();

  dispatch(navigationSliceActions.setOnlineStatus(true));
  expect(await dispatch(addMessageToNoteAsync(5, source))).toBe(true);
  // The old text comes first, then an empty paragraph that separates it from the byline of the
  // added message.
  expect(selectNoteHtml(getState(), 5)).toMatch(/^<p>Old words<\/p><p><br><\/p><p><strong>Ann/);
  expect(toast.showToast).toHaveBeenLastCalledWith('Added to “Trip”', 'success', expect.anything());
});

it.each([null, 403])(
  'when a chat message is added to an AI note, a toast says whether that worked (error from the server: %s)',
  async (refusal) => {
    const outline = { version: 1, blocks: [] };
    // Gives each run its own note: ID 6 when the save works, and 403, the same number as the
    // status, when it is refused.
    const meeting = aNote(refusal ?? 6, { title: 'Trip', notes_html: '' });
    vi.spyOn(service, 'getMeeting').mockResolvedValue(meeting);
    vi.spyOn(service, 'createQuickNote').mockResolvedValue(aNote(7));
    const save = vi.spyOn(service, 'updateMeetingNotes').mockResolvedValue(undefined);
    // Rejects only the first save. A later one would succeed.
    if (refusal) save.mockRejectedValueOnce(new AiNotepadApiError('forbidden', 'no', { status: refusal }));
    const reread = vi.spyOn(service, 'getArtifacts').mockResolvedValue(undefined);
    dispatch(meetingPushed({ meeting, created: false }));
    dispatch(artifactsReady({ meetingId: meeting.id, summary: null, decisions: [], risks: [], themes: [], outline }));
    // The result is true even when the server refuses the text, so the toast is what tells the
    // user about the failure.
    expect(await dispatch(addMessageToNoteAsync(meeting.id, source))).toBe(true);
    const told = vi.mocked(toast.showToast).mock.calls.map(([text]) => text);
    // Compares the whole list of toasts, so a success message shown before or after the error
    // would fail the test.
    expect(told).toEqual([expect.stringMatching(refusal ? /couldn't be saved to/ : /^Added to/)]);
    // The artifacts are read again after a successful save, but not after a refused one.
    expect(reread).toHaveBeenCalledTimes(refusal ? 0 : 1);
  },
);
