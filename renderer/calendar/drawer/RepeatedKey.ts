/** Gives the same key while the same is sent again after a failure, so that the server does it once. */
export class RepeatedKey {
  private sent = { content: '', key: '' };

  keyFor(content: unknown): string {
    const written = JSON.stringify(content);
    if (written !== this.sent.content) this.sent = { content: written, key: crypto.randomUUID() };
    return this.sent.key;
  }

  /** The request was answered: the same wish is another one from now on. */
  end(): void {
    this.sent = { content: '', key: '' };
  }
}
