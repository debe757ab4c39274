import { once } from 'node:events';
import { mkdtempSync, writeFileSync } from 'node:fs';
import http, { type RequestListener, type Server } from 'node:http';
import https from 'node:https';
import { type AddressInfo, connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pipeline } from 'node:stream';
import { loadCertificate } from '../../../tenant/certificate/loadCertificate';

/** This name has no DNS entry, so only requests through the proxy can reach the server. */
export const COMPANY = 'chat.company.example';

const portOf = (server: Server) => (server.address() as AddressInfo).port;

/**
 * Starts a test network with a proxy and an HTTPS server, whose certificate is made for `COMPANY`. Clients accept the
 * certificate only if they trust `authorities`. The proxy logs its requests in `visits`.
 */
export async function openCompanyNetwork(respond: RequestListener) {
  // Each test file needs its own folder, because test files run at the same time.
  const folder = mkdtempSync(join(tmpdir(), 'company-'));
  const { key, ca } = loadCertificate(folder, [COMPANY]);
  const authorities = join(folder, 'company.pem');
  writeFileSync(authorities, ca);
  const server = https.createServer({ key, cert: ca }, respond).listen(0, '127.0.0.1');
  /** Method, address and credentials of each request to the proxy. */
  const visits: string[] = [];
  const note = ({ method, url, headers }: http.IncomingMessage) =>
    visits.push([method, url, headers['proxy-authorization']].filter(Boolean).join(' '));
  const proxy = http.createServer((request, response) => {
    note(request);
    respond(request, response);
  });
  const proxyState = { tunnelStatus: 200 };
  proxy.on('connect', (request, socket) => {
    note(request);
    const { tunnelStatus } = proxyState;
    if (tunnelStatus) socket.write(`HTTP/1.1 ${tunnelStatus} So\r\n\r\n`);
    if (tunnelStatus !== 200) return;
    pipeline(socket, connect(portOf(server), '127.0.0.1'), socket, () => {});
  });
  proxy.listen(0, '127.0.0.1');
  await Promise.all([server, proxy].map((each) => each.listening || once(each, 'listening')));
  return {
    authorities,
    server,
    visits,
    proxyState,
    proxyPlace: `127.0.0.1:${portOf(proxy)}`,
    close(): void {
      for (const each of [server, proxy]) {
        each.closeAllConnections();
        each.close();
      }
    },
  };
}
