import { createHmac, randomBytes } from 'node:crypto';
import { DAY_MS, MINUTE_MS } from '../../common/durations';
import { refuse } from '../http/refuse';
import type { Person } from './records';

const ACCESS_LIFETIME = 15 * MINUTE_MS;
const REFRESH_LIFETIME = 30 * DAY_MS;
/** Milliseconds for which a used refresh token still works, in case the client has not received the new one. */
const REFRESH_GRACE = 60_000;

interface Claims {
  kind: 'access' | 'refresh';
  person: number;
  issuedAt: number;
  generation: number;
  /** Set for sessions on the company's website. Their tokens are valid for longer, because they can't be refreshed. */
  isWeb?: true;
  nonce: string;
}

interface TokenPair {
  access_token: string;
  refresh_token: string;
}

/** Tokens contain signed data and need no storage, so users stay signed in when the server restarts. */
export class Sessions {
  private generation = 0;
  /** Used or revoked refresh tokens, with the time from which they are rejected. */
  private readonly spent = new Map<string, number>();

  constructor(
    private readonly people: Map<number, Person>,
    private readonly secret: string,
    private readonly now: () => number,
  ) {}

  open(person: Person): TokenPair {
    return { access_token: this.issue('access', person), refresh_token: this.issue('refresh', person) };
  }

  openWeb(person: Person): string {
    return this.issue('access', person, { isWeb: true });
  }

  refresh(token: string): TokenPair {
    const person = this.read('refresh', token);
    if (!this.spent.has(token)) this.spent.set(token, this.now() + REFRESH_GRACE);
    return this.open(person);
  }

  close(refreshToken: string): void {
    this.spent.set(refreshToken, 0);
  }

  /** Returns the owner of an access token. Fails with 401 for an invalid one. */
  personOf(accessToken: string): Person {
    return this.read('access', accessToken);
  }

  expireAccessTokens(): void {
    this.generation += 1;
  }

  private issue(kind: Claims['kind'], person: Person, more: Partial<Claims> = {}): string {
    const claims: Claims = {
      ...more,
      kind,
      person: person.id,
      issuedAt: this.now(),
      generation: this.generation,
      nonce: randomBytes(9).toString('base64url'),
    };
    const content = Buffer.from(JSON.stringify(claims)).toString('base64url');
    return `${content}.${this.sign(content)}`;
  }

  private read(kind: Claims['kind'], token: string): Person {
    const [content = '', signature] = token.split('.');
    if (!signature || signature !== this.sign(content)) return refuse(401, 'invalid_token', 'Sign in first.');
    const claims = JSON.parse(Buffer.from(content, 'base64url').toString()) as Claims;
    const lifetime = kind === 'access' && !claims.isWeb ? ACCESS_LIFETIME : REFRESH_LIFETIME;
    const person = this.people.get(claims.person);
    if (claims.kind !== kind || !person || person.refusal) return refuse(401, 'invalid_token', 'Sign in first.');
    const isOver =
      claims.issuedAt + lifetime <= this.now() ||
      (kind === 'access' && claims.generation < this.generation) ||
      (this.spent.get(token) ?? Number.POSITIVE_INFINITY) <= this.now();
    return isOver ? refuse(401, 'token_expired', 'The session has expired.') : person;
  }

  private sign(content: string): string {
    return createHmac('sha256', this.secret).update(content).digest('base64url');
  }
}
