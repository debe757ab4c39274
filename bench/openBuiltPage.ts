/*
 * Builds a bench page with Vite, serves it over HTTPS from this process and opens it in Chromium.
 * The build comes first, because the server reads its files from the temporary folder at each
 * request. The browser, the server and the folder stay until the caller calls the returned
 * `close`.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { extname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium, type Page } from 'playwright-core';
import { build } from 'vite';
import { vi } from 'vitest';
import { findChromium } from '../desktop/windows/chromium/chromiumCommand';
import { loadCertificate } from '../tenant/certificate/loadCertificate';

/**
 * Paths with other extensions, apart from `/`, are answered by `respond` as JSON.
 */
const types: Record<string, string> = { '.js': 'text/javascript', '.css': 'text/css' };
const html = '<!doctype html><script type="module" src="/page.js"></script>';
/**
 * Puts the stylesheet's link ahead of the script.
 */
const styledHtml = html.replace('<script', '<link rel="stylesheet" href="/page.css" /><script');

interface BuiltPage {
  page: Page;
  close: () => Promise<void>;
}

/**
 * Builds a page of this folder and opens it in a browser. `respond` returns the JSON responses to the page's requests.
 */
export async function openBuiltPage(
  entry: string,
  respond: (address: URL) => string,
  { isStyled = true, switches = [] }: { isStyled?: boolean; switches?: readonly string[] } = {},
): Promise<BuiltPage> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'));
  // In a test environment, the built page would contain slow checks that the released app doesn't have.
  vi.stubEnv('NODE_ENV', 'production');
  // The fixed names `page.js` and `page.css` have to match the HTML above. `cssCodeSplit: false`
  // puts all styles into one file, so one link is enough. Any non-empty `BENCH_READABLE`, even
  // `0`, turns minifying off.
  await build({
    configFile: false,
    logLevel: 'error',
    build: {
      outDir: folder,
      target: 'chrome130',
      cssCodeSplit: false,
      minify: !process.env.BENCH_READABLE,
      reportCompressedSize: false,
      chunkSizeWarningLimit: Number.POSITIVE_INFINITY,
      modulePreload: { polyfill: false },
      rolldownOptions: {
        input: fileURLToPath(new URL(entry, import.meta.url)),
        output: { entryFileNames: 'page.js', chunkFileNames: '[name].js', assetFileNames: 'page[extname]' },
      },
    },
  });

  // The browser accepts this certificate because the hash of its key is passed in the launch
  // arguments below.
  const { key, ca, spkiHash } = loadCertificate(folder, ['localhost']);
  const server = createServer({ key, cert: ca }, (request, response) => {
    const address = new URL(request.url ?? '/', 'https://localhost');
    const type = types[extname(address.pathname)];
    if (address.pathname === '/') response.setHeader('Content-Type', 'text/html').end(isStyled ? styledHtml : html);
    else if (type) response.setHeader('Content-Type', type).end(readFileSync(join(folder, address.pathname)));
    else response.setHeader('Content-Type', 'application/json').end(respond(address));
  });
  // Port 0 lets the system choose a free port, so the real number can be read only once the server
  // is listening.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: [
      '--js-flags=--expose-gc',
      '--enable-precise-memory-info',
      `--ignore-certificate-errors-spki-list=${spkiHash}`,
      ...switches,
    ],
  });
  const page = await browser.newPage();
  // Added before the page is opened, so that errors during loading are printed too. They don't
  // make the bench fail by themselves.
  page.on('pageerror', (error) => console.error(error));
  await page.goto(`https://localhost:${(server.address() as AddressInfo).port}/`);
  const close = async () => {
    // The browser goes first, so that it sends no more requests when the server closes and the
    // files are deleted.
    await browser.close();
    server.close();
    rmSync(folder, { recursive: true });
  };
  return { page, close };
}
