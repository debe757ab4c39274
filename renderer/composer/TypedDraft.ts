/** Long enough for a pause; the next letter must not wait for the page. */
const SETTLES_AFTER_MS = 300;

/** The chat that a draft belongs to. */
interface DraftPlace {
  chatId: string;
  roomId: number | null;
}

/**
 * What stands in the main composer while it is typed. In the store, each letter would run every selector of the page, so
 * the text is handed on once the typing pauses, or when it must be known: before a send, a change of the chat, a menu.
 */
export class TypedDraft {
  private written = '';
  private place: DraftPlace | null = null;
  private isSettled = true;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private readonly listeners = new Set<() => void>();

  constructor(private readonly handOn: (place: DraftPlace, html: string) => void) {}

  get html(): string {
    return this.written;
  }

  private write(html: string): void {
    this.written = html;
    for (const listener of this.listeners) listener();
  }

  /** The composer shows the draft of a chat, as it was kept. */
  show(place: DraftPlace, html: string): void {
    this.settle();
    this.place = place;
    this.write(html);
  }

  /** The person has changed the text. */
  type(html: string): void {
    if (html === this.written) return;
    this.write(html);
    this.isSettled = false;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.settle(), SETTLES_AFTER_MS);
  }

  settle(): void {
    clearTimeout(this.timer);
    if (this.isSettled || !this.place) return;
    this.isSettled = true;
    this.handOn(this.place, this.written);
  }

  subscribe(listener: () => void): () => void {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  }
}
