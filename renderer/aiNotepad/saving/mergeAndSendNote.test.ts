// @vitest-environment jsdom
import { expect, it, onTestFinished, vi } from 'vitest';
import { HOUR_MS } from '../../../common/durations';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { aNote } from '../testRecords';
import { mergeAndSendNote } from './mergeAndSendNote';
import type { UnconfirmedText } from './UnconfirmedText';

/**
 * Describes a text that was sent while online, unless fields say otherwise. Since both texts are
 * wrapped in one paragraph, "</p><p>" inside an argument starts a new line.
 */
const change = (base: string, html: string, fields: Partial<UnconfirmedText> = {}): UnconfirmedText => ({
  base: `<p>${base}</p>`,
  html: `<p>${html}</p>`,
  offline: false,
  sent: true,
  ...fields,
});

// In these rows, the server lacks something from an earlier change, but the later ones explain
// why: "old words" is missing because the user replaced it. An outcome of "there" means that
// nothing needs to be sent. In the last row, the first sending and six restorations make seven,
// after which the colleague's removal is accepted.
it.each([
  [
    'was replaced right after it was sent',
    [change('', 'old words'), change('old words', 'three quite new')],
    'three quite new',
  ],
  [
    'was corrected right after it was sent',
    [change('', 'one too'), change('one too', 'one two three four')],
    'one two three four',
  ],
  ['was deleted right after it was sent', [change('', 'old words'), change('old words', '')], 'theirs'],
  [
    'has arrived together with the next one, but no response has',
    [
      change('Tent</p><p>Eggs', 'Milk</p><p>Eggs', { sent: false, isTried: true }),
      change('Milk</p><p>Eggs', 'Milk</p><p>Tent today</p><p>Eggs', { sent: false, isTried: true }),
    ],
    'Milk</p><p>Tent today</p><p>Eggs',
  ],
  ['was sent seven times, because a colleague has always removed it', [change('a', 'mine', { restored: 6 })], 'theirs'],
])('does not send a text again if it %s', async (_name, texts, server) => {
  vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5, { notes_html: `<p>${server}</p>` }));
  // No result is given for saving, since a call would already fail the test.
  const save = vi.spyOn(service, 'updateMeetingNotes');
  expect(await mergeAndSendNote('t', 5, texts)).toMatchObject({ kind: 'there', text: `<p>${server}</p>` });
  expect(save).not.toHaveBeenCalled();
});

// The counterpart to the row with seven sendings: two restorations make three sendings so far,
// which is still few enough to try again. The user's line goes below the colleague's.
it('sends new words again if a colleague who is writing too has overwritten them three times', async () => {
  vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5, { notes_html: '<p>theirs</p>' }));
  vi.spyOn(service, 'updateMeetingNotes').mockResolvedValue(undefined);
  const text = change('', 'mine', { restored: 2 });
  expect(await mergeAndSendNote('t', 5, [text])).toMatchObject({ kind: 'sent', text: '<p>theirs</p><p>mine</p>' });
});

// Rows hold the user's two successive texts, the server's text and the merged one. In the last
// row, only "too" has to become "two". In the others, the final wording is added once, and the
// outdated wording must not come back.
it.each([
  ['has lost both the text and its correction', ['one too', 'one two'], 'theirs', 'theirs</p><p>one two'],
  ['has lost both the text and its replacement', ['old words', 'new'], 'theirs', 'theirs new'],
  ['has only the uncorrected text', ['one too', 'one two'], 'theirs one too', 'theirs one two'],
])(
  'when a sent text was corrected, sends the corrected text again if the server %s',
  async (_name, [first = '', second = ''], server, joined) => {
    vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5, { notes_html: `<p>${server}</p>` }));
    vi.spyOn(service, 'updateMeetingNotes').mockResolvedValue(undefined);
    // The second change starts from the result of the first, as keepDrafts builds them, so the two
    // form a chain.
    const texts = [change('', first), change(first, second)];
    expect(await mergeAndSendNote('t', 5, texts)).toMatchObject({ kind: 'sent', text: `<p>${joined}</p>` });
  },
);

