// @vitest-environment jsdom
import { beforeEach, describe, expect, it } from 'vitest';
import { AppNav } from '../../foundation/session/AppNav';
import { toActionRequest, toAiAffordances } from './aiAffordances';
import { isScheduledMessagePending, messageExtrasOf, toEscalation, toPoll, toScheduledMessage } from './messageExtras';
import { toForwardedFrom, toNotepadTask, toSharedRecordTag } from './messageTags';
import { safeImageUrl, safeRelativePath } from './safeAddresses';
import { toCard, toCardField } from './toCard';
import { toLinkPreview } from './toLinkPreview';
import type { Payload } from './valueRules';

// The expected addresses below are built from this domain, so it is set again before each test.
beforeEach(() => AppNav.Set('domain', 'acme.example.com'));

describe('URLs from the server', () => {
  // Two leading slashes name another host, and browsers read a backslash there as a slash, so both
  // forms must give null. A full address is refused even on the tenant's own domain, because only
  // paths are accepted. Spaces around a path are trimmed.
  it.each([
    [' /tasks/1 ', '/tasks/1'],
    ['//evil.example', null],
    ['/\\evil.example', null],
    ['https://acme.example.com/x', null],
    [null, null],
  ])('accepts a link from the server only if it is a path on the tenant’s website: %j', (address, expected) => {
    expect(safeRelativePath(address)).toBe(expected);
  });

  // A path is completed with the tenant's domain. The scheme is compared without regard to case,
  // but the address is returned as it was written. An address that starts with two slashes must
  // not be mistaken for a path.
  it.each([
    ['/a.png', 'https://acme.example.com/a.png'],
    ['HTTPS://cdn.example/a.png', 'HTTPS://cdn.example/a.png'],
    ['http://cdn.example/a.png', null],
    ['//cdn.example/a.png', null],
    ['data:image/png;base64,AA', null],
  ])('loads images only over HTTPS: %s', (address, expected) => {
    expect(safeImageUrl(address)).toBe(expected);
  });

  it('loads images over HTTP only from the tenant itself', () => {
    // The exception for HTTP depends on this entry in localStorage, which is why the same kind of
    // address gives null in the cases above.
    localStorage.setItem('isHttp', 'true');
    expect(safeImageUrl('http://acme.example.com/a.png')).toBe('http://acme.example.com/a.png');
    // This host merely begins with the tenant's domain, so comparing the start of the address
    // would wrongly accept it.
    expect(safeImageUrl('http://acme.example.com.evil.example/a.png')).toBeNull();
    // The entry would otherwise stay in localStorage and change the result of later tests.
    localStorage.removeItem('isHttp');
  });
});

describe('a link preview', () => {
  // The spaces around both values check trimming. The address has a www prefix and a port, so that
  // the derived site name can be checked for both.
  const page = { url: ' https://www.news.example:8080/a ', title: ' Today ' };

  it('shows the website’s name in a link preview, and drops an unsafe image', () => {
    expect(toLinkPreview({ ...page, image_url: 'http://x.example/i.png', source: 'share' })).toEqual({
      url: 'https://www.news.example:8080/a',
      title: 'Today',
      description: null,
      imageUrl: null,
      site: 'news.example:8080',
      fromShare: true,
    });
    // A name from the server takes precedence over the one derived from the address.
    expect(toLinkPreview({ ...page, site_name: 'News' })).toMatchObject({ site: 'News' });
  });

  // In order: no title, a scheme other than HTTP or HTTPS, a path without a host, and a value that
  // isn't an object.
  it.each([[{ url: 'https://x.example' }], [{ ...page, url: 'ftp://x.example' }], [{ ...page, url: '/a' }], ['x']])(
    'returns no link preview for %j',
    (value) => {
      expect(toLinkPreview(value)).toBeNull();
    },
  );
});

