/*
 * Passes the app's requests to a tenant in memory, and makes some of them fail on the way there or
 * back. `fetch` hands its requests to `reach`, so both take their errors from the one queue in
 * `faults`. Delays and errors are drawn from the same `Chance` as the steps of the day.
 */
import { readFileSync } from 'node:fs';
import { Readable } from 'node:stream';
import type { Person } from '../../../tenant/company/records';
import type { Chance } from '../../../tenant/demoData/chance';
import { recorderOf } from '../../../tenant/recorder/recordings';
import { MemoryTenant } from '../../../tenant/testing/memoryTenant';

/** The mock server, and the network through which the app reaches it. Requests can fail. */
export class TestServer {
  readonly tenant: MemoryTenant;
  /** The users' uploaded recordings. */
  readonly library: ReturnType<typeof recorderOf>;
  readonly people: [Person, Person];
  /** Recordings that were sent to chats, each with the `client_uuid` of its message. */
  readonly sent = new Set<string>();
  /** Simulated errors for the next requests, one for each. GET requests are not affected. */
  faults: string[] = [];

  constructor(
    private readonly chance: Chance,
    private readonly log: (line: string) => void,
  ) {
    this.tenant = new MemoryTenant({
      rooms: [{ kind: 'direct', members: ['ann', 'ben'], messages: [] }],
      // The upper bound is drawn first, then a delay below it: a bound of 100 gives 5 to 104 ms.
      delayMs: () => 5 + chance.below(chance.pick([20, 100, 800])),
    });
    this.library = recorderOf(this.tenant.company);
    this.library.plan = { delayMs: 0, failure: null, left: Number.POSITIVE_INFINITY };
    this.people = [...this.tenant.company.people.values()] as [Person, Person];
  }

  planFaults(): void {
    const pickFault = () => this.chance.pick(['is lost on the way', 'loses its answer', 'is refused']);
    this.faults = Array.from({ length: 1 + this.chance.below(3) }, pickFault);
  }

  /** Replaces the page's `fetch`. */
  readonly fetch = (address: string | URL, init: RequestInit = {}) =>
    new Promise<Response>((resolve, reject) => {
      // An abort only rejects the promise. The request itself goes on in `reach`, so the tenant
      // may still carry it out.
      init.signal?.addEventListener('abort', () => reject(init.signal?.reason));
      this.reach(String(address), init).then(resolve, reject);
    });

  readonly reach = async (address: string, init: RequestInit): Promise<Response> => {
    const method = init.method ?? 'GET';
    const fault = method === 'GET' ? undefined : this.faults.shift();
    if (fault) this.log(`      ${method} ${new URL(address).pathname}: ${fault}`);
    // The tenant never sees this request, whereas one that "loses its answer" is carried out
    // before the same error is thrown.
    if (fault === 'is lost on the way') throw new TypeError('Failed to fetch');
    if (fault === 'is refused') return this.tenant.refuse(503);
    const { body } = init;
    const isForm = body instanceof FormData;
    // `Response` encodes the form as multipart. The content type must come from the same object,
    // because it names the boundary used in the body.
    const packed = isForm ? new Response(body) : null;
    const response = await this.tenant.fetch(address, {
      ...init,
      ...(packed && {
        body: Buffer.from(await packed.arrayBuffer()),
        headers: { ...(init.headers as object), 'content-type': packed.headers.get('content-type') ?? '' },
      }),
    });
    // Recorded before the answer can get lost, since the message has reached the chat by then.
    if (response.ok && address.endsWith('/send_to_chat')) this.recordSent(address, String(init.body));
    if (fault === 'loses its answer') throw new TypeError('Failed to fetch');
    return address.includes('/recorder_storage/') && method === 'GET' ? this.deliver(response) : response;
  };

  private recordSent(address: string, body: string): void {
    const [, recordingId] = /recordings\/(\d+)/.exec(address) ?? [];
    // Repeating a message with the same `client_uuid` adds nothing to the set, but a new one adds
    // a second entry.
    const sent = `${recordingId} ${JSON.parse(body).client_uuid}`;
    this.log(`      sent ${sent}`);
    this.sent.add(sent);
  }

  /** Returns a recording in small pieces, so that the network can fail during the download. */
  private async deliver(response: Response): Promise<Response> {
    const { chance, tenant } = this;
    const { path } = await response.json();
    const content = readFileSync(path);
    async function* pieces() {
      // 2500 bytes arrive as pieces of 1000, 1000 and 500. The network is checked after each wait,
      // so a download can break off between pieces.
      for (let at = 0; at < content.length; at += 1000) {
        await new Promise((resolve) => setTimeout(resolve, chance.below(400)));
        if (!tenant.isReachable) throw new TypeError('terminated');
        yield content.subarray(at, at + 1000);
      }
    }
    const headers = new Headers({ 'content-length': String(content.length) });
    return { ok: true, status: 200, headers, body: Readable.toWeb(Readable.from(pieces())) } as unknown as Response;
  }
}
