// @vitest-environment jsdom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { lateBound } from '../../foundation/lateBound';
import { AppNav } from '../../foundation/session/AppNav';
import * as sessionLife from '../../foundation/session/sessionLife';
import { transactions } from '../../server/transactions';
import { HttpFailure } from '../../server/transport/sendHttp';
import { AiNotepadApiError, apiErrorMessage } from './AiNotepadApiError';
import { aiNotepadService as service } from './aiNotepadService';
import { toNotepadApiError } from './toNotepadApiError';

/**
 * A note as the server returns it, with no start time: occurred_at is null and started_at is
 * missing. Tests spread it and override single fields.
 */
const row = {
  id: 5,
  status: 'completed',
  source: 'upload',
  notebook_id: null,
  occurred_at: null,
  created_at: '2026-01-02T10:00:00Z',
  updated_at: '2026-01-03T10:00:00Z',
  action_items_open_count: 0,
  action_items_total_count: 0,
};

/** Mocks the functions that send requests. They all return an empty object. */
const spyOnVerbs = () => ({
  get: vi.spyOn(transactions, 'getRequest').mockResolvedValue({}),
  post: vi.spyOn(transactions, 'postRequest').mockResolvedValue({}),
  patch: vi.spyOn(transactions, 'patchRequest').mockResolvedValue({}),
  remove: vi.spyOn(transactions, 'deleteRequest').mockResolvedValue({}),
});
/**
 * The cast only fills the variables until beforeEach assigns the real spies, which happens before
 * each test.
 */
let { get, post, patch, remove }: ReturnType<typeof spyOnVerbs> = {} as never;

beforeEach(() => {
  ({ get, post, patch, remove } = spyOnVerbs());
});
// Some tests switch on fixture mode in localStorage or replace fetch. Without this cleanup, later
// tests would get sample data or the wrong responses.
afterEach(() => {
  localStorage.clear();
  vi.unstubAllGlobals();
});

describe('errors of notepad requests', () => {
  const field = { field: 'title', message: 'Too long.', code: 'too_long' };
  const refusal = { error: { code: 'forbidden', message: 'No.' } };
  // Each case gives the failure, the fields expected in the error, and the text that callers may
  // show. That text is empty for unknown_error, although the error itself has a message. With
  // status 429 and no waiting time in the response, 60 seconds are expected.
  it.each([
    [
      'an invalid field',
      { status: 422, errors: [field] },
      { code: 'too_long', message: 'Too long.', fieldErrors: [field] },
      'Too long.',
    ],
    [
      'invalid data without a named field',
      { status: 422, errors: [] },
      { code: 'validation_error', message: 'save validation failed' },
      'save validation failed',
    ],
    ['a rejected request', { ...refusal, status: 403 }, { code: 'forbidden', status: 403 }, 'No.'],
    ['too many requests', { ...refusal, status: 429 }, { status: 429, retryAfterMs: 60_000 }, 'No.'],
    ['an ended session', { error: 'Sign in', errorType: 'A' }, { code: 'unknown_error', message: 'save failed' }, ''],
    ['a lost connection', new Error('Failed to fetch'), { code: 'unknown_error', message: 'Failed to fetch' }, ''],
    [
      'an error whose cause contains the response',
      new Error('x', { cause: new HttpFailure({ status: 404, data: refusal }) }),
      { code: 'forbidden', status: 404 },
      'No.',
    ],
  ])('the error for %s has the expected code and message', (_name, failure, expected, words) => {
    // The second argument names the operation and appears in fallback messages such as "save
    // failed".
    const error = toNotepadApiError(failure, 'save');
    expect(error).toMatchObject(expected);
    expect(apiErrorMessage(error)).toBe(words);
  });
});

describe('loading lists of notes', () => {
  it('a request for a list of notes contains the search text and the sort order', async () => {
    get.mockResolvedValue({
      meetings: [
        { ...row, match: { field: 'title' } },
        { ...row, id: 6 },
      ],
      meta: { has_more: true, next_cursor: 40 },
    });
    // The search text is sent with its spaces, but match_query is trimmed. A limit of 0 is kept,
    // while the null filter and the page are left out. The request below, which has no search
    // text, does contain its page.
    const page = await service.listMeetings('t', { q: ' plan ', page: 3, limit: 0, filter: null });
    expect(get.mock.lastCall?.[0]).toBe('/api/v1/ai_notepad/meetings?limit=0&q=%20plan%20');
    expect(page).toMatchObject({ nextCursor: 40, hasMore: true });
    // Only the first note has a match, so only that one gets the search text.
    expect(page.meetings.map((each) => each.match_query)).toEqual(['plan', undefined]);
    await service.listMeetings('t', { sort: 'title', page: 3 });
    expect(get.mock.lastCall?.[0]).toBe('/api/v1/ai_notepad/meetings?sort=title&page=3');
  });

  it('loading a list of notes fails if the response contains no list', async () => {
    // The spy's default response is an empty object, so there is a response, but no list in it.
    await expect(service.listMeetings('t')).rejects.toMatchObject({ code: 'invalid_response' });
  });
});

