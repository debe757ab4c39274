// @vitest-environment jsdom
import { describe, expect, it } from 'vitest';
import { fileExtensionOf, refusalForFile, toAttachmentRules } from './attachmentRules';
import { normalizeChannelLook, toAvatarSuggestion, toChannelLook } from './channelLook';
import { toChannelRow, toDeletedRoomRow } from './channelRows';
import { describeFailure, toServerRefusal } from './failures';
import { toMemberImportPreview } from './memberImport';
import type { AttachmentRules } from './records';
import { toPermissionCodes } from './toPermissionCodes';

it('reads the emoji and colour of a channel, and replaces an unknown colour', () => {
  // An overlong emoji text is dropped without losing the colour, so the channel still gets a look.
  expect(toChannelLook({ color: ' teal ', emoji: 'x'.repeat(40) })).toEqual({
    emoji: null,
    color: 'teal',
    chosen: false,
  });
  // Without a colour there is no look at all.
  expect(toChannelLook({ color: '' })).toBeNull();
  expect(normalizeChannelLook({ emoji: '🌱', color: 'mauve' })).toEqual({ emoji: '🌱', color: 'red' });
});

it('offers at most eight different emoji for a new channel', () => {
  // Of these twelve entries, the second 'a', ' b ' and the empty text are dropped, which leaves
  // nine, and the limit then cuts off 'i'. Limiting the list first would leave only five different
  // emoji from the first eight entries.
  const choices = ['a', 'b', 'a', ' b ', 'c', 'd', '', 'e', 'f', 'g', 'h', 'i'];
  const suggestion = toAvatarSuggestion({ avatar: { color: 'teal', emoji: '🌱' }, emoji_choices: choices });
  expect(suggestion?.emojiChoices).toEqual(['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h']);
  // An unknown colour makes the whole suggestion null here, whereas `normalizeChannelLook`
  // replaces it with red.
  expect(toAvatarSuggestion({ avatar: { color: 'mauve' } })).toBeNull();
});

it('drops unknown permissions, and invalid values of known ones', () => {
  // The valid letters depend on the permission: 'S' is kept for `im_permission` but dropped for
  // `can_view_member`.
  expect(toPermissionCodes({ im_permission: 'S', can_view_member: 'S', thread_replies: 'BG', other: 'B' })).toEqual({
    im_permission: 'S',
  });
});

describe('attachment rules', () => {
  // These rules are shared by the tables below. They list the extensions in capitals, while the
  // file names use 'Exe' and 'png', so the results hold only if case is ignored on both sides.
  const rules = toAttachmentRules({
    allowed_extensions: ['.PNG', 4],
    refused_extensions: { '.EXE': 'No programs.', '.x': '' },
  }) as AttachmentRules;

  // Only the last part of a path counts. The dot in the folder 'a.b' must not give 'notes' an
  // extension, and a name that begins with its only dot is an extension as a whole.
  it.each([
    ['C:\\a.b\\photo.png', '.png'],
    ['/a.b/notes', ''],
    ['.env', '.env'],
  ])('finds the file extension of %s', (name, extension) => {
    expect(fileExtensionOf(name)).toBe(extension);
  });

  // A file without an extension is let through, although the allowed list doesn't contain it. In
  // the last case, `$&` has a special meaning in the replacement text of `String.replace`, so this
  // checks that the extension reaches the message unchanged.
  it.each([
    ['setup.Exe', 'No programs.'],
    ['a.png', null],
    ['notes', null],
    ['a.$&', ".$& files aren't supported in chat."],
  ])('returns why the file %s may not be sent, or null if it may: %s', (name, refusal) => {
    expect(refusalForFile(name, rules)).toBe(refusal);
  });

  it('returns no attachment rules when the server lists neither allowed nor refused file types', () => {
    expect(toAttachmentRules({ allowed_extensions: [], refused_extensions: {} })).toBeNull();
    // Null rules mean no restriction, so even a program passes.
    expect(refusalForFile('setup.exe', null)).toBeNull();
  });
});

