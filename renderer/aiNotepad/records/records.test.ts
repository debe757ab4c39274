/*
 * Tests how responses of the server are checked and converted to the forms that the app uses. The
 * first group runs inputs through the schemas alone. The others call the converters for meetings,
 * insights, outlines, action items, members and notebooks, mostly with incomplete or odd input.
 * For outlines, the way back is covered too: blocks read by `parseOutline` go through
 * `withBaseTexts`, which prepares them for the server. The tests share only constant data, so
 * their order doesn't matter.
 */
import { describe, expect, it } from 'vitest';
import { refused, same, testResponses } from '../../server/apiSchemas/testResponses';
import { hasUnparsedSection, insightSections } from '../detail/insightSections';
import { withBaseTexts } from '../outline/outlineTools';
import { toActionItem, toActionItemPatch } from './actionItemRecords';
import { NotepadArtifacts } from './artifactRecords';
import { notepadChatStreamEventSchema } from './chatRecords';
import { NotepadMeeting, NotepadMeetingRow, toNotepadMeeting } from './meetingRecords';
import { toNotebook } from './notebookRecords';
import { parseOutline } from './parseOutline';
import { attendeesResponse, rosterResponse, suggestedChatResponse, toNotepadMember } from './sharingRecords';
import { audioUrlResponse } from './transferRecords';

/**
 * Holds just the fields that a row must have. With `occurred_at` and `notebook_id` being null, the
 * fallbacks in `toNotepadMeeting` take effect unless a test overrides them.
 */
const row = {
  id: 5,
  status: 'completed' as const,
  source: 'upload' as const,
  notebook_id: null,
  occurred_at: null,
  created_at: '2026-01-02T10:00:00Z',
  updated_at: '2026-01-03T10:00:00Z',
  action_items_open_count: 1,
  action_items_total_count: 4,
};

describe('schemas of the server’s responses', () => {
  const complete = {
    type: 'complete',
    message_id: 1,
    model: 'm',
    usage: null,
    answer: 'Yes',
    citations: [],
    grounded: true,
    coverage_pct: 90,
    freshness: null,
  };
  const { freshness: _, ...incomplete } = complete;
  const chat = { room_id: 1, name: 'Plans' };
  // Each entry consists of a name, a schema, an input and the expected result. `can_edit` isn't
  // listed in `NotepadMeetingRow`, so the first entry also checks that the schema stays loose.
  testResponses([
    ['a row', NotepadMeetingRow, { ...row, can_edit: true }, same],
    ['a row of another state and source', NotepadMeetingRow, { ...row, status: 'canceled', source: 'phone' }, same],
    ['a note of any state', NotepadMeeting, { id: 'local-1', status: 'canceled', other: 1 }, same],
    ['a finished answer', notepadChatStreamEventSchema, { ...complete, extra: 1 }, complete],
    ['a finished answer without its age', notepadChatStreamEventSchema, incomplete, refused],
    ['no address', audioUrlResponse, { url: 'here' }, refused],
    [
      'a chat of an unknown kind',
      suggestedChatResponse,
      { chat: { ...chat, kind: 'x' } },
      { chat: { ...chat, kind: 'group' } },
    ],
    ['a reader of whom little is told', rosterResponse, { members: [{ user_id: 3 }] }, same],
    [
      'attendees of whom only words come',
      attendeesResponse,
      { message: 'Done' },
      { message: 'Done', added: [], skipped: [], unmatched: [] },
    ],
  ]);
});

describe('meetings from the server', () => {
  it('converts a meeting from the server to the form that the user interface needs', () => {
    const author = { id: 9, name: 'Ada' };
    // `notebook` is null, so the notebook is built from `notebook_id` as { id: 7 }. The numeric
    // author ID 9 becomes the string '9', and the start falls back to `created_at`.
    expect(toNotepadMeeting({ ...row, notebook: null, notebook_id: 7, created_by: author })).toMatchObject({
      id: 5,
      status: 'completed',
      notebook: { id: 7 },
      started_at: row.created_at,
      owner_user_id: '9',
      action_items_count: 4,
    });
    expect(toNotepadMeeting(row).notebook).toBeNull();
  });

  it('ignores the status that the server sends for typed notes', () => {
    expect(toNotepadMeeting({ ...row, has_ai_lifecycle: false })).not.toHaveProperty('status');
  });
});

it('skips insight sections that can’t be parsed', () => {
  const written = { status: 'ready', summary: 'Tents', risks: ['Rain'], themes: null, error_message: null };
  const sections = [
    { key: 'a', label: 'A', items: ['Yes'] },
    { key: 'b', rows: [] },
  ];
  const read = NotepadArtifacts.parse({ ...written, sections });
  // Section "b" has neither a label nor items. It is left out of the list, but
  // `hasUnparsedSection` still reports that something was skipped.
  expect([insightSections(read), hasUnparsedSection(read)]).toEqual([[sections[0]], true]);
  // When `sections` is null, the sections come from separate fields such as `risks`. The empty
  // ones add nothing, so exactly one section is expected.
  expect(insightSections(NotepadArtifacts.parse({ ...written, sections: null }))).toMatchObject([{ items: ['Rain'] }]);
  expect(read).toMatchObject({
    summary: 'Tents',
    decisions: [],
    risks: ['Rain'],
    themes: [],
  });
});

