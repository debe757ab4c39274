import { createHash } from 'node:crypto';
import type { CompanySeed } from '../CompanySeed';
import { PushChannels } from '../push/PushChannels';
import { fillCompany } from './fillCompany';
import type { Message, Person, Room, StoredFile } from './records';
import { Sessions } from './Sessions';

interface CompanyOptions {
  /** For example "acme.localhost:PORT". */
  host: string;
  secret: string;
  now: () => number;
}

/** One company on the mock server, with all its data. */
export class Company {
  readonly people = new Map<number, Person>();
  readonly rooms = new Map<number, Room>();
  readonly messages = new Map<number, Message>();
  readonly files = new Map<number, StoredFile>();
  readonly sessions: Sessions;
  readonly push: PushChannels;
  readonly host: string;
  readonly now: () => number;
  /** Key for signing tokens, push channels and file URLs. */
  readonly secret: string;
  private lastId = 0;

  constructor(
    readonly seed: CompanySeed,
    options: CompanyOptions,
  ) {
    this.host = options.host;
    this.now = options.now;
    this.secret = createHash('sha256').update(`${options.secret}:${seed.subdomain}`).digest('hex');
    this.sessions = new Sessions(this.people, this.secret, this.now);
    this.push = new PushChannels(`${seed.subdomain}-push`, this.secret);
    fillCompany(this);
  }

  get address(): string {
    return `https://${this.host}`;
  }

  /** True when `label` is the current or a former subdomain of this company. */
  hasSubdomain(label: string): boolean {
    return label === this.seed.subdomain || Boolean(this.seed.formerSubdomains?.includes(label));
  }

  /**
   * Returns a new id for a person or for anything in the chat. Later records have higher ids. Notes, recordings and
   * drives count their ids separately, so a note can have the same id as a message.
   */
  nextId(): number {
    this.lastId += 1;
    return this.lastId;
  }

  /** Skips the ids up to this one. For example, the ids of rooms begin at 101. */
  skipIdsTo(id: number): void {
    this.lastId = Math.max(this.lastId, id);
  }
}
