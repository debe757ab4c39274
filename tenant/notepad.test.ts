/*
 * Tests the notepad mostly from the outside: a test signs in, sends requests and checks the
 * replies. Several replies also go through the client's own record schemas, so a reply that the
 * client can't parse fails the test. Work that the server finishes later, such as a new summary or
 * a transcript, is polled with `vi.waitFor`. The tests use one seed, in which "Budget" is the only
 * note with a talk and sound, and two tests call the text helpers directly.
 */
import { createHash } from 'node:crypto';
import { expect, test, vi } from 'vitest';
import { DAY_MS } from '../common/durations';
import { textMatchesTitle } from '../renderer/aiNotepad/noteText/noteTitles';
import { NotepadArtifacts } from '../renderer/aiNotepad/records/artifactRecords';
import { notepadChatStreamEventSchema } from '../renderer/aiNotepad/records/chatRecords';
import { meetingCursorPage, NotepadMeetingDetail } from '../renderer/aiNotepad/records/meetingRecords';
import { sectionVersionsResponse } from '../renderer/aiNotepad/records/sectionRecords';
import { NotepadTranscript } from '../renderer/aiNotepad/records/transcriptRecords';
import { AudioUploadTicket } from '../renderer/aiNotepad/records/transferRecords';
import { sentencesOf } from './notepad/digest';
import { htmlToText, noteToText } from './notepad/htmlToText';
import type { Segment } from './notepad/notes';
import { companies } from './seed';
import { signInTo } from './testing/tenantClient';
import { tenantForTests } from './testing/tenantForTests';

const [acme] = companies;
/**
 * Added to the real time whenever the tenant asks for the time, so a test can move the clock
 * without waiting.
 */
let passedMs = 0;
/**
 * The notes replace those of the first company. "Not mine" belongs to noah and is the newest, so
 * it would come first in a list that ignored who may read it.
 */
const tenant = tenantForTests({
  now: () => Date.now() + passedMs,
  seed: [
    {
      ...(acme as (typeof companies)[0]),
      notebooks: [{ title: 'Plans', members: { lena: 'editor' } }],
      notes: [
        {
          title: 'Budget',
          ago: '1d',
          notebook: 'Plans',
          sound: true,
          talk: [
            ['robin', 'We have to decide about the budget for the new office.'],
            ['lena', 'I will call the landlord tomorrow.'],
            ['robin', 'We agreed to open the office in April.'],
          ],
        },
        { title: 'Shopping', ago: '2h', html: '<p>Shopping</p><p>Bread &amp; cheese</p>' },
        { title: 'Not mine', from: 'noah', ago: '1h', html: '<p>x</p>' },
      ],
    },
  ],
});
const notepad = '/api/v1/ai_notepad';
/**
 * `of(7, '/notes')` gives "/api/v1/ai_notepad/meetings/7/notes".
 */
const of = (id: number, path = '') => `${notepad}/meetings/${id}${path}`;
/**
 * `parse` throws when the page doesn't fit the client's schema, so each use also checks the shape
 * of the list.
 */
const titles = (body: unknown) => meetingCursorPage.parse(body).meetings.map(({ title }) => title);

test('users can list and search only the notes that they can read', async () => {
  const send = await signInTo(tenant);
  expect(titles((await send(`GET ${notepad}/meetings?sort=edited&page=1`)).body)).toEqual(['Shopping', 'Budget']);
  const { body } = await send(`GET ${notepad}/meetings?q=landlord`);
  // "landlord" occurs only in what lena says, so the search has to cover transcripts as well as
  // titles.
  expect(titles(body)).toEqual(['Budget']);
  expect(body.meetings[0].match.snippet).toContain('landlord');
});

