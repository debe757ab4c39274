/**
 * Returns the same idempotency key for the same content, so that the server carries out a retried request only once.
 */
export class IdempotencyKeyCache {
  private sent = { content: '', key: '' };

  keyFor(content: unknown): string {
    const written = JSON.stringify(content);
    if (written !== this.sent.content) this.sent = { content: written, key: crypto.randomUUID() };
    return this.sent.key;
  }

  /** Called when the request has succeeded. The same content then counts as a new request. */
  end(): void {
    this.sent = { content: '', key: '' };
  }
}
