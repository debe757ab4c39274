// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { canSend, newDraft, ownDraft, prepared, reopened, withFiles, withKind, withoutAttachment } from './reportDraft';
import { normalizeBaseUrl, reportIssueTitle } from './reportHelpers';

/**
 * The limits in `reportTables` are 10 of these for ordinary files and 50 for videos.
 */
const MEGABYTE = 1_048_576;
/**
 * Has the two texts that each kind requires, but no severity, so as a problem it is still
 * incomplete.
 */
const written = { ...newDraft('problem'), summary: 'Empty list', description: 'After sleep.' };
const signedInNow = { signedIn: true, recentCrash: false };
const opening = { openContext: signedInNow, screenshot: null, knownEmail: '' };

/**
 * Shadows the size of an empty file with its own property, so that the limits can be tested
 * without allocating 50 megabytes.
 */
function file(name: string, type: string, size = 1): File {
  return Object.defineProperty(new File([], name, { type }), 'size', { value: size });
}

// Each row holds a draft, whether the user is signed in, and whether sending is allowed. The
// address `jo@a` fails because a dot is needed after the @. The idea has a type, so that only its
// importance is missing.
test.each([
  ['can’t report a problem without a severity', written, true, false],
  [
    'can report a problem with a severity',
    { ...written, answers: { ...written.answers, severity: 'low' } },
    true,
    true,
  ],
  ['can send a question from a signed-in user', { ...written, kind: 'question' }, true, true],
  ['can’t send a question with a blank summary', { ...written, kind: 'question', summary: ' \n' }, true, false],
  ['can’t send a question without a name and an email address', { ...written, kind: 'question' }, false, false],
  [
    'can’t send a question with an incomplete email address',
    { ...written, kind: 'question', contact: { name: 'Jo', email: 'jo@a' } },
    false,
    false,
  ],
  [
    'can send a question with a complete email address',
    { ...written, kind: 'question', contact: { name: 'Jo', email: 'jo@a.b' } },
    false,
    true,
  ],
  [
    'can’t send an idea without an importance',
    { ...written, kind: 'idea', answers: { ...written.answers, ideaType: 'x' } },
    true,
    false,
  ],
] as const)('the report form %s', (_case, draft, signedIn, expected) => {
  expect(canSend(draft, signedIn)).toBe(expected);
});

test('selects the kind of problem in a report automatically until the user has chosen one', () => {
  const crashed = { signedIn: false, recentCrash: true };
  // Both reasons for a suggestion apply here, and the crash wins over the missing sign-in.
  const first = prepared(newDraft('problem'), { ...opening, openContext: crashed, knownEmail: 'jo@acme.example' });
  expect(first.answers.problemType).toBe('crash');
  expect(first.contact.email).toBe('jo@acme.example');
  // The problem type still equals the suggestion, so the draft counts as untouched and `crash` may
  // be replaced with `login`.
  const second = prepared(first, { ...opening, openContext: { signedIn: false, recentCrash: false } });
  expect(second.answers.problemType).toBe('login');
  // `sync` is neither `general` nor the suggested `login`, so it counts as the user's choice. It
  // must survive a change of kind and another preparation, whereas the log setting returns to the
  // default of each kind.
  const chosen = { ...second, answers: { ...second.answers, problemType: 'sync' } };
  const there = withKind(withKind(chosen, 'question'), 'problem');
  expect(prepared(there, opening).answers.problemType).toBe('sync');
  expect([withKind(chosen, 'question').includeLogs, there.includeLogs]).toEqual([false, true]);
});

test('shows the text of a report only to the user who wrote it', () => {
  // A draft without an account goes to the first user who signs in. From then on, another account,
  // or none, gets an empty draft.
  const ann = ownDraft(written, 'acme|1');
  expect(ownDraft(ann, null)).toMatchObject({ summary: '', description: '', account: null });
  expect(ownDraft(ann, 'acme|1').summary).toBe('Empty list');
  expect(ownDraft(ann, 'acme|2')).toMatchObject({ summary: '', description: '', account: 'acme|2' });
});

test('keeps the text of a report after an error, and clears it after the report was sent', () => {
  const contact = { name: 'Jo', email: 'jo@acme.example' };
  const failed = { ...written, contact, submitState: { phase: 'failed', message: 'no' } } as const;
  expect(reopened(failed, 'problem')).toEqual({ ...failed, submitState: { phase: 'idle' } });
  const sent = {
    ...failed,
    submitState: { phase: 'sent', issueId: null, logsOmitted: false, duplicate: false },
  } as const;
  // The contact survives because the empty form that is spread over a sent draft has no contact
  // field.
  expect(reopened(sent, 'idea')).toMatchObject({
    kind: 'idea',
    summary: '',
    description: '',
    contact,
    submitState: { phase: 'idle' },
  });
});

test('accepts files for a report up to the size limit, and shows an error for each rejected file', () => {
  // A file of exactly the limit is accepted, and one byte more is refused. `VIDEO/mp4` gets the
  // larger limit because case is ignored. The file e.txt is refused for its empty type; its name
  // isn't considered.
  const picked = withFiles(written, [
    file('a.pdf', 'application/pdf', 10 * MEGABYTE),
    file('b.pdf', 'application/pdf', 10 * MEGABYTE + 1),
    file('c.mp4', 'VIDEO/mp4', 50 * MEGABYTE),
    file('d.zip', 'application/zip'),
    file('e.txt', ''),
  ]);
  expect(picked.attachments.map(({ file: { name } }) => name)).toEqual(['a.pdf', 'c.mp4']);
  expect(picked.attachmentNotices.map((notice) => notice.slice(0, 10))).toEqual([
    'b.pdf is o',
    "d.zip isn'",
    "e.txt isn'",
  ]);
  // The counter stays at 2 after the removal, so the new file gets `attachment-3` and no ID is
  // used twice. Adding files also replaces the earlier notices.
  const next = withFiles(withoutAttachment(picked, 'attachment-2'), [file('f.png', 'IMAGE/PNG')]);
  expect(next.attachments.map(({ id }) => id)).toEqual(['attachment-1', 'attachment-3']);
  expect(next.attachmentNotices).toEqual([]);
});

test.each([
  ['acme.example/', 'https://acme.example'],
  ['HTTP://acme.example:8080', 'HTTP://acme.example:8080'],
  ['http://', null],
  [' ', null],
])('converts the server address %j to %j', (text, expected) => expect(normalizeBaseUrl(text)).toBe(expected));

// Whitespace is collapsed before the length is checked. The ellipsis appears only when something
// was cut, here the last of 201 characters.
test.each([
  [' a\n b ', 'other', 'Desktop Idea: a b'],
  [' ', 'the  description', 'Desktop Idea: the description'],
  ['', '', 'Desktop Idea'],
  ['x'.repeat(201), '', `Desktop Idea: ${'x'.repeat(200)}…`],
])('creates a title for a report with the summary %j', (summary, description, expected) => {
  expect(reportIssueTitle('Idea', summary, description)).toBe(expected);
});