it('if there is no response, loading fails instead of returning an empty list or note', async () => {
  get.mockResolvedValue(undefined);
  // The methods are called here without the service object, so they must not depend on "this".
  for (const read of [service.listActionItems, service.getTranscript, service.getMeeting, service.getArtifacts])
    await expect(read('t', 5)).rejects.toBeInstanceOf(AiNotepadApiError);
});

it.each([
  ['creates', () => service.createNotebook('t', { title: 'Plans' })],
  ['renames', () => service.renameNotebook('t', 5, 'Plans')],
  ['deletes', () => service.deleteNotebook('t', 5)],
])('if the user %s a notebook while the list is loading, loads the list again', async (_, change) => {
  remove.mockResolvedValue({ deleted: true });
  // The change happens while the first request is running, so its response with the notebook "Old"
  // is out of date. The service must discard it and return the second response, with ID 6.
  get.mockImplementationOnce(async () => {
    await change();
    return { notebooks: [{ id: 5, title: 'Old' }] };
  });
  get.mockResolvedValue({ notebooks: [{ id: 6, title: 'New' }] });
  expect(await service.listNotebooks('t')).toMatchObject([{ id: 6 }]);
});

it('a notebook is created or deleted only once, even if the first response is lost', async () => {
  // Makes the pause before a new attempt end at once, so that the test doesn't wait.
  vi.spyOn(sessionLife, 'pauseInSession').mockResolvedValue(null);
  // The first response is lost, and the second attempt finds no notebook. That counts as success,
  // because the first request may already have deleted it. The number of unfiled notes is then
  // unknown, hence null.
  remove.mockRejectedValueOnce(new Error('Failed to fetch')).mockRejectedValueOnce({ status: 404, error: {} });
  expect(await service.deleteNotebook('t', 5)).toEqual({ unfiledNotes: null });
  post.mockRejectedValueOnce(new Error('Failed to fetch'));
  await service.createNotebook('t', { title: 'Plans' });
  // The headers are the sixth argument. Two requests with one distinct key mean that the retry has
  // reused the key, which lets the server recognise the repetition.
  const keys = post.mock.calls.map(([, , , , , headers]) => headers?.['Idempotency-Key']);
  expect([keys.length, new Set(keys).size]).toEqual([2, 1]);
});

it('loads a note again if this page has changed it during the request', async () => {
  // Holds the unfinished requests in order, so the test decides when each one gets its response.
  const resolvers: Array<(response: unknown) => void> = [];
  get.mockImplementation(() => new Promise((resolve) => resolvers.push(resolve as never)));
  const reading = service.getMeeting('t', 5);
  // A change to note 6 and one to note 5 both happen during the request for note 5.
  await service.updateMeetingNotes('t', 6, 'other');
  await service.updateMeetingNotes('t', 5, 'new');
  resolvers.shift()?.({ meeting: { ...row, notes_html: 'old' } });
  // The old response has been taken from the queue, so a new entry means that the service has
  // asked again.
  await vi.waitFor(() => expect(resolvers).toHaveLength(1));
  resolvers.shift()?.({ meeting: { ...row, notes_html: 'new' } });
  expect((await reading)?.notes_html).toBe('new');
  expect(get).toHaveBeenCalledTimes(2);
});

it('does not load a note again when the app subscribes to push events or creates another note during the request', async () => {
  // One response serves both calls below: the subscription gets auth, and the new note gets
  // meeting.
  post.mockResolvedValue({ auth: 'a', meeting: row });
  get.mockResolvedValue({ meeting: row });
  get.mockImplementationOnce(async () => {
    await service.getPusherAuth('t', 'private-ai-notepad-meeting-5', '1.1');
    await service.createQuickNote('t', { text: 'Milk' });
    return { meeting: row };
  });
  await service.getMeeting('t', 5);
  expect(get).toHaveBeenCalledOnce();
});

it('loads a note with its parts, and leaves out invalid parts', async () => {
  const artifacts = { status: 'ready', summary: null, decisions: [], risks: [], themes: [], error_message: null };
  // A transcript of null is invalid, so the result must lack that key altogether instead of
  // containing null. The numeric ID of the action item becomes the string "1".
  get.mockResolvedValue({ meeting: row, artifacts, action_items: [{ id: 1, text: 'Call' }], transcript: null });
  const bundle = await service.getMeetingBundle('t', 5);
  expect(bundle).toMatchObject({
    meeting: { id: 5, started_at: row.created_at },
    artifacts,
    actionItems: [{ id: '1' }],
  });
  expect(bundle).not.toHaveProperty('transcript');
});

