/*
 * Fills a company's notepad with the notebooks and notes of its seed. `seedNotes` resolves seed
 * keys to people and creates the notebooks first, because `addNote` looks them up by title. Each
 * note is then made, given its transcript or document, and finally summarized from those segments,
 * unless the seed says that it failed. Times are counted back from the company's current time, so
 * the notes keep the same age whenever the program starts.
 */
import { writeFile } from 'node:fs/promises';
import { HOUR_MS } from '../../common/durations';
import type { NoteSeed } from '../CompanySeed';
import { dateIn } from '../calendar/zonedTime';
import type { Company } from '../company/Company';
import { duration } from '../company/duration';
import type { Person } from '../company/records';
import { writePdf } from '../files/writePdf';
import { makeBlob } from '../recorder/blobs';
import { digest } from './digest';
import { addItem, makeNote, type Note, type Notebook, nextNotepadId, notepadOf } from './notes';
import { speak } from './speak';

const MS_A_CHARACTER = 65;

type Find = (key: string) => Person;

/**
 * The keys become the people themselves, since members are kept in a map from person to role. An
 * unknown key makes `find` throw.
 */
const rolesOf = (find: Find, given: NoteSeed['members'] = {}) =>
  new Map(Object.entries(given).map(([key, role]) => [find(key), role]));

/** Adds the transcript of a meeting to a note. Times are estimated from the length of each line. */
function addTalk(company: Company, note: Note, { talk = [], sound }: NoteSeed, find: Find): void {
  // A set keeps the order of first appearance, so the position of a key can serve as the speaker's
  // voice number below.
  const keys = [...new Set(talk.map(([key]) => key))];
  note.speakers = keys.map((key) => ({ id: key, name: find(key).name }));
  let at = 0;
  note.segments = talk.map(([speaker, text], place) => {
    const startMs = at;
    // Adds a pause of 400 ms after each line. A first line of 20 characters lasts from 0 to 1300
    // ms, and the second line starts at 1700 ms.
    at += text.length * MS_A_CHARACTER + 400;
    return { id: nextNotepadId(company), seq: place + 1, startMs, endMs: at - 400, speaker, text };
  });
  note.seconds = Math.round(at / 1000);
  note.invitees = keys.map(find).map(({ name, email }) => ({ name, email }));
  if (!sound) return;
  const lines = talk.map(([key, text]) => ({ voice: keys.indexOf(key), text }));
  note.media = speak(company, `${note.title}.wav`, lines);
}

function addDocument(company: Company, note: Note, pages: string[]): void {
  const blob = makeBlob(company, `${note.title}.pdf`, 'application/pdf');
  // The PDF is written on demand. Once the file has arrived, further calls return without writing
  // it again.
  blob.make = async () => {
    if (blob.hasArrived) return;
    await writeFile(blob.path, writePdf(pages));
    blob.hasArrived = true;
  };
  note.media = blob;
  // Each line of the document becomes a segment. A document has no speakers or clock, so the times
  // stay 0.
  note.segments = pages
    .flatMap((page) => page.split('\n'))
    .map((text, place) => ({
      id: nextNotepadId(company),
      seq: place + 1,
      startMs: 0,
      endMs: 0,
      speaker: null,
      text,
    }));
}

function writeUp(company: Company, note: Note, people: Person[]): void {
  const at = note.occurredAt ?? note.createdAt;
  // The title from the digest is dropped, so the seeded title stays. The transcript must already
  // be in the note, because the digest is made from a copy of it.
  const { items, title: _, ...written } = digest({ ...note, people, at });
  note.writeUp = written;
  const isLongAgo = company.now() - at > 14 * 24 * HOUR_MS;
  for (const [place, item] of items.entries()) {
    // In notes older than 14 days, all tasks count as done a day after the meeting. In newer notes
    // this applies to the third, sixth, ninth task and so on, so both open and finished tasks
    // exist.
    const doneAt = isLongAgo || place % 3 === 2 ? at + 24 * HOUR_MS : null;
    addItem(company, note, { ...item, origin: 'ai', doneAt, createdAt: at, updatedAt: at });
  }
}

function addNote(company: Company, seed: NoteSeed, find: Find, me: Person, notebooks: Map<string, Notebook>): void {
  const createdAt = company.now() - duration(seed.ago);
  // Notes with a transcript or a document count as meetings: they get a meeting time and a
  // summary. Others stay plain notes.
  const isMeeting = Boolean(seed.talk || seed.pages);
  const note = makeNote(company, {
    owner: seed.from ? find(seed.from) : me,
    source: seed.talk ? (seed.sound ? 'upload' : 'system_audio') : seed.pages ? 'upload' : 'quick_note',
    title: seed.title,
    html: seed.html ?? '',
    isPlain: !isMeeting,
    createdAt,
    updatedAt: createdAt + (isMeeting ? HOUR_MS : 0),
    occurredAt: isMeeting ? createdAt : null,
    notebook: notebooks.get(seed.notebook ?? '') ?? null,
    members: rolesOf(find, seed.members),
  });
  if (seed.talk) addTalk(company, note, seed, find);
  if (seed.pages) addDocument(company, note, seed.pages);
  // A failed note gets its error instead of a summary, but keeps the transcript or document added
  // above.
  if (seed.failure) Object.assign(note, { status: 'failed', error: seed.failure });
  else if (isMeeting) writeUp(company, note, [...new Set((seed.talk ?? []).map(([key]) => find(key)))]);
  for (const { title, for: key, dueIn } of seed.tasks ?? []) {
    // Days are counted from now, not from the note's date: 0 means today and -1 yesterday. The
    // comparison with `undefined` keeps 0 from being read as no due date.
    const dueOn = dueIn === undefined ? null : dateIn(company.now() + dueIn * 24 * HOUR_MS, company.seed.timeZone);
    const made = { title, assignee: find(key), dueOn, taskId: nextNotepadId(company) };
    addItem(company, note, { ...made, origin: 'ai', createdAt, updatedAt: createdAt });
  }
  if (seed.pinned) note.pinned.set(me, createdAt);
  if (seed.deleted) note.deletedAt = company.now() - duration(seed.deleted);
}

export function seedNotes(company: Company): void {
  const { people, notes = [], notebooks: named = [] } = company.seed;
  // The first person of the company is the main user, who owns the notebooks and each note without
  // a `from`. Without people, nothing is seeded.
  const [me] = company.people.values();
  if (!me) return;
  const byEmail = new Map([...company.people.values()].map((person) => [person.email, person]));
  // Goes from seed key to email to person, and throws on a key without a match, so a typing
  // mistake in the seed stops the start.
  const find: Find = (key) => {
    const person = byEmail.get(people[key]?.email ?? '');
    if (!person) throw new Error(`The seed has no person ${key}.`);
    return person;
  };
  const notebooks = new Map<string, Notebook>();
  for (const { title, members } of named) {
    const notebook = { id: nextNotepadId(company), title, owner: me, members: rolesOf(find, members) };
    notebooks.set(title, notebook);
    notepadOf(company).notebooks.set(notebook.id, notebook);
  }
  for (const seed of notes) addNote(company, seed, find, me, notebooks);
  // New ids count up from the current Unix time. If a restart used old ids again, clients could confuse new notes with
  // old ones.
  notepadOf(company).lastId = Math.max(notepadOf(company).lastId, Math.floor(company.now() / 1000));
}