test('a long first line is shortened to a title that the client recognises', async () => {
  const send = await signInTo(tenant);
  // Five copies of 49 characters, less the last space, make a line of 244 characters.
  const line = 'We have to talk about the tents and the jackets. '.repeat(5).trim();
  const { meeting } = (await send(`POST ${notepad}/meetings`, { source: 'quick_note', text: '' })).body;
  await send(`PATCH ${of(meeting.id, '/notes')}`, { notes_html: `<p>${line}</p>` });
  const { title } = (await send(`GET ${of(meeting.id)}`)).body.meeting;
  // The title has to be shorter than the line, and the client's own matcher must still pair the
  // two.
  expect([title.length < line.length, textMatchesTitle(line, title)]).toEqual([true, true]);
});

test('notebooks are sorted by name', async () => {
  const send = await signInTo(tenant);
  await send(`POST ${notepad}/notebooks`, { notebook: { title: 'ideas' } });
  const { body } = await send(`GET ${notepad}/notebooks`);
  // The lower-case name shows that case is ignored: by character codes, "Plans" would come before
  // "ideas".
  expect(body.notebooks.map(({ title }: { title: string }) => title)).toEqual(['ideas', 'Plans']);
});

test('the plain text of a note separates sub-items and table cells', () => {
  const list = '<ul><li>One<ul><li>Two</li></ul></li></ul>';
  const table = '<table><tr><td>a</td><td>b</td></tr></table>';
  // Any number of line breaks may separate the list from the table, but the sub-item needs its own
  // line.
  expect(htmlToText(`<p>Plan</p>${list}${table}`)).toMatch(/^Plan\nOne\nTwo\n+a \| b$/);
  const nested = '<ol><li>One<ul><li data-list="checked">Two</li></ul></li><li>Three</li></ol>';
  // Unlike `htmlToText`, this keeps the list markers. The sub-list must not disturb the numbering,
  // so "Three" is still number 2.
  expect(noteToText(nested)).toBe('1. One\n  - [x] Two\n2. Three');
});

test('when a summary is generated again, it keeps the text that users have changed, and follows the selected template', async () => {
  const send = await signInTo(tenant);
  const { meetings } = (await send(`GET ${notepad}/meetings?filter=meetings`)).body;
  // This has to be the "Budget" note, because the checks below quote its talk.
  const { id } = meetings[0];
  const { body } = await send(`GET ${of(id)}?include=artifacts,action_items,transcript`);
  NotepadMeetingDetail.parse(body.meeting);
  expect(NotepadTranscript.parse(body.transcript).segments).toHaveLength(3);
  // `digest` takes a sentence with "agreed" as a decision. "We have to decide" doesn't match its
  // pattern, which needs "decided".
  expect(NotepadArtifacts.parse(body.artifacts).decisions).toContain('We agreed to open the office in April.');
  expect(body.action_items).toContainEqual(
    expect.objectContaining({
      title: 'I will call the landlord tomorrow.',
      assignee: expect.objectContaining({ name: 'Lena Fischer' }),
    }),
  );

  await send(`PATCH ${of(id, '/section')}`, { section: 'summary', content: 'Mine' });
  const { versions } = sectionVersionsResponse.parse(
    (await send(`GET ${of(id, '/section/versions?section=summary')}`)).body,
  );
  // The newest version comes first, so `versions[1]` below is the generated text from before the
  // edit.
  expect(versions.map(({ change_type: change }) => change)).toEqual(['manual', 'ai_revision']);
  const restored = await send(`POST ${of(id, '/section/restore')}`, { version_id: versions[1]?.id });
  // "Mine" doesn't contain this word, so finding it proves that the generated summary is back.
  expect(restored.body.artifacts.summary).toContain('budget');

  // Saves the note twice, as when somebody goes on typing. The second text must replace the first:
  // a block left over from "Ask" would push the heading out of third place.
  for (const words of ['Ask', 'Ask for a garden'])
    await send(`PATCH ${of(id, '/notes')}`, { notes_html: `<p>${words}</p>` });
  const { outline, summary } = (await send(`GET ${of(id, '/artifacts')}`)).body;
  const [shown, typed, heading] = outline.blocks;
  expect([shown.text, typed.text, typed.source, heading.kind]).toEqual([
    summary,
    'Ask for a garden',
    'user',
    'heading',
  ]);

  // Edits a generated bullet and marks it as the user's, which the new outline must respect.
  heading.children[0].text = 'We have to decide soon.';
  heading.children[0].source = 'user';
  await send(`PATCH ${of(id, '/outline')}`, { blocks: outline.blocks });
  const [item] = body.action_items;
  // The new title no longer equals the sentence in the transcript, so an item matched by title
  // alone would appear a second time.
  await send(`PATCH ${notepad}/action_items/${item.id}`, { title: 'Call the landlord', due_date: '2026-05-04' });
  await send(`POST ${of(id, '/regenerate')}`, { target: 'all' });
  // The request returns before the new summary is ready, so the status is polled for up to ten
  // seconds.
  await vi.waitFor(async () => expect((await send(`GET ${of(id)}`)).body.meeting.status).toBe('completed'), 10_000);
  const anew = JSON.stringify((await send(`GET ${of(id, '/artifacts')}`)).body.outline);
  // Splitting gives two parts only if the words occur exactly once, so this catches both lost and
  // doubled text.
  for (const words of ['We have to decide soon.', 'Ask for a garden']) expect(anew.split(words)).toHaveLength(2);
  const items = (await send(`GET ${of(id, '/action_items')}`)).body.action_items;
  expect(items).toHaveLength(body.action_items.length);
  expect(items).toContainEqual(expect.objectContaining({ title: 'Call the landlord', due_date: '2026-05-04' }));

  await send(`POST ${of(id, '/reshape')}`, { note_template_id: 11 });
  // Fetches the outline again at each call, which the polling below relies on.
  const headings = async () =>
    (await send(`GET ${of(id, '/artifacts')}`)).body.outline.blocks
      .filter(({ kind }: { kind: string }) => kind === 'heading')
      .map(({ text }: { text: string }) => text);
  await vi.waitFor(async () => expect(await headings()).toContain('Topics'), 10_000);
});

