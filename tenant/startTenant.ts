import { randomUUID } from 'node:crypto';
import type { CompanySeed } from './CompanySeed';
import { CableService } from './cable/CableService';
import { simulatePlanning } from './calendar/simulatePlanning';
import { loadCertificate } from './certificate/loadCertificate';
import { Company } from './company/Company';
import { handleControlRequest, isControlRequest } from './control/handleControlRequest';
import { makeControl } from './control/makeControl';
import type { TenantControl } from './control/TenantControl';
import { simulateFileChanges } from './drive/simulateFileChanges';
import { endpoints } from './endpoints';
import { handleRequest } from './http/handleRequest';
import { TenantServer } from './http/TenantServer';
import { simulateNoteChanges } from './notepad/simulateNoteChanges';
import { simulateChats } from './presence/simulateChats';
import { simulateColleagues } from './presence/simulateColleagues';
import { PushService } from './push/PushService';
import { companies as seededCompanies } from './seed';
import { MODELS_PATH, modelPublicKeyPem } from './speech/speechModel';
import { TranscriptionRelay } from './speech/TranscriptionRelay';

export interface TenantAccount {
  email: string;
  password: string;
  name: string;
  refusal?: 'locked' | 'deactivated';
}

export interface Tenant {
  /** For example "https://acme.localhost:PORT". */
  address: string;
  port: number;
  /** Hash of the certificate's key, for Chromium's switch `--ignore-certificate-errors-spki-list=`. */
  spkiHash: string;
  /** The certificate as PEM. */
  ca: string;
  /** Environment variables that make the client's host load its speech model from the mock server. */
  speechModels: { ZOZURI_WHISPER_MANIFEST_URL: string; ZOZURI_WHISPER_PUBLIC_KEY_PEM: string };
  /** Accounts with a password. Tests sign in with the first one by default. */
  accounts: TenantAccount[];
  /** A link that opens the client and signs in a user who must also enter a code. */
  signInLink: string;
  control: TenantControl;
  /** Value of the request header `x-control-key`, for using `control` over HTTP. */
  controlKey: string;
  stop(): Promise<void>;
}

export interface TenantOptions {
  /** A free port by default. */
  port?: number;
  /**
   * Folder for the certificate's key, which also signs access tokens. With the same folder, users stay signed in after
   * a restart.
   */
  cacheFolder: string;
  /** The companies on this server. The returned `Tenant` contains the address and the accounts of the first one. */
  seed?: CompanySeed[];
  now?: () => number;
  /** Simulates colleagues who write, react and reply. Used for trying out the client, not for tests. */
  lively?: boolean;
}

/** Host names that the certificate must contain in addition to those of the companies. */
const SHARED_HOSTS = ['localhost', 'api.localhost', 'push.localhost'];

function accountsOf(seed: CompanySeed): TenantAccount[] {
  return Object.values(seed.people).flatMap(({ email, password, name, refusal }) =>
    password ? [{ email, password, name, ...(refusal ? { refusal } : {}) }] : [],
  );
}

function signInLinkOf(company: Company | undefined): string {
  const email = Object.values(company?.seed.people ?? {}).find(({ secondStep }) => secondStep)?.email ?? '';
  const id = [...(company?.people.values() ?? [])].find((person) => person.email === email)?.id;
  return `zazizivirudivova://sign-in?${new URLSearchParams({ t: 'web', u: email, i: String(id) })}`;
}

/** Starts the mock server, which only this computer can reach. */
export async function startTenant({
  port = 0,
  cacheFolder,
  seed = seededCompanies,
  now = Date.now,
  lively = false,
}: TenantOptions): Promise<Tenant> {
  const [main] = seed;
  if (!main) throw new Error('A tenant needs a company.');
  const labels = seed.flatMap((company) => [company.subdomain, ...(company.formerSubdomains ?? [])]);
  const certificate = loadCertificate(cacheFolder, [...SHARED_HOSTS, ...labels.map((label) => `${label}.localhost`)]);

  const companies: Company[] = [];
  const push = new PushService(() => companies.map((company) => company.push));
  const relay = new TranscriptionRelay();
  const cable = new CableService(() => companies);
  const controlKey = randomUUID();
  const server = new TenantServer(certificate, {
    respond: (request) =>
      isControlRequest(request)
        ? handleControlRequest(control, controlKey, request)
        : handleRequest(endpoints, companies, request),
    connect: (request, socket, head) =>
      ([relay, cable].find((each) => each.handles(request)) ?? push).connect(request, socket, head),
  });
  const boundPort = await server.listen(port);
  const secret = certificate.key;
  companies.push(
    ...seed.map((each) => new Company(each, { host: `${each.subdomain}.localhost:${boundPort}`, secret, now })),
  );
  for (const company of lively ? companies : []) {
    simulateColleagues(company);
    simulateChats(company);
    simulateNoteChanges(company);
    simulateFileChanges(company);
    simulatePlanning(company);
  }
  const dropAll = () => {
    push.dropAll();
    cable.dropAll();
  };
  const control = makeControl(companies, server, { dropAll });

  return {
    address: `https://${main.subdomain}.localhost:${boundPort}`,
    port: boundPort,
    spkiHash: certificate.spkiHash,
    ca: certificate.ca,
    speechModels: {
      ZOZURI_WHISPER_MANIFEST_URL: `https://localhost:${boundPort}${MODELS_PATH}/manifest.json`,
      ZOZURI_WHISPER_PUBLIC_KEY_PEM: modelPublicKeyPem,
    },
    accounts: accountsOf(main),
    signInLink: signInLinkOf(companies[0]),
    control,
    controlKey,
    async stop() {
      dropAll();
      relay.dropAll();
      await server.stop();
    },
  };
}