it('does not double words if a colleague deletes a word before them while the user writes on in the next line', async () => {
  vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5, { notes_html: '<p>Buy tents today</p><p>Milk</p>' }));
  vi.spyOn(service, 'updateMeetingNotes').mockResolvedValue(undefined);
  // The first change adds "old"'s neighbours "tents today" and the line "Milk", and the second
  // adds "and honey cake". The server has the first without "old". If that were taken for a lost
  // change, "tents today" would be inserted again.
  const texts = ['Buy old', 'Buy old tents today</p><p>Milk', 'Buy old tents today</p><p>Milk and honey cake'] as const;
  const changes = [change(texts[0], texts[1]), change(texts[1], texts[2])];
  const text = '<p>Buy tents today</p><p>Milk and honey cake</p>';
  expect(await mergeAndSendNote('t', 5, changes)).toMatchObject({ kind: 'sent', text });
});

// Both rows start from a server that has the sent change "one two". Only the extra word "theirs"
// differs, and it decides whether the offline text is merged or set apart.
it.each([
  ['stays in its note if nobody else has changed it', 'one two', 'sent'],
  ['becomes a separate note if a colleague has changed the note', 'one two theirs', 'apart'],
])('text that was typed offline right after a save %s', async (_name, server, kind) => {
  vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5, { notes_html: `<p>${server}</p>` }));
  vi.spyOn(service, 'updateMeetingNotes').mockResolvedValue(undefined);
  const offline = change('one two', 'one two three', { offline: true, sent: false });
  expect(await mergeAndSendNote('t', 5, [change('one', 'one two'), offline])).toMatchObject({ kind });
});

it('does not double a heading that the user went on writing while the connection was lost', async () => {
  // Puts the heading between two lists. Before the heading was typed, both items were in one list,
  // so adding it also splits that list.
  const withHeading = (text: string) => `<ul><li>Tent</li></ul><h2>${text}</h2><ul><li>Milk</li></ul>`;
  vi.spyOn(service, 'getMeeting').mockResolvedValue(
    aNote(5, { notes_html: `${withHeading('Things to buy')}<p>theirs</p>` }),
  );
  vi.spyOn(service, 'updateMeetingNotes').mockResolvedValue(undefined);
  const typed = ['Things', 'Things to buy', 'Things to buy today'].map(withHeading);
  const texts = typed.map((html, at) => {
    // Only the first change has no predecessor, so it starts from the undivided list. The next
    // ones start from the text before them.
    const base = typed[at - 1] ?? '<ul><li>Tent</li><li>Milk</li></ul>';
    // The first two texts count as sent, and the third was tried without a known result. The
    // server has the second, so only "today" is new.
    return { base, html, offline: false, sent: at < 2, isTried: true };
  });
  expect(await mergeAndSendNote('t', 5, texts)).toMatchObject({ text: `${typed.at(-1)}<p>theirs</p>` });
});

// The number says how many changes, from the first on, were tried. The first text in each list is
// also what the server still has, so nothing has arrived.
it.each([
  ['replaced it since', 3, ['Milk', 'Milk</p><p>Eggs', 'Milk</p><p>Bread', 'Milk</p><p>Jam']],
  ['undone it since', 1, ['Milk</p><p>Tea', 'Milk</p><p>Milk</p><p>Tea', 'Milk</p><p>Tea', 'Jam</p><p>Tea']],
  ['repeated a line in it', 2, ['Milk</p><p>Tea', 'Milk</p><p>Tea</p><p>Tea', 'Tea</p><p>Tea']],
])(
  'text typed offline stays in its note if an earlier change never arrived, and the user has %s',
  async (_name, tried, typed) => {
    vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5, { notes_html: `<p>${typed[0]}</p>` }));
    vi.spyOn(service, 'updateMeetingNotes').mockResolvedValue(undefined);
    // After the slice, typed[at] is the text before html, which makes it the base. With tried at
    // 1, only the first change was tried. That first one was typed online, and those after it
    // offline.
    const texts = typed
      .slice(1)
      .map((html, at) => change(typed[at] ?? '', html, { sent: false, isTried: at < tried, offline: at > 0 }));
    // The server's text is still the one the user started from, so there is no colleague's change
    // that would call for a separate note, and the last typed text is sent as it is.
    expect(await mergeAndSendNote('t', 5, texts)).toMatchObject({ kind: 'sent', text: `<p>${typed.at(-1)}</p>` });
  },
);

