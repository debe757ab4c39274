/*
 * Takes a note from its source to a finished summary in stages, and tells viewers about each step.
 * A run first makes sure that there is a transcript, then digests it, merges in what users wrote,
 * and releases the sections one after another. Each run takes a new number from `note.run`. After
 * each wait it compares that number, so a run that has been overtaken, or whose note was deleted,
 * stops without touching the note again. Runs that aren't overtaken finish in `endRun`, with or
 * without a failure.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { digest } from './digest';
import { htmlToText } from './htmlToText';
import { listen } from './listen';
import { notifyAssignee, notifyNoteViewers, touch } from './noteEvents';
import { artifactsStatus } from './notePayload';
import { addItem, type Note, nextNotepadId, type Section } from './notes';
import { noteTemplates } from './noteTemplates';
import { readDocument } from './readDocument';
import { readTalk } from './readTalk';
import { keepHandwritten, typedLines } from './typedLines';

const DELAY_MS = 900;
const NO_WORDS = 'No speech could be found in this recording.';

const isSound = (type: string) => /^(?:audio|video)\//.test(type);

/** Creates the transcript from the note's audio file, document or text. */
async function readSource(company: Company, note: Note): Promise<void> {
  // An existing transcript is reused, so writing up the note again doesn't transcribe it again.
  if (note.segments.length > 0) return;
  const nextId = () => nextNotepadId(company);
  if (!note.media) {
    Object.assign(note, readTalk(htmlToText(note.html), nextId));
  } else if (isSound(note.media.type)) {
    // Must come before `listen`, because the audio file may not exist until `make` has run.
    await note.media.make?.();
    const heard = await listen(note.media.path);
    note.speakers = heard.length > 0 ? [{ id: 's1', name: 'Speaker 1' }] : [];
    note.segments = heard.map((each, place) => ({ id: nextId(), seq: place + 1, speaker: 's1', ...each }));
    // A length that is already known is kept. Otherwise the end of the last segment counts: 12,400
    // ms gives 12 seconds.
    note.seconds ??= Math.round((heard.at(-1)?.endMs ?? 0) / 1000);
  } else {
    Object.assign(note, readTalk(await readDocument(note.media), nextId));
  }
}

/** Returns everyone to whom a task can be assigned, with the note's members first. */
const peopleOf = (company: Company, note: Note): Person[] => [
  ...new Set([note.owner, ...note.members.keys(), ...company.people.values()]),
];

const LONGEST_WAIT = 60_000;

/**
 * Waits for the client to upload the recording of a meeting. After a minute without an upload, the note gets the error
 * "stuck".
 */
export async function awaitRecording(company: Company, note: Note): Promise<void> {
  // Remembers the current run. `writeUpNote` raises the number, so if it starts during the wait,
  // the check below ends this function without an error.
  const { run } = note;
  note.status = 'processing';
  await wait(LONGEST_WAIT, undefined, { ref: false });
  if (note.run !== run || note.deletedAt !== null) return;
  note.error = 'stuck';
  touch(company, note);
}

/**
 * The one exit for success and failure. The note is updated before the notifications go out,
 * because their status is read from it.
 */
function endRun(company: Company, note: Note, failure: string | null): void {
  note.status = failure ? 'failed' : 'completed';
  note.error = failure;
  note.stage = null;
  note.ready = [];
  touch(company, note);
  const status = { status: note.status, error_message: failure, processing_stage: null };
  notifyNoteViewers(company, note, 'meeting:status', status);
  const types = ['summary', 'key_insights', 'action_items'];
  const result = failure ? { status: 'failed', reason: failure } : { status: 'ok' };
  const artifacts = types.map((type) => ({ type, ...result }));
  notifyNoteViewers(company, note, 'artifacts:ready', { artifacts, artifacts_status: artifactsStatus(note) });
}

/**
 * Creates the summary of a note from its recording, document or text, and notifies clients of each finished section.
 * With `only`, just this section is replaced.
 */