it('reads an incomplete card from a connected app, but returns null if the card has no ID', () => {
  // Nearly every field is wrong or incomplete on purpose, so that one card covers the fallbacks of
  // the card, its details and its people.
  const card = toCard({
    id: '7',
    kind: 'riddle',
    status: 'lost',
    decided_by: { id: 4, name: 'Bo' },
    can_approve: 'true',
    row: {
      subject: 'Leave',
      deep_link: '//x',
      details: [{ label: ' ' }, { from: 'a' }],
      people: [{ name: 'Ana' }, {}],
    },
  });
  // The numeric string becomes a number, and the unknown kind and status get their defaults. The
  // string 'true' doesn't grant approval: canApprove needs a real boolean.
  expect(card).toMatchObject({ id: 7, kind: 'approval', status: 'pending', decidedBy: { id: 4 }, canApprove: false });
  expect(card?.row).toMatchObject({ subject: 'Leave', deepLink: null, summary: null });
  // The detail with a blank label and nothing else is dropped. The other one survives because it
  // describes a change, and its missing end becomes an empty string.
  expect(card?.row.details).toEqual([{ label: null, value: null, change: { from: 'a', to: '' } }]);
  // A person without a name is dropped.
  expect(card?.row.people).toEqual([{ name: 'Ana', line: null, imageUrl: null }]);
  expect([toCard({ kind: 'sign' }), toCardField('x')]).toEqual([null, null]);
});

describe('the metadata of a message', () => {
  // The due date includes a time, and there is a note title without a note ID. Both matter for the
  // expected result below.
  const task = { kind: 'ai_notepad_task', task_id: '12', title: ' Call ', due_on: '2024-05-01T10:00', note_title: 'N' };

  it('reads a notepad task from a message', () => {
    // The date loses its time. noteTitle is null although a title was sent, because a title is
    // used only together with a note ID.
    expect(toNotepadTask(task)).toEqual({
      taskId: 12,
      title: 'Call',
      dueOn: '2024-05-01',
      fromUserId: null,
      noteId: null,
      noteTitle: null,
    });
    // With a note ID, the title appears. A due date that can't be read becomes null and doesn't
    // cost the task.
    expect(toNotepadTask({ ...task, due_on: 'soon', note_id: 3 })).toMatchObject({ dueOn: null, noteTitle: 'N' });
    // Each case breaks one required field: an ID that is only partly numeric, an ID of 0, a blank
    // title and another kind.
    for (const bad of [{ task_id: '1x' }, { task_id: 0 }, { title: ' ' }, { kind: 'x' }]) {
      expect(toNotepadTask({ ...task, ...bad })).toBeNull();
    }
    expect(toSharedRecordTag(task)).toBeNull();
  });

  it('reads a link to a record that was shared from another app', () => {
    // The upper-case scheme must be accepted and kept as written, while the blank title becomes
    // null.
    const record = { kind: 'shared_record', url: ' HTTPS://x.example/1 ', title: ' ' };
    expect(toSharedRecordTag(record)).toEqual({ app: null, label: null, title: null, url: 'HTTPS://x.example/1' });
    // The address is what makes the tag useful, so one with another scheme rejects the whole tag.
    expect(toSharedRecordTag({ ...record, url: 'javascript:alert(1)' })).toBeNull();
  });
});

it('reads the source of a forwarded message', () => {
  const source = { message_id: '9', room_id: 5, note: 'See @[Ana](mention:8)', room_kind: 'secret', permalink: ' ' };
  expect(toForwardedFrom(source)).toEqual({
    messageId: 9,
    roomId: 5,
    author: { id: null, name: '' },
    roomLabel: '',
    roomKind: null,
    note: 'See @8',
    quotedText: '',
    attachmentCount: 0,
    permalink: null,
  });
  // Both IDs are required, and 0 doesn't count as one.
  expect(toForwardedFrom({ ...source, room_id: 0 })).toBeNull();
});