test('an image in a note still opens on the next day', async () => {
  const send = await signInTo(tenant);
  const { meeting } = (await send(`POST ${notepad}/meetings`, { source: 'quick_note', text: 'Plan' })).body;
  const form = new FormData();
  form.set('file', new File(['pixels'], 'plan.png', { type: 'image/png' }));
  const { url } = (await send(`POST ${of(meeting.id, '/images')}`, form)).body.image;
  // The link was issued a day earlier from the tenant's point of view. It is opened with a plain
  // `fetch`, not with `send`.
  passedMs = DAY_MS;
  const { status } = await fetch(url);
  // Reset before the check, so that a failed `expect` doesn't leave the clock a day ahead.
  passedMs = 0;
  expect(status).toBe(200);
});

test('a dot in a number or an address does not end a sentence of a summary', () => {
  // The dots in "45.90" and "acme.example" have no space after them, so they don't split. The line
  // break does, even without punctuation before it.
  const text = 'It costs 45.90 €. Ask ann@acme.example!\nBy Friday';
  // `sentencesOf` reads only these four fields, so the cast can leave out the rest of a segment.
  const sentences = sentencesOf([{ text, seq: 1, startMs: 0, speaker: null } as Segment]);
  expect(sentences.map((sentence) => sentence.text)).toEqual([
    'It costs 45.90 €.',
    'Ask ann@acme.example!',
    'By Friday',
  ]);
});

test('the words before a colon in an uploaded document stay in the transcript', async () => {
  const send = await signInTo(tenant);
  const { meeting } = (await send(`POST ${notepad}/meetings`, { source: 'upload' })).body;
  const form = new FormData();
  form.set('file', new File(['Next meeting: 6 March'], 'minutes.txt', { type: 'text/plain' }));
  await send(`POST ${of(meeting.id, '/audio')}`, form);
  const read = async () => (await send(`GET ${of(meeting.id, '/transcript')}`)).body.speakers;
  // The words before the colon come back as the name of a speaker. The array must have exactly one
  // entry, so no other speaker may appear.
  await vi.waitFor(async () => expect(await read()).toMatchObject([{ name: 'Next meeting' }]), { timeout: 5000 });
});

