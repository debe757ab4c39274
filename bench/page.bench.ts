import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium, type Page } from 'playwright-core';
import { build } from 'vite';
import { afterAll, beforeAll, it, vi } from 'vitest';
import { findChromium } from '../desktop/windows/chromium/chromiumCommand';
import { chatPayload } from '../renderer/server/chatAdapters/testRecords';
import { loadCertificate } from '../tenant/certificate/loadCertificate';
import type { Subject } from './page/index';

const folder = mkdtempSync(join(tmpdir(), 'bench-'));
const endings: Array<() => unknown> = [() => rmSync(folder, { recursive: true })];
let page: Page;

/** The client's own code, built as the client's pages are. */
async function buildPage(): Promise<void> {
  // In a test, packages are built with checks that no person ever waits for.
  vi.stubEnv('NODE_ENV', 'production');
  await build({
    configFile: false,
    logLevel: 'error',
    build: {
      outDir: folder,
      target: 'chrome130',
      reportCompressedSize: false,
      chunkSizeWarningLimit: Number.POSITIVE_INFINITY,
      modulePreload: { polyfill: false },
      rolldownOptions: {
        input: fileURLToPath(new URL('./page/index.ts', import.meta.url)),
        output: { entryFileNames: 'page.js', chunkFileNames: '[name].js' },
      },
    },
  });
}

function roomsAnswer(count: number): string {
  const rooms = Array.from({ length: count }, (_, id) => chatPayload({ id: id + 1 }));
  return JSON.stringify({ rooms, meta: { current_page: 1, per_page: count, total_count: count, total_pages: 1 } });
}

/** Answers from texts made before, so that little but the page's own time is measured. */
async function startServer(): Promise<{ address: string; spkiHash: string }> {
  const { key, ca, spkiHash } = loadCertificate(folder, ['localhost']);
  const answers = new Map<string, string>();
  const server = createServer({ key, cert: ca }, (request, response) => {
    const { pathname, searchParams } = new URL(request.url ?? '/', 'https://localhost');
    if (pathname === '/') {
      response
        .setHeader('Content-Type', 'text/html')
        .end('<!doctype html><script type="module" src="/page.js"></script>');
    } else if (pathname.endsWith('.js')) {
      response.setHeader('Content-Type', 'text/javascript').end(readFileSync(join(folder, pathname)));
    } else {
      const count = searchParams.get('per_page') ?? '0';
      if (!answers.has(count)) answers.set(count, roomsAnswer(Number(count)));
      response.setHeader('Content-Type', 'application/json').end(answers.get(count));
    }
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  endings.push(() => server.close());
  return { address: `https://localhost:${(server.address() as AddressInfo).port}/`, spkiHash };
}

beforeAll(async () => {
  await buildPage();
  const { address, spkiHash } = await startServer();
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: ['--js-flags=--expose-gc', `--ignore-certificate-errors-spki-list=${spkiHash}`],
  });
  endings.unshift(() => browser.close());
  page = await browser.newPage();
  page.on('pageerror', (error) => console.error(error));
  await page.goto(address);
});

afterAll(async () => {
  for (const end of endings) await end();
});

const subjects: Array<[Subject, rounds: number]> = [
  ['requests', 7],
  ['adapters', 9],
  ['events', 5],
  ['bodies', 41],
  ['chatList', 5],
];

it.each(subjects)('%s', async (subject, rounds) => {
  const lines = await page.evaluate(([name, count]) => measure(name, count), [subject, rounds] as const);
  for (const line of lines) console.log(line);
});
