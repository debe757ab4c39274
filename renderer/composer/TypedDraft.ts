/** Milliseconds without typing after which the text is stored. Storing each letter would slow down typing. */
const SETTLES_AFTER_MS = 300;

interface DraftPlace {
  chatId: string;
  roomId: number | null;
}

/**
 * Holds the composer's text while the user is typing. Storing each letter in Redux would slow down the page, so the
 * text is stored only after a pause, or when it is needed, for example to send it.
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

  /** Called when the composer shows the stored draft of a chat. */
  show(place: DraftPlace, html: string): void {
    this.settle();
    this.place = place;
    this.write(html);
  }

  /** Called when the user changes the text, and when the composer is emptied. */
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
