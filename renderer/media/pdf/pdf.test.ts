// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { iDBConnection } from '../../foundation/database/iDBConnection';
import { AppNav } from '../../foundation/session/AppNav';
import { isPresignedUrlFresh } from './isPresignedUrlFresh';
import { pdfExternalFileName } from './openPdfInDefaultApp';
import { clearPdfCache, getCachedPdf, putCachedPdf } from './pdfAttachmentCache';
import { loadPdf, type PdfLoaderState, pdfAddresses } from './pdfDocumentLoader';
import { pdfViewerKeyCommand } from './pdfViewerKeyCommand';
import { currentOutlineEntry, readPdfOutline } from './readPdfOutline';

/**
 * Vitest moves `vi.mock` above the imports, so `vi.hoisted` moves the objects used by its factory
 * up as well. The mock looks up `open` at each call, so a test can replace it before it calls
 * `loadPdf`.
 */
const opening = vi.hoisted(() => ({
  open: (_source: unknown, _events: unknown): Promise<unknown> => Promise.reject(),
}));
/**
 * Counts closed sources across all tests and is not reset, so a test compares it with an earlier
 * value.
 */
const ended = vi.hoisted(() => ({ sources: 0 }));
// Replaces the module that starts a web worker, because jsdom has no `Worker`. The loader's own
// logic still runs.
vi.mock('./openPdfSource', () => ({
  openPdfSource: (source: unknown, events: unknown) => ({
    opened: opening.open(source, events),
    end: async () => {
      ended.sources += 1;
    },
  }),
}));

/**
 * Months count from 0, so 4 is May. This is the same moment as the `X-Amz-Date` in `signed`.
 */
const now = Date.UTC(2026, 4, 1, 12);
const signed = (minutes: number) =>
  `https://storage.example/a.pdf?X-Amz-Date=20260501T120000Z&X-Amz-Expires=${minutes * 60}`;
const door = 'https://acme.example/api/v1/documents/1';

// Makes `door` count as an address of the tenant's API, which decides the order of the addresses
// and who gets the token.
beforeEach(() => AppNav.Set('domain', 'acme.example'));
afterEach(() => vi.useRealTimers());

// With a margin of 60 seconds, two minutes leave 60 seconds to spare. One minute leaves exactly 0,
// which is not enough because the comparison is strict. The other two addresses have no signing
// date or can't be parsed.
it.each([
  [signed(2), 60_000, true],
  [signed(1), 60_000, false],
  ['https://storage.example/a.pdf', 0, false],
  ['no address', 0, false],
])('the address "%s" stays valid for longer than %i ms: %s', (address, margin, expected) => {
  expect(isPresignedUrlFresh(address, now, margin)).toBe(expected);
});

// The loader's margin is 900,000 ms, which is 15 minutes. So 16 minutes put storage first, while
// exactly 15 don't.
it.each([
  ['file storage first if its signed address stays valid long enough', door, signed(16), [signed(16), door]],
  ['the tenant’s API first if the signed address may expire soon', door, signed(15), [door, signed(15)]],
  [
    'the addresses in the given order if the first one is not the tenant’s',
    'https://b.example/a',
    signed(60),
    ['https://b.example/a', signed(60)],
  ],
  ['the address only once if both addresses are the same', door, door, [door]],
])('to load a PDF, tries %s', (_what, url, fallbackUrl, expected) => {
  expect(pdfAddresses({ url, fallbackUrl }, now)).toEqual(expected);
});

const file = (text: string) => new Blob([text], { type: 'application/pdf' });

it('caches the 30 documents that were opened most recently, without removing images from the same store', async () => {
  // Fakes only the date, because the fake IndexedDB needs real timers to complete its requests.
  vi.useFakeTimers({ toFake: ['Date'], now });
  const db = await iDBConnection();
  // The key lacks the prefix of PDFs, so neither the limit nor `clearPdfCache` may delete this
  // entry.
  await db.put('imageCacheStore', { id: 'picture', value: 'data:image/png,' });
  for (let id = 1; id <= 30; id += 1) {
    vi.setSystemTime(now + id * 1000);
    await putCachedPdf(id, file(String(id)));
  }
  // Reading document 1 moves its last use from second 1 to second 40, so document 2 becomes the
  // oldest. Document 31 then exceeds the limit by one, and only document 2 is deleted.
  vi.setSystemTime(now + 40_000);
  await getCachedPdf(1);
  vi.setSystemTime(now + 50_000);
  expect(await putCachedPdf(31, file('31'))).toBe(true);
  expect([await getCachedPdf(1), await getCachedPdf(2)].map(Boolean)).toEqual([true, false]);
  expect(await getCachedPdf('')).toBeNull();
  await clearPdfCache();
  expect(await db.getAllKeys('imageCacheStore')).toEqual(['picture']);
});

/**
 * The empty `fileId` disables the cache, so these tests go straight to the addresses. The fallback
 * address is unsigned, so `door` is tried first.
 */
const request = { url: door, fallbackUrl: 'https://b.example/a', fileId: '', isStillSignedIn: () => true };

it('after an error, tries the next address of a PDF, but sends the session token only to the company’s server', async () => {
  const asked: unknown[] = [];
  opening.open = async (source) => {
    asked.push(source);
    // `Object.assign` ignores `false`, so the first error stays a plain one. Only the second has
    // the name that the loader reports as damaged, which shows that the last failure decides.
    throw Object.assign(new Error('gone'), asked.length > 1 && { name: 'InvalidPDFException' });
  };
  const states: PdfLoaderState[] = [];
  loadPdf({ ...request, sessionId: () => 'token' }, (state) => states.push(state));
  await vi.waitFor(() => expect(states.at(-1)).toEqual({ status: 'error', fault: 'damaged' }));
  expect(asked).toEqual([
    { url: door, httpHeaders: expect.objectContaining({ Authorization: 'Bearer token' }) },
    { url: 'https://b.example/a' },
  ]);
});