it('reads the rows of the channel browser and of the list of deleted rooms', () => {
  const channel = { id: '5', name: 'general', joined: true, join_restriction: { message: 'Ask first' } };
  const row = toChannelRow(channel);
  expect(row).toMatchObject({ id: 5, joined: true, joinRestriction: 'Ask first', memberCount: null, look: null });
  // `toBe` compares identity: the row must hold the received payload itself and not a copy.
  expect(row?.raw).toBe(channel);
  // Names are trimmed, and blank or non-text entries are dropped before the first three are taken.
  // Otherwise, the empty text and the 4 would use up places, and 'Bo' and 'Cy' would be missing.
  expect(
    toDeletedRoomRow({
      id: 5,
      room_type: 'Channel',
      participants: [' Ana ', '', 4, 'Bo', 'Cy', 'Di'],
      discarded_by: { id: 8, name: ' Ana ' },
      avatar: { color: 'teal' },
    }),
  ).toMatchObject({ kind: 'group', participants: ['Ana', 'Bo', 'Cy'], deletedBy: { id: 8, name: 'Ana' }, look: null });
  expect([toDeletedRoomRow({ id: 0 }), toChannelRow({})]).toEqual([null, null]);
});

// Each row holds the failure, the refusal meant for the user, and the description. In the
// description, a status outranks the error type: 'UE' appears alone, but gives way to "status
// 500". Fixed words such as 'UNKNOWN_ERROR' never become the user's message. The name of an error
// is added for a `TypeError`, but not for a plain `Error`.
it.each<[unknown, { code: string | null; message: string | null }, string]>([
  [{ error: { code: 'forbidden', message: ' ' } }, { code: 'forbidden', message: null }, 'forbidden'],
  [{ error: 'Not now', errorType: 'UE' }, { code: null, message: 'Not now' }, 'UE'],
  [{ error: 'UNKNOWN_ERROR', errorType: 'UE', status: 500 }, { code: null, message: null }, 'status 500'],
  [{ error: 'SERVER_DOWN_ERROR', errorType: 'SERVER_DOWN_ERROR' }, { code: null, message: null }, 'SERVER_DOWN_ERROR'],
  [{ status: 404 }, { code: null, message: null }, 'status 404'],
  [new TypeError('odd'), { code: null, message: null }, 'TypeError: odd'],
  [new Error('odd'), { code: null, message: null }, 'odd'],
  [{}, { code: null, message: null }, 'failed'],
  [undefined, { code: null, message: null }, 'failed'],
])('reads the server’s error from %j', (failure, refusal, description) => {
  expect(toServerRefusal(failure)).toEqual(refusal);
  expect(describeFailure(failure)).toBe(description);
});

it('reads the preview of a member import, and leaves out invalid values', () => {
  // The first row is ready but has no person, and the last has an unknown status, so both are
  // dropped. Ana's row keeps index 1, its position in the list as sent, while the third row brings
  // its own index 9. The counts of ready and pick rows cover just the rows that were kept, and 2.5
  // duplicates are cut to 2.
  const preview = toMemberImportPreview({
    rows: [
      { status: 'ready' },
      { status: 'ready', person: { id: '4', name: ' Ana ' } },
      { status: 'pick', index: 9, candidates: [{ id: 5, name: 'Bo' }, { name: 'nobody' }] },
      { status: 'odd' },
    ],
    counts: { duplicates: 2.5 },
    list: { visibility: 'secret' },
    settings: { carried: [{ setting: 'Invites', choice: 'Anyone' }, { setting: 'x' }], values: { im_permission: 'B' } },
    photo: { status: 'ready', signed_id: 's', url: 'ftp://x' },
    conversation: { for: 'room' },
  });
  expect(preview).toMatchObject({
    rows: [
      { index: 1, status: 'ready', person: { id: 4, name: 'Ana', detail: '' } },
      { index: 9, status: 'pick', person: null, candidates: [{ id: 5, available: true, hinted: false }] },
    ],
    counts: { ready: 1, pick: 1, notFound: 0, duplicates: 2, found: 2 },
    list: { visibility: '' },
    settings: { carried: [{ key: '', setting: 'Invites', choice: 'Anyone' }], values: { im_permission: 'B' } },
    photo: { status: 'ready', url: '' },
    conversation: { for: 'room', groupMemberLimit: 20 },
  });
  // A payload without rows gives no preview, just like null.
  expect([toMemberImportPreview({}), toMemberImportPreview(null)]).toEqual([null, null]);
});
