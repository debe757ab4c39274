import type { MemoryTenant } from '../../../../tenant/testing/memoryTenant';
import type { SessionPage } from './SessionPage';
import { unseenFaults } from './sessionFaults';

/** Carries the app's requests to the mock server, and lets some of them fail. */
export class SessionNetwork {
  /** HTTP status codes with which the next requests for messages fail. */
  loadErrors: number[] = [];
  /**
   * HTTP status codes with which the next changes of messages fail. With `lost`, the server makes the change, but its
   * response never arrives.
   */
  changeErrors: ('lost' | number)[] = [];
  /** HTTP status codes with which the next requests that mark a room as read fail. */
  markReadErrors: number[] = [];
  /** Bodies of the requests that the server last rejected with status 429. The app must send them again. */
  private readonly rejectedAsBusy = new Set<string>();

  constructor(
    private readonly tenant: MemoryTenant,
    private readonly page: SessionPage,
    private readonly faults: string[],
    private readonly log: (line: string) => void,
  ) {}

  /** Replaces the page's `fetch`. */
  readonly fetch = async (address: string, request: RequestInit): Promise<Response> => {
    const line = `${request.method} ${address.replace(/^.*\/v1|&?tsp=.*$|&(limit|include|threads).*?(?=&|$)/g, '')}`;
    this.log(`    ${line}`);
    try {
      const response = await this.send(address, request);
      this.log(`      ${response.status} ${line}`);
      return response;
    } catch (failure) {
      this.log(`      FAILED ${line}`);
      throw failure;
    }
  };

  private async send(address: string, request: RequestInit): Promise<Response> {
    const { pathname } = new URL(address);
    const error = this.nextError(pathname, request.method);
    if (error === 429) this.rejectedAsBusy.add(String(request.body));
    else this.rejectedAsBusy.delete(String(request.body));
    if (pathname.endsWith('/mark_read')) this.checkMarkRead(pathname);
    if (typeof error === 'number') return this.tenant.refuse(error);
    const response = await this.tenant.fetch(address, request);
    if (error === 'lost') throw new TypeError('Failed to fetch');
    return response;
  }

  private nextError(pathname: string, method?: string): 'lost' | number | undefined {
    if (pathname.endsWith('/mark_read')) return this.markReadErrors.shift();
    if (!pathname.includes('/messages')) return undefined;
    return (method === 'GET' ? this.loadErrors : this.changeErrors).shift();
  }

  private checkMarkRead(pathname: string): void {
    const [, roomId] = /\/rooms\/(\d+)\//.exec(pathname) ?? [];
    const room = this.tenant.company.rooms.get(Number(roomId));
    if (room) this.faults.push(...unseenFaults(room, this.page.shownUpTo.get(room.id) ?? 0));
  }

  /** True when the server has rejected a request with this text because it was busy, and the app hasn't repeated it. */
  isRejectedAsBusy(text: string): boolean {
    return [...this.rejectedAsBusy].some((body) => body.includes(text));
  }
}