// Plain text is escaped and each line becomes a paragraph, with a line break inside the one for an
// empty line. If there is HTML, it wins over the plain text. A note with neither gives an empty
// string.
it.each([
  [{ notes: 'A & B\n\nC', notes_html: null }, '<p>A &amp; B</p><p><br></p><p>C</p>'],
  [{ notes: 'A', notes_html: '<h1>A</h1>' }, '<h1>A</h1>'],
  [{ notes: null }, ''],
])('loads the text of the note %j, even if the server only has it as plain text', async (given, html) => {
  get.mockResolvedValue({ meeting: { ...row, ...given } });
  expect((await service.getMeeting('t', 5))?.notes_html).toBe(html);
});

describe('requests that change data', () => {
  it('saving a change fails if there is no response', async () => {
    // In this mode the fake clock jumps to the next timer by itself, so waiting times between
    // attempts pass at once.
    vi.useFakeTimers().setTimerTickMode('nextTimerAsync');
    // Undefined means that no response came, so the change may not have been saved. The next test
    // has an empty string instead, which is a response and counts as success.
    for (const verb of [post, patch, remove]) verb.mockResolvedValue(undefined);
    const failed = { name: 'AiNotepadApiError', code: 'unknown_error' };
    await expect(service.deleteMeeting('t', 5)).rejects.toMatchObject(failed);
    await expect(service.setMeetingPinned('t', 5, true)).rejects.toMatchObject(failed);
    await expect(service.updateMeetingNotes('t', 5, '<p>x</p>')).rejects.toMatchObject(failed);
    await expect(service.addMember('t', 5, { userId: 2 })).rejects.toMatchObject(failed);
    vi.useRealTimers();
  });

  it('saving a change succeeds if the response is empty', async () => {
    remove.mockResolvedValue('');
    await expect(service.deleteMeeting('t', 5)).resolves.toBeNull();
  });

  it('if the server rejects a change, the error contains the HTTP status', async () => {
    const response = {
      status: 422,
      data: { errors: [{ field: 'notes_html', message: 'Too long.', code: 'too_long' }] },
    };
    // Brings back the real patch function, so that the status passes through the actual transport
    // code and only fetch is replaced.
    patch.mockRestore();
    vi.stubGlobal('fetch', async () => new Response(JSON.stringify(response.data), { status: response.status }));
    await expect(service.updateMeetingNotes('t', 5, 'x')).rejects.toMatchObject({ code: 'too_long', status: 422 });
  });

  // A key with visible characters is sent unchanged, including its spaces. One that consists of
  // spaces is replaced with a random UUID.
  it.each([
    [' my key ', ' my key '],
    ['  ', expect.stringMatching(/^[\da-f-]{36}$/)],
  ])(
    'a change is sent with the idempotency key %j, or with a new key if this one is blank',
    async (idempotencyKey, sent) => {
      await service.createQuickNote('t', { text: 'Hi', notebookId: null, idempotencyKey });
      const [path, body, , , , headers] = post.mock.lastCall ?? [];
      expect(path).toBe('/api/v1/ai_notepad/meetings');
      // The conversion to JSON and back drops undefined fields, as sending does. A notebook ID of
      // null must not be in the body either.
      expect(JSON.parse(JSON.stringify(body))).toEqual({ source: 'quick_note', text: 'Hi' });
      expect(headers).toEqual({ 'Idempotency-Key': sent });
    },
  );

  it('changes with invalid parameters are not sent', async () => {
    await expect(service.regenerate('t', 5, 'outline' as never)).rejects.toMatchObject({ code: 'unsupported_target' });
    // An ID of a template must be a positive whole number. These values break that rule in three
    // ways: zero, negative and fractional.
    for (const template of [0, -1, 2.5]) {
      const refused = service.reshapeMeeting('t', 5, template);
      await expect(refused).rejects.toMatchObject({ code: 'note_template_id_required' });
    }
    expect(post).not.toHaveBeenCalled();
  });

  it("if the server rejects the title of a note, the error contains the server's error code", async () => {
    // Here the error is a plain string instead of an object with a code and a message. The string
    // becomes the code, and the message is made from the name of the operation.
    patch.mockRejectedValue({ error: 'title_taken', status: 409 });
    await expect(service.renameMeeting('t', 5, 'A')).rejects.toMatchObject({
      code: 'title_taken',
      message: 'renameMeeting failed',
    });
  });
});