it('sends text from a closed window again if another window of the same user has overwritten it', async () => {
  vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5, { notes_html: '<p>Plan</p><p>Milk</p>' }));
  vi.spyOn(service, 'updateMeetingNotes').mockResolvedValue(undefined);
  // Both changes start from "Plan" and neither builds on the other, which is how two windows
  // differ from one window with a chain of changes. "Bread" is therefore lost and not replaced by
  // "Milk", and it is added after it.
  const texts = ['Bread', 'Milk'].map((item) => change('Plan', `Plan</p><p>${item}`, { sent: false, isTried: true }));
  expect(await mergeAndSendNote('t', 5, texts)).toMatchObject({ text: '<p>Plan</p><p>Milk</p><p>Bread</p>' });
});

it('a line that the user has moved by cut and paste stays single if a colleague has restored the old line meanwhile', async () => {
  vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5, { notes_html: '<p>one</p><p>two</p><p>end theirs</p>' }));
  vi.spyOn(service, 'updateMeetingNotes').mockResolvedValue(undefined);
  // The cut is already sent, but the paste is not. The server has "one" in its old place again, so
  // simply inserting the pasted line would leave it there twice.
  const [cut, pasted] = ['two</p><p>end', 'two</p><p>one</p><p>end'];
  const texts = [change('one</p><p>two</p><p>end', cut), change(cut, pasted, { sent: false })];
  expect(await mergeAndSendNote('t', 5, texts)).toMatchObject({ text: `<p>${pasted} theirs</p>` });
});

/** Returns a note after `ms` milliseconds. */
const loadIn = (ms: number) => async () => {
  // Nothing is waited for: the faked clock is moved on during the request, so the caller measures
  // `ms` as the loading time.
  vi.setSystemTime(Date.now() + ms);
  return aNote(5, { notes_html: '<p>one</p>' });
};

it('keeps what the user has written on another device while this computer slept twice in the middle of a save', async () => {
  vi.useFakeTimers();
  // Runs even when an expectation fails, so later tests don't inherit the faked clock.
  onTestFinished(() => void vi.useRealTimers());
  const get = vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5, { notes_html: '<p>one phone</p>' }));
  // The first two loads seem to take an hour, above both limits in loadCurrentVersion, and return
  // a text without "phone". The third answers at once with the newer text. Merging into either of
  // the first two would remove "phone" on saving.
  get.mockImplementationOnce(loadIn(HOUR_MS)).mockImplementationOnce(loadIn(HOUR_MS));
  const save = vi.spyOn(service, 'updateMeetingNotes').mockResolvedValue(undefined);
  await mergeAndSendNote('t', 5, [change('one', 'one two', { sent: false })]);
  // The third argument of the save is the text. The order of the two added words is left open.
  expect(save.mock.lastCall?.[2]).toMatch(/phone/);
  expect(save.mock.lastCall?.[2]).toMatch(/two/);
});

it('loads a note only twice before a save if each response takes half a minute', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // The reset removes calls and prepared answers left by earlier tests, which would spoil the
  // count below. Thirty seconds exceed the 2000 ms allowed for the first load, but not the minute
  // allowed afterwards, so the second load is accepted.
  const get = vi.spyOn(service, 'getMeeting').mockReset().mockImplementation(loadIn(30_000));
  vi.spyOn(service, 'updateMeetingNotes').mockResolvedValue(undefined);
  await mergeAndSendNote('t', 5, [change('one', 'one two', { sent: false })]);
  expect(get).toHaveBeenCalledTimes(2);
});

it('keeps the user’s formatting of a note that the server has created from plain text', async () => {
  vi.spyOn(service, 'getMeeting').mockResolvedValue(
    aNote(5, { notes_html: '<h1>Office</h1><ol><li data-list="bullet">Red</li><li data-list="bullet">Blue</li></ol>' }),
  );
  vi.spyOn(service, 'updateMeetingNotes').mockResolvedValue(undefined);
  const html = '<h1>Office</h1><ul><li><strong>Red</strong></li><li>Blue</li></ul>';
  // The base and html are set directly because change would wrap them in a paragraph. The base has
  // the Markdown signs as plain text, while the server has real headings and lists with the same
  // words. The result must be exactly the user's html, with no line doubled and the bold kept.
  const text = { ...change('', ''), base: '<p># Office</p><p>- Red</p><p>- Blue</p>', html, sent: false };
  expect(await mergeAndSendNote('t', 5, [text])).toMatchObject({ kind: 'sent', text: html });
});

