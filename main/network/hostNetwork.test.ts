import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { WebSocketServer } from 'ws';
import { COMPANY, openCompanyNetwork } from '../../common/host/network/testCompanyNetwork';
import { downloadToFile } from '../downloads/downloadToFile';
import { nativeDriveRequest } from '../drive/client/nativeDriveClient';
import { putToPresignedUrl } from '../screencapture/uploads/putToPresignedUrl';
import { session } from '../testing/fakeElectron';
import { temporaryFolder } from '../testing/temporaryFolder';
import { downloadInstaller, installerPath } from '../updates/downloadInstaller';
import { fetchJson } from '../updates/updateFeed';
import { resolveWhisperModelPath } from '../zozuri/sharedModelManager';
import { openHostSocket } from './hostNetwork';

vi.mock('electron', () => import('../testing/fakeElectron'));

const ADDRESS = `https://${COMPANY}`;
let company: Awaited<ReturnType<typeof openCompanyNetwork>>;

beforeAll(async () => {
  company = await openCompanyNetwork(async (request, response) => {
    let received = 0;
    for await (const piece of request) received += piece.length;
    response.setHeader('connection', 'close').end(JSON.stringify({ received }));
  });
  vi.stubEnv('SSL_CERT_FILE', company.authorities);
  Object.assign(session.defaultSession, { resolveProxy: async () => `PROXY ${company.proxyPlace}` });
});
afterAll(() => {
  company.close();
  vi.unstubAllEnvs();
});

test.each<[string, (folder: string) => Promise<unknown>, unknown]>([
  [
    'a download',
    async (folder) => {
      const destination = join(folder, 'file');
      await downloadToFile({ url: `${ADDRESS}/file`, destination }).done;
      return readFileSync(destination, 'utf8');
    },
    '{"received":0}',
  ],
  [
    'a drive request',
    () => nativeDriveRequest({ origin: ADDRESS, sessionId: 's', canWrite: true } as never, '/api/v1/drive', 'POST', {}),
    { received: 2 },
  ],
  [
    'the upload of a capture',
    (folder) => {
      const savedPath = join(folder, 'film.webm');
      writeFileSync(savedPath, 'film');
      const signal = new AbortController().signal;
      return putToPresignedUrl({ uploadId: 'u', savedPath, url: `${ADDRESS}/film`, signal, onProgress() {} });
    },
    { status: 200 },
  ],
  ['the request for the update feed', () => fetchJson(`${ADDRESS}/feed.json`), { received: 0 }],
  [
    'the download of an update',
    async () => {
      await downloadInstaller(`${ADDRESS}/setup.exe`);
      return readFileSync(installerPath() ?? '', 'utf8');
    },
    '{"received":0}',
  ],
  [
    'the download of the speech model',
    () => {
      vi.stubEnv('ZOZURI_WHISPER_MANIFEST_URL', `${ADDRESS}/manifest.json`);
      return resolveWhisperModelPath().catch((error) => error.message);
    },
    expect.stringContaining(`malformed model manifest from ${ADDRESS}/manifest.json`),
  ],
  [
    'the audio of a meeting',
    () => {
      new WebSocketServer({ server: company.server }).on('connection', (socket) => socket.send('heard'));
      const socket = openHostSocket(`wss://${COMPANY}/relay`, []);
      return new Promise((resolve, reject) => {
        socket.on('error', reject).on('message', (text) => {
          socket.close();
          resolve(String(text));
        });
      });
    },
    'heard',
  ],
])('%s goes through the company’s proxy', async (_, transfer, result) => {
  company.visits.length = 0;
  expect(await transfer(temporaryFolder())).toEqual(result);
  expect(company.visits).toEqual([`CONNECT ${COMPANY}:443`]);
});
