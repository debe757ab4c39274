/*
 * Runs the crash reporter against a local HTTP server that fails the first upload and accepts the
 * second. Starting the app triggers the first upload, and an emitted `render-process-gone` event
 * triggers the next one. The server and the test share `status` and `received`.
 */
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';
import { app } from './app';
import { crashReporter } from './crashReporter';

const folder = mkdtempSync(join(tmpdir(), 'dumps-'));
const received: string[] = [];
/**
 * Read while a response is written, so a change applies from the next response on.
 */
let status = 500;
const server = createServer(async (request, response) => {
  const body: Buffer[] = [];
  for await (const piece of request) body.push(piece);
  received.push(Buffer.concat(body).toString());
  response.writeHead(status).end('report-7');
});
afterAll(() => {
  server.close();
});

it('uploads crash dumps, and retries failed uploads', async () => {
  // Port 0 lets the system pick a free port, which is known only once the server is listening.
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  app.setPath('crashDumps', folder);
  mkdirSync(join(folder, 'pending'));
  for (const name of ['one.dmp', 'one.meta']) writeFileSync(join(folder, 'pending', name), 'MDMP content');
  const submitURL = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  crashReporter.start({ submitURL });

  await app.start();
  await vi.waitFor(() => expect(received).toHaveLength(1));
  // The response with status 500 must not count as an upload.
  expect(crashReporter.getLastCrashReport()).toBeNull();
  status = 200;
  app.emit('render-process-gone', {}, {}, { reason: 'crashed', exitCode: 11 });
  await vi.waitFor(() => expect(crashReporter.getLastCrashReport()?.id).toBe('report-7'));
  await vi.waitFor(() => expect(readdirSync(join(folder, 'completed'))).toEqual(['one.dmp', 'one.meta']));
  // The `s` flag lets `.*` span the lines between the form fields.
  expect(received[1]).toMatch(/name="platform"\r\n\r\nlinux\r\n.*name="upload_file_minidump".*MDMP content/s);
});