export async function writeUpNote(company: Company, note: Note, only?: Section): Promise<void> {
  // Raising the number makes earlier runs of this note stop at their next check.
  note.run += 1;
  const { run } = note;
  const isCurrent = () => note.run === run && note.deletedAt === null;
  const pause = () => wait(DELAY_MS, undefined, { ref: false });
  const enter = (stage: Note['stage']) => {
    note.stage = stage;
    notifyNoteViewers(company, note, 'meeting:status', { status: 'processing', processing_stage: stage });
  };
  Object.assign(note, { status: 'processing', error: null, isPlain: false, ready: [] });
  enter('transcribing');
  touch(company, note);
  await pause();
  if (!isCurrent()) return;
  // An error isn't passed on. The transcript then stays empty, and the check below ends the run as
  // failed.
  await readSource(company, note).catch(() => {});
  if (!isCurrent()) return;
  if (note.segments.length === 0) return endRun(company, note, NO_WORDS);
  enter('summarizing');
  await pause();
  if (!isCurrent()) return;

  const people = peopleOf(company, note);
  // The transcript of a quick note is created from the note's text. Leaves out lines that are in both, because the
  // summary would otherwise contain them twice.
  const isSaid = (line: string) =>
    note.source === 'quick_note' && note.segments.some(({ text }) => line.endsWith(text));
  // The transcript holds lines without names and times. "Anna: Call the shop" ends with the
  // segment "Call the shop", so it is left out here.
  const typed = typedLines(note.html).filter((line) => !isSaid(line));
  const at = note.occurredAt ?? note.createdAt;
  const template = noteTemplates.find(({ id }) => id === note.template?.id);
  const headings = template?.sections.map((section) => section.title);
  const { items, title, ...writeUp } = digest({ ...note, people, at, typed, headings });
  // Fills in a title only where there is none, so a title that the user chose stays.
  note.title ??= title;
  const earlier = note.writeUp;
  // Merges the user's text from the earlier outline before the new one is stored, since storing it
  // replaces the earlier one.
  writeUp.outline = keepHandwritten(writeUp.outline, earlier?.outline ?? []);
  const parts: Section[] = only ? [only] : ['summary', 'insights', 'outline', 'action_items'];
  // With `only`, the other sections come from the earlier summary. If there is none yet, the whole
  // new summary is stored, although just one section is announced.
  note.writeUp = earlier && only ? { ...earlier, ...pickPart(writeUp, only) } : writeUp;
  for (const part of parts) {
    if (part === 'action_items') {
      // Keeps tasks that users added or changed and drops the other suggestions, which the new
      // ones replace.
      note.items = note.items.filter(({ origin, changedFrom }) => origin === 'manual' || changedFrom !== null);
      // Prevents a changed task from returning under its old title. If "Call shop" was renamed to
      // "Call store", its `changedFrom` is "Call shop", and a new suggestion with that title is
      // skipped.
      const known = new Set(note.items.map(({ changedFrom }) => changedFrom));
      for (const item of items.filter((each) => !known.has(each.title)))
        notifyAssignee(company, addItem(company, note, { ...item, origin: 'ai', isOffered: true }));
    }
    // The list grows with each part, so each notification names all parts that are ready so far.
    note.ready.push(part);
    notifyNoteViewers(company, note, 'artifacts:partial', { parts_ready: note.ready, processing_stage: note.stage });
    await pause();
    if (!isCurrent()) return;
  }
  endRun(company, note, null);
}

/**
 * Action items give an empty object, because they are kept in `note.items` and not in the summary.
 */
function pickPart(writeUp: NonNullable<Note['writeUp']>, part: Section): Partial<NonNullable<Note['writeUp']>> {
  const { summary, decisions, risks, themes, outline } = writeUp;
  if (part === 'summary') return { summary };
  if (part === 'insights') return { decisions, risks, themes };
  return part === 'outline' ? { outline } : {};
}
