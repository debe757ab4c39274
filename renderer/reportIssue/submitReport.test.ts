// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { platform } from '../foundation/platform/platform';
import { endSession } from '../foundation/session/sessionLife';
import { store } from '../foundation/store/store';
import { recordPageCrash } from './diagnostics/pageCrashes';
import { newDraft } from './reportDraft';
import { submitReport } from './submitReport';

/**
 * The spaces around the description show that it is trimmed before it is sent.
 */
const draft = { ...newDraft('problem'), summary: 'Empty list', description: ' After sleep. ' };
/**
 * The empty role is deliberate: the report must then have no `reporter_role` at all.
 */
const auth = {
  ...store.getState().auth,
  isLoggedIn: true,
  domain: 'acme.example',
  currentUserId: 7,
  currentUserName: 'Jo',
  user: { email: 'jo@acme.example', role: '' },
};

/**
 * The fake host and server read these variables at each call, so a test can replace them after the
 * setup has run.
 */
let hostResponses: Record<string, unknown>;
let sent: Array<{ address: string; body: unknown }>;
let fakeServer: (address: string, file?: File) => Response;

beforeEach(() => {
  // Forgets a report whose response was lost in the previous test. Otherwise, its text would be sent again in the next
  // test.
  endSession();
  // There is no `get-log-bundle` here, so by default the report falls back to the end of the log
  // as a text file.
  hostResponses = {
    'get-log-tail': { filename: 'main.log', text: 'GET /a?token=abc' },
    'get-crash-dump-archive': { count: 3, data: new Uint8Array([1]), filename: 'dumps.zip' },
    'get-window-raise-trace': { text: 'raised' },
  };
  // A channel without an entry rejects, so leaving one out simulates a host call that fails.
  vi.spyOn(platform.ipc, 'invoke').mockImplementation(
    async (channel) => hostResponses[channel] ?? Promise.reject(new Error(`no ${channel}`)),
  );
  sent = [];
  // Uploads are told from reports by their file. The returned address contains the file name,
  // which lets tests check which files were attached and in what order.
  fakeServer = (_address, file) =>
    file
      ? Response.json({ success: true, url: `store/${file.name}` })
      : Response.json({ issue_id: 'C-1' }, { status: 201 });
  vi.stubGlobal('fetch', async (address: string, { body, credentials }: RequestInit) => {
    // Holds for uploads and reports alike: neither may carry the user's cookies.
    expect(credentials).toBe('omit');
    const file = body instanceof FormData ? (body.get('file') as File) : undefined;
    // Recorded before the server answers, so a request whose response gets lost is listed too.
    sent.push({ address, body: file ?? JSON.parse(String(body)) });
    return fakeServer(address, file);
  });
  localStorage.clear();
});

/**
 * The report follows the uploads, so it is the last request. If an upload was refused, this would
 * be a file instead.
 */
const report = () => sent.at(-1)?.body as Record<string, unknown>;

/** Sends a report without logs, and skips the pauses between attempts. */
async function submitQuickly() {
  // The fake clock must be in place before the submission schedules its pauses. The 20 seconds
  // have to cover all of them together, because a timer still waiting on the fake clock doesn't
  // fire once the real timers are back.
  vi.useFakeTimers();
  const submitting = submitReport({ ...draft, includeLogs: false }, auth);
  await vi.advanceTimersByTimeAsync(20_000);
  vi.useRealTimers();
  return submitting;
}

test('attaches the screenshot, the user’s files and the logs to a report, and removes tokens from the logs', async () => {
  // The null is a load without a crash and isn't stored. The two equal reasons appear once in the
  // report.
  for (const reason of ['oom', null, 'oom']) recordPageCrash(5, reason);
  const files = {
    screenshot: new File(['s'], 'window.png', { type: 'image/png' }),
    includeScreenshot: true,
    attachments: [{ id: 'attachment-1', file: new File(['a'], 'a.txt', { type: 'text/plain' }) }],
  };
  const outcome = await submitReport({ ...draft, ...files }, auth);
  expect(outcome).toEqual({ phase: 'sent', issueId: 'C-1', duplicate: false, logsOmitted: false });
  expect(report().attachments).toMatchObject([
    { url: 'store/window.png' },
    { url: 'store/a.txt' },
    { url: expect.stringMatching(/^store\/logs_\d{8}_\d{6}\.txt$/) },
    { url: 'store/dumps.zip' },
    { url: 'store/window-raise-trace.txt' },
  ]);
  // Index 2 is the log, because the screenshot and a.txt are uploaded before it.
  expect(await (sent[2] as { body: File }).body.text()).toBe('GET /a?token=[REDACTED]');
  expect(report()).toMatchObject({
    title: 'Desktop General Issue: Empty list',
    category: 'bug',
    priority: 'high',
    category_data: { claimed_reporter_user_id: '7', logs_attached: true, crash_dump_count: 3, crash_reasons: ['oom'] },
    reporter_name: 'Jo',
    reporter_email: 'jo@acme.example',
  });
  expect(report()).not.toHaveProperty('reporter_role');
  // Left out for a signed-in user; a report without a sign-in has it as false.
  expect(report().category_data).not.toHaveProperty('signed_in');
  const description = String(report().description);
  expect(description.startsWith('After sleep.\n\n---\nContext:\nSurface: /\n')).toBe(true);
  expect(description.endsWith('\n\n---\nCrash:\nRenderer crash reasons: oom\nCrash dumps: 3 attached')).toBe(true);
  expect(localStorage.getItem('renderProcessCrash')).toBeNull();
});