it('does not return to the loading view while the rest of an opened PDF is loading', async () => {
  const doc = { numPages: 3, getData: async () => new Uint8Array(1) };
  let report = (_share: number): void => {};
  opening.open = async (_source, events) => {
    report = (events as { onProgress: typeof report }).onProgress;
    // Reports progress before the document opens, so the loader still passes it on.
    report(0.1);
    return doc;
  };
  const states: PdfLoaderState[] = [];
  loadPdf({ ...request, sessionId: () => null }, (state) => states.push(state));
  await vi.waitFor(() => expect(states.at(-1)).toEqual({ status: 'ready', doc }));
  // The document is open now, so the loader must ignore this report.
  report(1);
  expect(states.at(-1)).toEqual({ status: 'ready', doc });
  expect(states).toContainEqual({ status: 'loading', progress: 0.1 });
});

it('requests new addresses for a PDF when none of the known addresses works', async () => {
  const doc = { numPages: 1, getData: async () => new Uint8Array(1) };
  opening.open = async (source) => {
    if ((source as { url: string }).url === 'https://b.example/new') return doc;
    // Status 403 counts as missing, not damaged. For a damaged file the loader would not ask for
    // new addresses.
    throw Object.assign(new Error('gone'), { status: 403 });
  };
  const states: PdfLoaderState[] = [];
  const renew = async () => ['https://b.example/new'];
  loadPdf({ ...request, sessionId: () => null, renew }, (state) => states.push(state));
  await vi.waitFor(() => expect(states.at(-1)).toEqual({ status: 'ready', doc }));
  // The error is held back until the renewed addresses have failed too, so the user never sees it
  // here.
  expect(states.some(({ status }) => status === 'error')).toBe(false);
});

it('asks for the password of a PDF, and stops loading the PDF when the viewer closes', async () => {
  let given = '';
  opening.open = (_source, events) => {
    (events as { onPassword: (answer: (word: string) => void, wasWrong: boolean) => void }).onPassword((word) => {
      given = word;
    }, true);
    // Never settles, like a document that is still waiting for its password.
    return new Promise(() => {});
  };
  const states: PdfLoaderState[] = [];
  const loading = loadPdf({ ...request, sessionId: () => null }, (state) => states.push(state));
  await vi.waitFor(() => expect(states.at(-1)).toEqual({ status: 'password', retry: true }));
  loading.submitPassword('secret');
  expect([given, states.at(-1)]).toEqual(['secret', { status: 'loading', progress: null }]);
  // `end` counts before its first `await`, so the new value can be checked right after `cancel`.
  const before = ended.sources;
  loading.cancel();
  expect(ended.sources).toBe(before + 1);
});

/**
 * `held` is spread last, so it can override the defaults. The final `false` means not a Mac, so
 * Ctrl is the modifier.
 */
const key = (name: string, held: object = {}, target: unknown = document.body) =>
  pdfViewerKeyCommand({ key: name, altKey: false, ctrlKey: false, metaKey: false, target, ...held } as never, false);

it('recognises the shortcuts of the PDF viewer, but in a text field ignores those that change the page', () => {
  const ctrlKey = true;
  expect([key('F', { ctrlKey }), key('0', { ctrlKey }), key('ArrowRight', { ctrlKey })]).toEqual([
    'find',
    'zoomReset',
    null,
  ]);
  expect([key('ArrowRight'), key('End'), key('PageDown')]).toEqual(['nextPage', 'lastPage', null]);
  // The key F of a Greek keyboard.
  expect(key('φ', { ctrlKey, code: 'KeyF' })).toBe('find');
  const field = document.createElement('input');
  // Escape is checked before the text field is, so it works there too.
  expect([key('Home', {}, field), key('Escape', {}, field)]).toEqual([null, 'escape']);
});

// The ending is matched in any case, so `.PDF` gets no second one. The title is cut to 120
// characters before `.pdf` is added, which makes 124.
it.each([
  ['Plan: a/b?.PDF', 'Plan_ a_b_.PDF'],
  ['', 'document.pdf'],
  ['x'.repeat(200), `${'x'.repeat(120)}.pdf`],
])('creates a valid file name from the title "%s"', (title, expected) => {
  expect(pdfExternalFileName(title)).toBe(expected);
});

// The entries resolve to page 1 for a, 3 for b, 3 for c and null for d. On page 3, c wins over b
// because it comes later, and d is never chosen.
it('highlights the last entry of the table of contents that starts on the current page or before it', async () => {
  const entry = (title: string, dest: unknown, items: unknown[] = []) => ({ title, dest, items });
  const doc = {
    getOutline: async () => [entry('a', [0], [entry('b', 'named')]), entry('c', [{ num: 9 }]), entry('d', 'lost')],
    getDestination: async (name: string) => (name === 'named' ? [2] : null),
    getPageIndex: async () => 2,
  } as unknown as PDFDocumentProxy;
  const entries = await readPdfOutline(doc);
  const current = (page: number) => currentOutlineEntry(entries, page)?.title;
  expect([current(1), current(2), current(3), current(9)]).toEqual(['a', 'a', 'c', 'c']);
});
