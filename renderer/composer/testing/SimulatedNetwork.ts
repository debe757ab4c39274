import type { MemoryTenant } from '../../../tenant/testing/memoryTenant';
import type { Scenario } from './Scenario';

/** A request of the app. */
interface AppRequest {
  address: string;
  method: string;
  init: RequestInit;
}

/** HTTP status for a message that the server has accepted but will store later. */
const PUT_OFF = 202;

/**
 * How often the same edit can fail. After five failures, the app would give it up and show an error, which this test
 * can't see after a restart. The user would find the text in the editor of the message.
 */
const MOST_FAILED_EDITS = 3;

const never = () => new Promise<never>(() => {});

const respond = (status: number, body: object) => {
  const text = JSON.stringify(body);
  return { ok: status < 400, status, headers: new Headers(), text: async () => text } as Response;
};
const refuse = (status: number) =>
  respond(status, { error: { code: status < 500 ? 'refused' : 'server_error', message: 'No.' } });

const isChange = ({ address, method }: AppRequest) =>
  method !== 'GET' && /\/(?:messages|media|draft|storage)(?:$|[/?])/.test(address);
/** True for polls and scheduled messages. They have no UUID by which the server could recognise a repeated request. */
const isNameless = ({ address, method }: AppRequest) =>
  method === 'POST' && /\/(?:polls|scheduled_messages)(?:$|\?)/.test(address);

const isEdit = ({ address, method }: AppRequest) => method === 'PUT' && address.includes('/messages/');

/** Carries the app's requests to the mock server, and lets some of them fail. */
export class SimulatedNetwork {
  /** Simulated errors for the next requests that change data, one for each request. An empty string is no error. */
  faults: string[] = [];
  /** Bodies of requests that may reach the server late. The order of their messages isn't checked. */
  readonly delayed: string[] = [];
  /** UUIDs of messages whose request has already left the computer and can't be stopped. */
  readonly onItsWay = new Set<string>();

  /** How often each edit has failed, keyed by the body of its request. */
  private readonly failedEdits = new Map<string, number>();

  /** All ways in which a request can fail, keyed by their names in `faults` and in the log. */
  private readonly failures: Record<string, (request: AppRequest) => Promise<Response>> = {
    'is lost on the way': async () => {
      throw new TypeError('Failed to fetch');
    },
    'is refused once it is stored': async (request) => {
      // If the connection breaks, the browser may send a request twice. The server can then store a draft, but refuse
      // the repeated request. It recognises repeated messages by their UUIDs.
      if (request.address.endsWith('/draft')) await this.carryOut(request);
      else this.recordRefusedEdit(request);
      return refuse(this.chance.pick([422, 429]));
    },
    'loses its answer': async (request) => {
      await this.carryOut(request);
      throw new TypeError('Failed to fetch');
    },
    'gets no answer': (request) => {
      void this.carryOut(request).catch(() => {});
      return never();
    },
    'arrives when nobody waits any more': (request) => {
      this.delayed.push(String(request.init.body));
      setTimeout(() => void this.carryOut(request).catch(() => {}), 60_000 + this.chance.below(60_000));
      return never();
    },
    'is answered late': async (request) => {
      const response = await this.carryOut(request);
      await new Promise((resolve) => setTimeout(resolve, this.chance.below(70_000)));
      return response;
    },
    'arrives twice': (request) => {
      void this.carryOut(request).catch(() => {});
      return this.carryOut(request);
    },
    'is refused': async (request) => {
      this.recordRefusedEdit(request);
      return refuse(this.chance.pick([403, 413, 422, 429]));
    },
    'meets a broken server': async () => refuse(this.chance.pick([500, 502, 503, 504])),
    'breaks the server once it is stored': async (request) => {
      await this.carryOut(request);
      return refuse(this.chance.pick([500, 502, 504]));
    },
  };

  constructor(
    private readonly scenario: Scenario,
    private readonly tenant: MemoryTenant,
  ) {}

  private get chance() {
    return this.scenario.chance;
  }

  /** Lets the next one to three requests that change data fail. */
  planFaults(): void {
    const count = 1 + this.chance.below(3);
    this.faults = Array.from({ length: count }, () => this.chance.pick(Object.keys(this.failures)));
  }

  /** Replaces the page's `fetch`. */
  readonly fetch = (address: string, init: RequestInit) =>
    new Promise<Response>((resolve, reject) => {
      init.signal?.addEventListener('abort', () => reject(init.signal?.reason));
      const request = { address, method: init.method ?? 'GET', init };
      const uuid = this.recordPost(request);
      const end = () => this.onItsWay.delete(uuid);
      this.send(request).finally(end).then(resolve, reject);
    });

  /** Returns the UUID of the message that the request sends, or an empty string. */
  private recordPost({ address, method, init }: AppRequest): string {
    if (method !== 'POST' || !/\/messages(?:$|\?)/.test(address)) return '';
    const { client_uuid: uuid } = JSON.parse(String(init.body ?? '{}'));
    const { overslept, wrong } = this.scenario;
    if (overslept.has(uuid)) wrong.push(`"${overslept.get(uuid)}" went out by itself after a sleep`);
    this.onItsWay.add(uuid);
    return uuid;
  }

  private async send(request: AppRequest): Promise<Response> {
    const { address, method } = request;
    const next = isChange(request) || isNameless(request) ? this.faults.shift() : undefined;
    // In this test, polls, scheduled messages and edits never reach the server late. The app couldn't recognise a late
    // poll or scheduled message, and a late edit would overwrite newer ones.
    const isPrompt = isNameless(request) || method === 'PUT';
    const fault = next?.startsWith('arrives') && isPrompt ? 'loses its answer' : next;
    if (fault && isEdit(request) && this.countFailure(request) > MOST_FAILED_EDITS) return this.carryOut(request);
    if (fault) this.scenario.log(`      ${method} ${new URL(address).pathname}: ${fault}`);
    if (address.includes('/mention_audience')) {
      await this.carryOut(request);
      return respond(200, { count: 99, allowed: true, confirm_above: 10 });
    }
    const fail = this.failures[fault ?? ''];
    return fail ? fail(request) : this.carryOut(request);
  }

  /** Returns how often the edit has failed, including this time. */
  private countFailure({ init }: AppRequest): number {
    const body = String(init.body);
    const count = (this.failedEdits.get(body) ?? 0) + 1;
    this.failedEdits.set(body, count);
    return count;
  }

  /** Sends the request to the mock server. */
  private async carryOut({ address, init }: AppRequest): Promise<Response> {
    const response = await this.tenant.fetch(address, init).catch((lost) => {
      // The response was lost, but the server may still store the message later.
      this.delayed.push(String(init.body));
      throw lost;
    });
    if (response.status === PUT_OFF) this.delayed.push(String(init.body));
    return response;
  }

  private recordRefusedEdit(request: AppRequest): void {
    if (isEdit(request)) this.scenario.edits.length = 0;
  }
}
