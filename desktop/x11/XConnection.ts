import x11, { type XDisplay, type XProperty } from 'x11';
import { NEEDED_RESPONSE_TIMEOUT_MS, type Request, XTransport } from './XTransport';

const LONGEST_PROPERTY_WORDS = 0x1fffffff;
/** Maximum number of bytes in one request. Longer properties are sent in several requests. */
export const LONGEST_DATA = 2 ** 17;
const REPLACE = 0;
const APPEND = 2;

/**
 * A connection to the X server, with methods for properties, window events and atoms. Atoms are the numbers that the
 * server uses for names.
 */
export class XConnection extends XTransport {
  readonly root: number;
  /** Pixels per point. Greater than 1 on high-resolution screens. */
  scale = 1;
  private readonly extensions = new Map<string, unknown>();
  private readonly watched = new Map<number, number>();
  private searches = 0;

  constructor(readonly display: XDisplay) {
    super(display);
    this.root = (display.screen[0] as XDisplay['screen'][number]).root;
    this.watchRoot();
  }

  /** Converts positions and sizes from pixels to points. The host uses points, the X server pixels. */
  toPoints<Sizes extends object>(pixels: Sizes): Sizes {
    return scaled(pixels, 1 / this.scale);
  }

  toPixels<Sizes extends object>(points: Sizes): Sizes {
    return scaled(points, this.scale);
  }

  atom(name: string): number {
    const known = this.display.client.atoms[name];
    const ask: Request<number> = (client, done) => client.InternAtom(false, name, done);
    return known ?? this.askNow(ask, NEEDED_RESPONSE_TIMEOUT_MS) ?? 0;
  }

  atomName(atom: number): string {
    const known = this.display.client.atom_names[atom];
    return known ?? this.askNow<string>((client, done) => client.GetAtomName(atom, done)) ?? '';
  }

  /** Loads an extension of the X server. Afterwards, `extension` returns it, or null if the server doesn't have it. */
  async load(name: string): Promise<void> {
    this.extensions.set(name, await this.ask((client, done) => client.require(name, done)));
  }

  extension<Extension>(name: string): Extension | null {
    return (this.extensions.get(name) as Extension | undefined) ?? null;
  }

  property(window: number, name: string): Promise<XProperty | null> {
    return this.ask(this.propertyRequest(window, name)).then(present);
  }

  propertyNow(window: number, name: string): XProperty | null {
    return present(this.askNow(this.propertyRequest(window, name)));
  }

  private propertyRequest(window: number, name: string): Request<XProperty> {
    const atom = this.atom(name);
    return (client, done) => client.GetProperty(0, window, atom, 0, 0, LONGEST_PROPERTY_WORDS, done);
  }

  /** Returns a property that consists of numbers, such as window IDs, atoms or sizes. */
  async numbers(window: number, name: string): Promise<number[]> {
    return numbersOf(await this.property(window, name));
  }

  numbersNow(window: number, name: string): number[] {
    return numbersOf(this.propertyNow(window, name));
  }

  setProperty(window: number, name: string, type: string, format: 8 | 32, data: Buffer | readonly number[]): void {
    const [nameAtom, typeAtom] = [this.atom(name), this.atom(type)];
    const bytes = Buffer.isBuffer(data) ? data : Buffer.from(Uint32Array.from(data).buffer);
    this.tell((client) => {
      let at = 0;
      do {
        const part = bytes.subarray(at, at + LONGEST_DATA);
        client.ChangeProperty(at === 0 ? REPLACE : APPEND, window, nameAtom, typeAtom, format, part);
        at += LONGEST_DATA;
      } while (at < bytes.length);
    });
  }

  deleteProperty(window: number, name: string): void {
    const atom = this.atom(name);
    this.tell((client) => client.DeleteProperty(window, atom));
  }

  /** Sends a request about a window to the window manager, for example to minimise the window. */
  askManager(window: number, type: string, data: readonly number[]): void {
    const atom = this.atom(type);
    this.tell((client) => client.SendClientMessage(this.root, window, atom, 32, data));
  }

  /**
   * Subscribes to the events of a window, and returns a function that unsubscribes. All callers share one subscription,
   * because the X server allows each connection only one per window.
   */
  watch(window: number): () => void {
    const { StructureNotify, PropertyChange } = x11.eventMask;
    this.count(window, 1, StructureNotify | PropertyChange);
    return () => this.count(window, -1, 0);
  }

  private count(window: number, change: 1 | -1, eventMask: number): void {
    const uses = (this.watched.get(window) ?? 0) + change;
    if (uses > 0) this.watched.set(window, uses);
    else this.watched.delete(window);
    const isTurn = uses === (change > 0 ? 1 : 0);
    if (isTurn) this.tell((client) => client.ChangeWindowAttributes(window, { eventMask }));
  }

  /**
   * Subscribes to events about new windows, and returns a function that unsubscribes. These events are normally off,
   * because there can be many.
   */
  watchNewWindows(): () => void {
    this.searches++;
    this.watchRoot();
    return () => {
      this.searches--;
      this.watchRoot();
    };
  }

  private watchRoot(): void {
    const { SubstructureNotify, PropertyChange } = x11.eventMask;
    const eventMask = PropertyChange | (this.searches > 0 ? SubstructureNotify : 0);
    this.tell((client) => client.ChangeWindowAttributes(this.root, { eventMask }));
  }
}

function scaled<Sizes extends object>(sizes: Sizes, scale: number): Sizes {
  const entries = Object.entries(sizes).filter(([, value]) => value !== undefined);
  return Object.fromEntries(entries.map(([name, value]) => [name, Math.round(value * scale)])) as Sizes;
}

const present = (property: XProperty | null): XProperty | null => (property?.type ? property : null);

function numbersOf(property: XProperty | null): number[] {
  const data = property?.data ?? Buffer.alloc(0);
  return Array.from({ length: data.length >> 2 }, (_, index) => data.readUInt32LE(index * 4));
}