test('an uploaded audio file is transcribed', async () => {
  const send = await signInTo(tenant);
  const { meetings } = (await send(`GET ${notepad}/meetings?filter=meetings`)).body;
  // Downloads the sound of a seeded note and uses it as the recording to upload, so the test needs
  // no audio file of its own.
  const { url } = (await send(`GET ${of(meetings.at(-1).id, '/audio_url')}`)).body;
  const sound = new Uint8Array(await (await fetch(url)).arrayBuffer());

  const { meeting } = (await send(`POST ${notepad}/meetings`, { source: 'upload', title: 'Heard' })).body;
  const file = {
    filename: 'talk.wav',
    content_type: 'audio/wav',
    byte_size: sound.length,
    checksum: createHash('md5').update(sound).digest('base64'),
  };
  // The upload takes three steps in this order: announce the size and checksum to get a ticket,
  // send the bytes to the ticket's address with its headers, then complete it with the signed id.
  const { upload } = AudioUploadTicket.parse((await send(`POST ${of(meeting.id, '/audio/init')}`, file)).body);
  expect((await fetch(upload.url, { method: 'PUT', headers: upload.headers, body: sound })).status).toBe(200);
  await send(`POST ${of(meeting.id, '/audio/complete')}`, { signed_blob_id: upload.signed_blob_id });
  await vi.waitFor(async () => expect((await send(`GET ${of(meeting.id)}`)).body.meeting.status).toBe('completed'), {
    timeout: 60_000,
    interval: 200,
  });
  const { segments } = (await send(`GET ${of(meeting.id, '/transcript')}`)).body;
  // The segments are joined first, because the phrase may be spread over two of them.
  expect(segments.map(({ text }: { text: string }) => text).join(' ')).toMatch(/budget for the new office/i);
});

test('when the user asks a question about their notes, the streamed answer cites the right note', async () => {
  const send = await signInTo(tenant);
  const { body } = await send(`POST ${notepad}/chat`, { message: 'Who calls the landlord?' });
  // A blank line ends each event. JSON writes line breaks inside a text as escapes, so they can't
  // cut an event in two. `filter` drops the empty piece after the last event.
  const events = String(body)
    .split('\n\n')
    .filter(Boolean)
    .map((frame) => notepadChatStreamEventSchema.parse(JSON.parse(frame.slice('data: '.length))));
  expect(events.at(-1)).toMatchObject({
    type: 'complete',
    citations: expect.arrayContaining([expect.objectContaining({ meeting_title: 'Budget' })]),
  });
});

test('repeating a request creates no second note, and colleagues can only open a note that was shared with them', async () => {
  const send = await signInTo(tenant);
  // All three requests carry the same key. The same text returns the first note again, while
  // another text under that key is a conflict, 409.
  const create = (text: string) =>
    send(`POST ${notepad}/meetings`, { source: 'quick_note', text }, { 'idempotency-key': 'k1' });
  const [first, second, other] = [await create('Hello'), await create('Hello'), await create('Else')];
  expect([first.status, second.body.meeting.id, other.status]).toEqual([201, first.body.meeting.id, 409]);

  const lena = await signInTo(
    tenant,
    tenant.accounts.find(({ name }) => name === 'Lena Fischer'),
  );
  // Before the note is shared, lena gets 404, as if it didn't exist. As a viewer she can read it,
  // but changing it gives 403.
  expect((await lena(`GET ${of(first.body.meeting.id)}`)).status).toBe(404);
  // The id has to be lena's, or her next request would still fail.
  await send(`POST ${of(first.body.meeting.id, '/members')}`, { user_id: 2, role: 'viewer' });
  expect((await lena(`GET ${of(first.body.meeting.id)}`)).status).toBe(200);
  expect((await lena(`PATCH ${of(first.body.meeting.id, '/notes')}`, { notes_html: '' })).status).toBe(403);
});