describe('outlines from the server', () => {
  const block = (id: unknown, kind: string, children: object[] = []) => ({ id, kind, text: String(id), children });
  // Builds the expected result for a `block` that was sent without a source or anchors: the source
  // defaults to "ai" and the anchors to an empty list.
  const read = (id: string, kind: string) => ({ id, kind, text: id, source: 'ai', anchors: [] });

  it('if an outline has more than two levels, moves the deeper blocks to the second level', () => {
    const outline = {
      blocks: [block(1, 'heading', [block('a', 'bullet', [block('b', 'bullet')])]), block('p', 'summary')],
    };
    // Block "b" was inside "a" and now follows it as a sibling, so the reading order is kept. The
    // numeric ID 1 becomes '1', and the missing version becomes 1.
    expect(parseOutline(outline)).toEqual({
      version: 1,
      blocks: [{ ...read('1', 'heading'), children: [read('a', 'bullet'), read('b', 'bullet')] }, read('p', 'summary')],
    });
  });

  it('keeps unknown blocks of an outline unchanged', () => {
    const table = { id: 't', kind: 'table', rows: [['Tent', 2], [{ text: 'Pole' }]], source: 'ai' };
    const below = block('b', 'bullet');
    const nameless = { kind: 'divider' };
    const outline = parseOutline({ blocks: [table, block('p', 'paragraph', [below]), nameless, null] });
    // The text of the table leaves out the number 2 and the values of `id`, `kind` and `source`.
    // Block "b" is wrapped although its kind is known, because only headings and bullets can have
    // parsed children. The null entry is dropped, so four entries give three blocks.
    expect(outline?.blocks).toMatchObject([
      { id: 't', text: 'Tent · Pole', given: table },
      { id: 'p', text: 'p', children: [{ id: 'b', text: 'b', given: below }] },
      { text: '', given: nameless },
    ]);
    expect(withBaseTexts(outline?.blocks ?? [], null)).toMatchObject([table, { id: 'p', children: [below] }, nameless]);
  });

  it('sends unknown fields of a block back to the server only if the text of the block is unchanged', () => {
    const { blocks } = parseOutline({ blocks: [{ ...block('a', 'bullet'), checked: true }] }) ?? { blocks: [] };
    // The first argument has no `checked`, so the field must come from the previously loaded
    // blocks in the second argument.
    expect(withBaseTexts([{ ...read('a', 'bullet'), kind: 'bullet', source: 'ai' }], blocks)).toEqual([
      { id: 'a', kind: 'bullet', text: 'a', source: 'ai', base_text: 'a', checked: true },
    ]);
    // These blocks still carry `checked` in `more`, yet it must disappear because the text changed
    // from "a" to "b".
    expect(
      withBaseTexts(
        blocks.map((each) => ({ ...each, text: 'b' })),
        blocks,
      )[0],
    ).not.toHaveProperty('checked');
  });

  it('skips references to the transcript that have no position', () => {
    // The position '4' is text and isn't converted, so that anchor is skipped like null. A missing
    // `start_ms` is no reason to skip an anchor and becomes null.
    const anchors = [{ seq: 3 }, { seq: '4' }, { seq: 5, start_ms: 70 }, null];
    const outline = parseOutline({ version: 2, blocks: [{ id: 'a', text: '', source: 'user', anchors }] });
    expect(outline?.blocks[0]).toMatchObject({
      source: 'user',
      anchors: [
        { seq: 3, start_ms: null },
        { seq: 5, start_ms: 70 },
      ],
    });
  });

  it.each([[null], ['text'], [{}], [{ blocks: {} }]])('returns null for the invalid outline %o', (value) => {
    expect(parseOutline(value)).toBeNull();
  });
});

describe('action items', () => {
  it('stores each renamed field of an action item under its old and its new name', () => {
    expect(
      toActionItem({ id: 3, text: 'Call', due_at: '2026-01-01', assignee: { user_id: 12 }, meeting: null }),
    ).toEqual({
      id: '3',
      title: 'Call',
      text: 'Call',
      due_date: '2026-01-01',
      due_at: '2026-01-01',
      due_label: null,
      completed_at: null,
      commitment_type: null,
      kind: null,
      assignee: { user_id: 12, id: 12, avatar_url: null },
      meeting: null,
    });
  });

  // Old field names are translated to the new ones, and the ID '7' becomes a number. Null is kept,
  // since it clears a value, while the unknown kind "never" is left out.
  it.each([
    [
      { text: 'A', assignee_id: '7' },
      { title: 'A', assignee_user_id: 7 },
    ],
    [
      { assignee_user_id: null, due_at: null },
      { assignee_user_id: null, due_date: null },
    ],
    [{ kind: 'never', done: false }, { done: false }],
    [{ commitment_type: 'soft' }, { commitment_type: 'soft' }],
  ])('creates a request from the changes %o to an action item', (changes, patch) => {
    expect(toActionItemPatch(changes)).toEqual(patch);
  });
});

it('ignores unknown and invalid fields of members and notebooks', () => {
  expect(toNotepadMember('odd')).toEqual({ user_id: '', role: 'viewer' });
  expect(toNotepadMember({ user_id: 4, role: 'editor', email: '', shared_at: null, other: 1 })).toEqual({
    user_id: '4',
    role: 'editor',
  });
  // The count '3' is text, so it is dropped and not converted. `as never` lets this invalid row
  // past the type check.
  const notebook = { id: 1, title: 'Plans', note_count: '3', can_file: true, description: 'x' };
  expect(toNotebook(notebook as never)).toEqual({ id: 1, title: 'Plans', canFile: true });
});
