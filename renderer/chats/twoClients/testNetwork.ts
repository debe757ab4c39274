import type { MemoryTenant } from '../../../tenant/testing/memoryTenant';
import { places, whenAwake } from './testPlaces';
import type { Player } from './testPlayer';
import type { ReadMarks } from './testReadMarks';

/** Carries the requests of both clients to the mock server, and lets some of them fail. */
export class TestNetwork {
  /** How the next requests fail. With `lost`, the server handles the request, but its response never arrives. */
  failures: Array<'refused' | 'unavailable' | 'lost'> = [];
  /** Texts of the messages that have reached the server. */
  readonly arrived = new Set<string>();

  constructor(
    private readonly tenant: MemoryTenant,
    private readonly players: Player[],
    private readonly marks: ReadMarks,
    private readonly say: (line: string) => void,
  ) {}

  /** Replaces the `fetch` of both pages. */
  readonly fetch = async (address: string, request: RequestInit): Promise<Response> => {
    const { marks, say, tenant } = this;
    const sender = this.players.find(({ place }) => place === places.getStore());
    if (sender) marks.recordShown(sender);
    // Copies the sender, because another user can sign in on this client before the response arrives.
    const player = sender && { ...sender };
    const askedAt = Date.now();
    const line = `${player?.name} ${request.method} ${address.replace(/^.*\/v1|[?&]tsp=.*$/g, '')}`;
    const isOwn = /presence|pusher|status/.test(address);
    const failure = isOwn ? undefined : this.failures.shift();
    say(`    ${line} ${failure ?? ''}`);
    if (failure === 'refused') return tenant.refuse(429);
    if (failure === 'unavailable') return tenant.refuse(502);
    if (player && tenant.isReachable) marks.checkHeard(player, address);
    const response = await tenant.fetch(address, request);
    if (response.ok && request.method === 'POST' && /\/messages(?:$|\?)/.test(address)) {
      this.arrived.add(JSON.parse(String(request.body)).body);
    }
    // If the response to "mark as unread" is lost, the client marks the room as read again. This is no fault, so the
    // lost request is not recorded.
    const isMarkLost = failure === 'lost' && address.includes('/mark_unread');
    if (player && response.ok && !isMarkLost) marks.follow(player, address, askedAt);
    await new Promise<void>((resolve) => whenAwake(resolve)());
    if (failure === 'lost') throw new TypeError('Failed to fetch');
    say(`      ${response.status} ${line}`);
    return response;
  };
}