test('attaches all logs to a report if they are small enough', async () => {
  // With a bundle from the host, the log is a zip file. The two empty objects match any crash
  // dumps and trace, but they fix the number of attachments at three.
  hostResponses['get-log-bundle'] = { data: new Uint8Array([1]) };
  await submitReport(draft, auth);
  expect(report().attachments).toMatchObject([{ url: expect.stringMatching(/logs_\d{8}_\d{6}\.zip$/) }, {}, {}]);
});

test('sends a report without logs if they can’t be read, and tells the user', async () => {
  // Replaces all responses, so both log requests and the trace fail. The dumps are reported only
  // as a count, which leaves nothing to attach, yet the report is still sent.
  hostResponses = { 'get-crash-dump-archive': { count: 3, tooLarge: true } };
  expect(await submitReport(draft, auth)).toMatchObject({ phase: 'sent', logsOmitted: true });
  expect(report()).not.toHaveProperty('attachments');
  expect(report().description).toContain(
    'Crash dumps: 3 found, too large to attach — ask the reporter for them\n\n---\n(The',
  );
});

test('sends a report to the default server if the user has no company yet', async () => {
  // The spaces show that the name and the email address are trimmed before they are sent.
  const contact = { name: ' Jo ', email: 'jo@acme.example ' };
  const question = { ...draft, kind: 'question', includeLogs: false, contact } as const;
  await submitReport(question, { ...auth, isLoggedIn: false, domain: '' });
  // A single request means that no file was uploaded before the report.
  expect(sent).toHaveLength(1);
  expect(sent[0]?.address).toBe('https://www.discovery.example/api/issue_reports');
  expect(report()).toMatchObject({
    title: 'Desktop Question: Empty list',
    reporter_name: 'Jo',
    reporter_email: 'jo@acme.example',
    category_data: { signed_in: false, no_workspace: true, logs_attached: false },
  });
});

test('sends no report if some of its files could not be uploaded, and lists these files', async () => {
  // The status is 200 for each file, so only `success` decides. Since b.txt is accepted, the test
  // also shows that the message names just the failed files and that one success isn't enough to
  // send the report.
  fakeServer = (_address, file) => Response.json({ success: file?.name === 'b.txt', url: 'x' });
  const attachments = ['a.txt', 'b.txt', 'c.txt'].map((name) => ({ id: name, file: new File(['x'], name) }));
  expect(await submitReport({ ...draft, attachments }, auth)).toEqual({
    phase: 'failed',
    message: 'a.txt, c.txt could not be uploaded. Remove it to send without it, or try again.',
  });
  expect(sent.every(({ address }) => address.endsWith('/upload_file'))).toBe(true);
});

/**
 * Creates a new response at each call, because a body can be read only once and the report may be
 * sent several times.
 */
const rejected = (body: object | string, status: number) => () => new Response(JSON.stringify(body), { status });
test.each([
  ['the server’s error message', rejected({ message: 'Closed.' }, 422), 'Closed.'],
  ['the server’s list of errors', rejected({ errors: ['One', 2, 'Two'] }, 422), 'One, Two'],
  [
    'a general message if the server gives no reason',
    rejected({ message: '' }, 500),
    'The report could not be filed. Please try again.',
  ],
  [
    'that the server can’t be reached',
    () => {
      // `fetch` rejects with this type of error when the connection fails, so no HTTP status
      // exists and the message is about the connection.
      throw new TypeError('Failed to fetch');
    },
    'Could not reach your workspace. Check your connection and try again.',
  ],
])('when a report can’t be sent, shows %s', async (_case, respond, message) => {
  fakeServer = respond;
  expect(await submitQuickly()).toEqual({ phase: 'failed', message });
});

test('after a lost response, sends the report again with the same title and description', async () => {
  const respond = fakeServer;
  fakeServer = () => {
    throw new TypeError('Failed to fetch');
  };
  location.hash = '#/home';
  // Each attempt loses its response, so it remains open whether the server has the report. Its
  // title and description are therefore kept for the next submission.
  await submitQuickly();
  const { title, description } = report();
  fakeServer = respond;
  // The description names the current page, so it would differ here if it were built again.
  location.hash = '#/login';
  await submitReport({ ...draft, includeLogs: false }, auth);
  expect(report()).toMatchObject({ title, description });
  // The previous submission got its response, so the kept text is gone and this description is
  // built anew, now with `/login`.
  await submitReport({ ...draft, includeLogs: false }, auth);
  expect(report().description).not.toBe(description);
});

test('shows no error when the report was received but the response was lost', async () => {
  fakeServer = () => {
    // The first call replaces the server and then loses the connection, so the second attempt is
    // answered as if the first had arrived.
    fakeServer = () => Response.json({ issue_id: 'C-1', duplicate_submission: true });
    throw new TypeError('Failed to fetch');
  };
  // The server reports a duplicate, but the app's own second attempt caused it, so the user isn't
  // told of one.
  expect(await submitQuickly()).toMatchObject({ phase: 'sent', issueId: 'C-1', duplicate: false });
  expect(sent.map(({ body }) => body)).toEqual([report(), report()]);
});

test('treats a report as sent even if the response can’t be read', async () => {
  // The status alone shows that the report was filed; only its ID stays unknown.
  fakeServer = () => new Response('<html>', { status: 201 });
  expect(await submitReport({ ...draft, includeLogs: false }, auth)).toMatchObject({ phase: 'sent', issueId: null });
});
