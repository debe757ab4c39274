import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Person } from '../company/records';
import { refuse } from '../http/refuse';
import type { Blob } from '../recorder/blobs';

type NoteSource = 'system_audio' | 'voice_note' | 'upload' | 'paste' | 'quick_note';
export type Role = 'editor' | 'viewer';

export interface Segment {
  id: number;
  seq: number;
  startMs: number;
  endMs: number;
  speaker: string | null;
  text: string;
}

/** A part of the summary. `anchors` are the positions of its sources in the transcript. */
export interface OutlineBlock {
  id: string;
  kind: 'summary' | 'heading' | 'bullet' | 'paragraph';
  text: string;
  source: 'user' | 'ai' | 'edited';
  anchors: { seq: number; start_ms: number | null }[];
  children?: OutlineBlock[];
}

/** The generated summary of a meeting, in sections. */
export interface WriteUp {
  summary: string | null;
  decisions: string[];
  risks: string[];
  themes: string[];
  outline: OutlineBlock[];
}

export type Section = 'summary' | 'insights' | 'action_items' | 'outline';

export interface SectionVersion {
  id: number;
  section: Section;
  number: number;
  change: 'manual' | 'ai_revision' | 'ai_proposal' | 'restored';
  by: Person | null;
  content: unknown;
  at: number;
}

export interface Revision {
  id: number;
  section: Section;
  blockId: string | null;
  status: 'processing' | 'applied' | 'failed';
}

export interface ActionItem {
  id: number;
  note: Note;
  title: string;
  assignee: Person | null;
  dueOn: string | null;
  kind: 'hard' | 'soft' | 'decision' | 'fyi' | null;
  doneAt: number | null;
  origin: 'ai' | 'manual';
  /** Original text of a generated action item that users have changed. A new summary doesn't replace changed items. */
  changedFrom: string | null;
  /** True when the client should offer to create a task for this action item. */
  isOffered: boolean;
  taskId: number | null;
  createdAt: number;
  updatedAt: number;
}

export interface Question {
  id: number;
  role: 'user' | 'assistant';
  content: string;
  citations: object[];
  at: number;
}

export interface Notebook {
  id: number;
  title: string;
  owner: Person;
  members: Map<Person, Role>;
}

export interface Note {
  id: number;
  title: string | null;
  owner: Person;
  source: NoteSource;
  /** True when the AI was never asked to summarize this note. */
  isPlain: boolean;
  html: string;
  notebook: Notebook | null;
  createdAt: number;
  updatedAt: number;
  occurredAt: number | null;
  seconds: number | null;
  status: 'processing' | 'completed' | 'failed';
  stage: 'transcribing' | 'chunking' | 'summarizing' | null;
  error: string | null;
  /** Finished sections of a summary that is still being written. */
  ready: Section[];
  writeUp: WriteUp | null;
  speakers: { id: string; name: string }[];
  segments: Segment[];
  items: ActionItem[];
  versions: SectionVersion[];
  revisions: Map<number, Revision>;
  /** The audio file or document from which the note was created. */
  media: Blob | null;
  expected: Blob | null;
  overview: { status: 'generating' | 'ready'; sound: Blob; script: string } | null;
  template: { id: number; name: string } | null;
  members: Map<Person, Role>;
  pinned: Map<Person, number>;
  deletedAt: number | null;
  invitees: { name: string; email: string }[];
  calendarEventId: string | null;
  accountId: number | null;
  activity: { id: number; at: number } | null;
  questions: Map<Person, Question[]>;
  /** Increases with each new summary. An older summary that is still being written then stops. */
  run: number;
}

const FIRST_ID = 2001;

export const notepadOf = perCompany(() => ({
  notes: new Map<number, Note>(),
  notebooks: new Map<number, Notebook>(),
  preferences: new Map<Person, Record<string, unknown>>(),
  lastId: FIRST_ID - 1,
}));

/** The ids of notes and tasks are independent of the ids in chats. */
export function nextNotepadId(company: Company): number {
  const notepad = notepadOf(company);
  notepad.lastId += 1;
  return notepad.lastId;
}

export function makeNote(company: Company, given: Pick<Note, 'owner' | 'source'> & Partial<Note>): Note {
  const now = company.now();
  const note: Note = {
    id: nextNotepadId(company),
    title: null,
    isPlain: false,
    html: '',
    notebook: null,
    createdAt: now,
    updatedAt: now,
    occurredAt: null,
    seconds: null,
    status: 'completed',
    stage: null,
    error: null,
    ready: [],
    writeUp: null,
    speakers: [],
    segments: [],
    items: [],
    versions: [],
    revisions: new Map(),
    media: null,
    expected: null,
    overview: null,
    template: null,
    members: new Map(),
    pinned: new Map(),
    deletedAt: null,
    invitees: [],
    calendarEventId: null,
    accountId: null,
    activity: null,
    questions: new Map(),
    run: 0,
    ...given,
  };
  notepadOf(company).notes.set(note.id, note);
  return note;
}

type Draft = Pick<ActionItem, 'title'> & Partial<ActionItem>;

export function addItem(company: Company, note: Note, draft: Draft): ActionItem {
  const at = company.now();
  const plain = {
    assignee: null,
    dueOn: null,
    kind: null,
    doneAt: null,
    isOffered: false,
    taskId: null,
    changedFrom: null,
  };
  const item: ActionItem = {
    id: nextNotepadId(company),
    note,
    ...plain,
    origin: 'manual',
    createdAt: at,
    updatedAt: at,
    ...draft,
  };
  note.items.push(item);
  return item;
}

const notebookRole = (notebook: Notebook | null, person: Person): Role | null =>
  notebook?.owner === person ? 'editor' : (notebook?.members.get(person) ?? null);

/**
 * Returns a person's role in a note, which can also come from the note's notebook. Null when the person can't open the
 * note.
 */
export function roleIn(note: Note, person: Person): 'owner' | Role | null {
  if (note.owner === person) return 'owner';
  const own = note.members.get(person) ?? null;
  return own === 'editor' ? own : (notebookRole(note.notebook, person) ?? own);
}

export const canEdit = (note: Note, person: Person): boolean =>
  ['owner', 'editor'].includes(roleIn(note, person) ?? '');

export const readersOf = ({ owner, members, notebook }: Note): Person[] => [
  ...new Set([owner, ...members.keys(), ...(notebook ? [notebook.owner, ...notebook.members.keys()] : [])]),
];

export function findNote(company: Company, id: string | undefined, person: Person): Note {
  const note = notepadOf(company).notes.get(Number(id));
  return note && roleIn(note, person) ? note : refuse(404, 'not_found', 'This note is gone, or not for you.');
}

export function findNotebook(company: Company, id: string | number | undefined, person: Person): Notebook {
  const notebook = notepadOf(company).notebooks.get(Number(id));
  return notebook && notebookRole(notebook, person)
    ? notebook
    : refuse(404, 'notebook_not_found', 'This notebook is gone, or not for you.');
}

export const notesFor = (company: Company, person: Person): Note[] =>
  [...notepadOf(company).notes.values()].filter((note) => roleIn(note, person));