describe('AI details of a message', () => {
  // The kind is unknown, and the confirmers mix a numeric string, a fraction and a word, to check
  // how each is read.
  const action = { id: 'a', status: 'pending', kind: 'dance', permitted_confirmer_ids: ['12', 13.7, 'x'] };

  // If nothing valid remains, the result is undefined rather than an empty object: the second case
  // has an unknown provenance and a citation without text. In the third case, the citation without
  // IDs is dropped and the other one stays.
  it.each<[Payload, unknown]>([
    [{ provenance: 'summary' }, { provenance: 'summary' }],
    [{ provenance: 'boredom', citations: [{ room_id: 1, message_id: 2 }] }, undefined],
    [
      { citations: [{ room_id: 1, message_id: '2', text: 'x' }, { text: 'y' }] },
      { citations: [{ roomId: 1, messageId: 2, text: 'x' }] },
    ],
  ])('reads the AI details %j', (value, expected) => {
    expect(toAiAffordances(value)).toEqual(expected);
  });

  it('reads who may confirm an action of the AI', () => {
    // An unknown kind becomes 'generic'. In the list of IDs, 13.7 is cut to 13 and 'x' is left
    // out.
    expect(toActionRequest(action)).toMatchObject({ kind: 'generic', permittedConfirmerIds: [12, 13], summary: '' });
    // Unlike the kind, the status has no fallback, so an unknown one rejects the action. So does a
    // missing ID.
    expect([toActionRequest({ ...action, status: 'done' }), toActionRequest({ status: 'pending' })]).toEqual([
      undefined,
      undefined,
    ]);
  });
});

it('reads a poll, and keeps invalid options as empty ones', () => {
  const poll = { id: 3, options: [{ text: 'A', votes: -3 }, null, { text: 4, votes: '2' }], my_votes: [1, -1, '2'] };
  // The invalid option keeps its place, so vote 2 still refers to the third option. The negative
  // vote count becomes 0, the vote for index -1 is removed, and an author of null is read as 0.
  expect(toPoll({ ...poll, author_id: null })).toMatchObject({
    options: [
      { text: 'A', votes: 0 },
      { text: '', votes: 0 },
      { text: '4', votes: 2 },
    ],
    myVotes: [1, 2],
    totalVotes: 0,
    closed: false,
    authorId: 0,
  });
  expect([toPoll({ ...poll, id: '0' }), toPoll({}), toPoll([])]).toEqual([null, null, null]);
});

it('reads when a backup person will be notified', () => {
  // The first time is in seconds and the second in milliseconds. Both describe the same moment, so
  // the results must be equal.
  const escalation = { state: 'pending', escalate_at: 1_714_557_600, escalated_at: 1_714_557_600_000 };
  expect(toEscalation({ ...escalation, backup: { id: 4, name: 'Bo' } })).toMatchObject({
    escalateAt: 1_714_557_600_000,
    escalatedAt: 1_714_557_600_000,
    backupId: 4,
    pendingCount: null,
  });
  // A cancelled escalation isn't among the known states, so there is nothing to show.
  expect(toEscalation({ ...escalation, state: 'cancelled' })).toBeNull();
});

it('reads a scheduled message, and treats an unknown status as "scheduled"', () => {
  // The text has tags for a group and for a person, and both must turn into names.
  const message = toScheduledMessage({ id: 1, body: '@[Night](group:3) and @[Ana](mention:8)', status: 'lost' });
  expect(message).toMatchObject({ status: 'scheduled', text: '@Night and @Ana', parentMessageId: null });
  expect(message && isScheduledMessagePending(message)).toBe(true);
  expect(isScheduledMessagePending({ status: 'sent' })).toBe(false);
});

it('returns polls, voice transcripts and similar parts only if the payload contains them', () => {
  // A poll of null is a value and must appear in the result, whereas a missing poll must not. The
  // unknown transcript status becomes 'pending'.
  expect(messageExtrasOf({ poll: null, transcript: { status: 'odd' }, push_to_talk: true })).toEqual({
    poll: null,
    transcript: { status: 'pending', text: null, error: null },
    isPushToTalk: true,
  });
  expect(messageExtrasOf({})).toEqual({});
});