// Rows hold the part above the edited line before and after the colleague's addition, with the
// edited line between them. Some lines look like Markdown, but the server has not converted them
// here, so the addition is a real change and must survive.
it.each([
  [
    'an image above lines with Markdown',
    '<p>Agenda</p>',
    '<p>1. Budget</p>',
    '<p><img src="plan.png"></p><p>Agenda</p>',
  ],
  ['an image above a heading', '<h1>Agenda</h1>', '<p>1. Budget</p>', '<p><img src="plan.png"></p><h1>Agenda</h1>'],
  ['an empty line', '<p>Agenda</p>', '<p>Budget</p>', '<p>Agenda</p><p><br></p>'],
])('saving a note keeps what a colleague has added: %s', async (_what, above, line, aboveNow) => {
  vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5, { notes_html: aboveNow + line }));
  vi.spyOn(service, 'updateMeetingNotes').mockResolvedValue(undefined);
  // The user's own edit is in the line below, so both edits can be kept without touching each
  // other.
  const typed = line.replace('Budget', 'Budget, tents');
  const text = { ...change('', ''), base: above + line, html: above + typed, sent: false };
  expect(await mergeAndSendNote('t', 5, [text])).toMatchObject({ text: aboveNow + typed });
});

it('restores a line that a colleague has overwritten, even if the user has shortened it while no responses arrived', async () => {
  const load = vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5, { notes_html: '<p>Plan</p><p>Corn</p>' }));
  vi.spyOn(service, 'updateMeetingNotes').mockResolvedValue(undefined);
  const typed = ['Plan', 'Plan</p><p>Corn Rice', 'Plan</p><p>Corn', 'Plan</p><p>Corn</p><p>Tea'];
  // Gives three changes: "Corn Rice" is added, then shortened to "Corn", and then "Tea" is added.
  // The first two were tried without a known result, and the server turns out to have "Corn".
  const texts = typed.slice(1).map((html, at) => change(typed[at] ?? '', html, { sent: false, isTried: at < 2 }));
  const settled = await mergeAndSendNote('t', 5, texts);
  // The map is keyed by the change objects themselves, so the same objects must be used for the
  // lookup below. The empty map only serves the type, as this save is expected to be sent.
  const changes = settled.kind === 'sent' ? settled.changes : new Map();
  load.mockResolvedValue(aNote(5, { notes_html: '<p>Plan</p><p>theirs</p>' }));
  // Carries over what the first save noted about each change, then marks them as sent. Changes
  // without an entry stay as they were, because spreading undefined adds nothing.
  const sent = texts.map((text) => ({ ...text, ...changes.get(text), sent: true }));
  // By now "theirs" stands where "Corn" was. Both of the user's lines must return, in the order in
  // which they were typed.
  expect(await mergeAndSendNote('t', 5, sent)).toMatchObject({ text: expect.stringMatching(/Corn.*Tea/) });
});

it('keeps the lines of an answer together if the window in which they were typed was closed before they were sent', async () => {
  const [question, answer, more, next] = ['Who has the keys?', 'Tom', 'He is back at five', 'Who drives?'];
  vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5, { notes_html: `<p>${question}</p><p>${next}</p>` }));
  vi.spyOn(service, 'updateMeetingNotes').mockResolvedValue(undefined);
  const [one, two] = [`${question}</p><p>${answer}`, `${question}</p><p>${answer}</p><p>${more}`];
  // Neither change was sent or tried, and the second builds on the first. The server has gained a
  // question below, so both lines of the answer must land directly under the first question and
  // not be split by the new one.
  const texts = [change(question, one, { sent: false }), change(one, two, { sent: false })];
  expect(await mergeAndSendNote('t', 5, texts)).toMatchObject({ text: `<p>${two}</p><p>${next}</p>` });
});
