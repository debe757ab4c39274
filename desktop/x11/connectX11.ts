import x11, { type XClient, type XDisplay, type XEvent, type XProperty } from 'x11';

const LONGEST_PROPERTY_WORDS = 0x1fffffff;

/** The connection with answers as promises, and atoms by name. */
export class XConnection {
  readonly client: XClient;
  readonly root: number;
  private readonly atoms = new Map<string, Promise<number>>();

  constructor(readonly display: XDisplay) {
    this.client = display.client;
    this.root = (display.screen[0] as XDisplay['screen'][number]).root;
  }

  /** The answer of a request; null when the server refuses it, as it does for a window that has gone. */
  ask<Answer>(
    request: (client: XClient, done: (error: Error | null | undefined, answer: Answer) => true) => void,
  ): Promise<Answer | null> {
    return new Promise((resolve) => {
      try {
        request(this.client, (error, answer) => {
          resolve(error ? null : answer);
          return true;
        });
      } catch {
        resolve(null);
      }
    });
  }

  atom(name: string): Promise<number> {
    let atom = this.atoms.get(name);
    if (!atom) {
      atom = this.ask<number>((client, done) => client.InternAtom(false, name, done)).then((id) => id ?? 0);
      this.atoms.set(name, atom);
    }
    return atom;
  }

  async property(window: number, name: string, remove = false): Promise<XProperty | null> {
    const atom = await this.atom(name);
    const property = await this.ask<XProperty>((client, done) =>
      client.GetProperty(remove ? 1 : 0, window, atom, 0, 0, LONGEST_PROPERTY_WORDS, done),
    );
    return property?.type ? property : null;
  }

  /** The numbers of a property, such as window ids, atoms or sizes. */
  async numbers(window: number, name: string): Promise<number[]> {
    const data = (await this.property(window, name))?.data ?? Buffer.alloc(0);
    return Array.from({ length: data.length >> 2 }, (_, index) => data.readUInt32LE(index * 4));
  }

  async setProperty(
    window: number,
    name: string,
    type: string,
    format: 8 | 32,
    data: Buffer | readonly number[],
  ): Promise<void> {
    const [nameAtom, typeAtom] = await Promise.all([this.atom(name), this.atom(type)]);
    this.client.ChangeProperty(0, window, nameAtom, typeAtom, format, data);
  }

  /** Asks the window manager for something, as its conventions have it. */
  async askManager(window: number, type: string, data: readonly number[]): Promise<void> {
    this.client.SendClientMessage(this.root, window, await this.atom(type), 32, data);
  }

  onEvent(listener: (event: XEvent) => void): () => void {
    this.client.on('event', listener);
    return () => this.client.removeListener('event', listener);
  }
}

let opened: Promise<XConnection | null> | undefined;

/** The one connection to the X server; null on a machine without one. A lost server never ends the host. */
export function connectX11(): Promise<XConnection | null> {
  opened ??= new Promise((resolve) => {
    if (!process.env.DISPLAY) return resolve(null);
    try {
      const client = x11.createClient({ display: process.env.DISPLAY }, (error, display) => {
        if (error) return resolve(null);
        // Windows of other programs come and go while we ask about them.
        display.client.on('error', () => {});
        resolve(new XConnection(display));
      });
      client.on('error', () => resolve(null));
    } catch {
      resolve(null);
    }
  });
  return opened;
}

/** For tests that start a server of their own. */
export async function disconnectX11(): Promise<void> {
  const connection = await opened;
  connection?.client.terminate();
  opened = undefined;
}