describe('sending a note while its window closes', () => {
  // The JSON around the text takes 17 characters, so 59,983 letters "x" give a body of exactly
  // 60,000, which is still sent. One more is too many. The limit counts bytes: "é" takes two in
  // UTF-8, so 30,000 of them give 60,017 bytes and are refused, despite only 30,017 characters.
  const overhead = JSON.stringify({ notes_html: '' }).length;
  it.each([
    ['x'.repeat(60_000 - overhead), true],
    ['x'.repeat(60_001 - overhead), false],
    ['é'.repeat(30_000), false],
  ])('a note is sent while its window closes, but only if its text is short enough', (html, isSent) => {
    const sent = vi.fn(async () => new Response());
    vi.stubGlobal('fetch', sent);
    AppNav.Set('domain', 'a.example.com');
    // The result is returned directly and not as a promise, since a closing window can't wait for
    // one.
    expect(service.saveMeetingNotesOnUnload('t', 5, html)).toBe(isSent);
    expect(sent).toHaveBeenCalledTimes(isSent ? 1 : 0);
  });
});

// In the second case the request succeeds, but its response is the empty object from beforeEach.
// Both cases must give a result instead of an error.
it.each([
  [{ status: 404 }, { kind: 'unsupported' }],
  [undefined, { kind: 'unsupported' }],
])("detects from %o that the server can't return the status of a rewrite by the AI", async (failure, outcome) => {
  if (failure) get.mockRejectedValue(failure);
  await expect(service.getSectionRevision('t', 5, 8)).resolves.toEqual(outcome);
});

it.each([{ status: 403 }, { error: { code: 'not_found', message: 'No.' } }])(
  'suggests no chat if the server returns the error %o',
  async (failure) => {
    // A suggestion is optional, so a refusal gives null and doesn't reach the caller as an error.
    get.mockRejectedValue(failure);
    await expect(service.getSuggestedChat('t', 5)).resolves.toBeNull();
  },
);

it('returns sample data in fixture mode', async () => {
  localStorage.setItem('USE_AI_NOTEPAD_FIXTURES', 'true');
  // The status filter applies to the sample data too.
  expect((await service.listMeetings('t', { status: 'failed' })).meetings).toHaveLength(1);
  // The new member must show up in the roster that is read next, so changes to the sample data are
  // kept between calls.
  await service.addMember('t', 'm_01', { userId: 'u_04', role: 'editor', name: 'Mei' });
  const { members } = await service.getMemberRoster('t', { kind: 'note', id: 'm_01' });
  expect(members.map(({ name }) => name)).toContain('Mei');
  expect(get).not.toHaveBeenCalled();
  // Only the exact value "true" switches the mode on. It is read anew for each call, so the next
  // one goes to the server.
  localStorage.setItem('USE_AI_NOTEPAD_FIXTURES', 'TRUE');
  await service.getArtifacts('t', 5);
  expect(get).toHaveBeenCalledTimes(1);
});

it('sends the IDs of the selected notes along with a question', async () => {
  // The status 422 makes the call fail early. The test needs only the request, not an answer.
  const ask = vi.fn(async (_address: string, _request: RequestInit) => new Response('{}', { status: 422 }));
  vi.stubGlobal('fetch', ask);
  AppNav.Set('domain', 'a.example.com');
  // The listed notes take precedence over the scope "all": the body says "selected" and contains
  // their IDs.
  const question = { message: 'Who?', contextMeetingIds: [1, 2], sourceScope: 'all' };
  await expect(service.sendChatMessage('t', question)).rejects.toBeInstanceOf(AiNotepadApiError);
  const [address, request] = ask.mock.lastCall ?? [];
  expect(address).toMatch(/a\.example\.com\/api\/v1\/ai_notepad\/chat$/);
  expect(JSON.parse(String(request?.body))).toEqual({ message: 'Who?', source_scope: 'selected', meeting_ids: [1, 2] });
});

it('asks a question again with a new token if the old one has expired', async () => {
  const answer = new Response('data: [DONE]');
  const ask = vi.fn(async (_address: string, _request: RequestInit) => answer);
  // Applies to the first request only. The second one gets the answer.
  ask.mockResolvedValueOnce(new Response('{}', { status: 401 }));
  vi.stubGlobal('fetch', ask);
  lateBound.setAuthService({ refresh: async () => 'new' } as never);
  // The very same response object is expected, so the service must hand it over instead of a copy
  // or its parsed content.
  expect(await service.sendChatMessage('old', { meetingId: 5, message: 'Who?' })).toBe(answer);
  expect(ask.mock.lastCall?.[1].headers).toMatchObject({ Authorization: 'Bearer new' });
});
