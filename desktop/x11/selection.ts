import x11, { type XEvent } from 'x11';
import { connectX11, type XConnection } from './connectX11';

/** What the clipboard holds, by the name of its type. */
export type Contents = Map<string, Buffer>;

const CLIPBOARD = 'CLIPBOARD';
const TRANSFER = '_DESKTOP_CLIPBOARD';
/** Longer contents go over in pieces. */
const PIECE_BYTES = 131_072;
const ANSWER_MS = 2000;
const DELETED = 1;

/** Types worth keeping at hand; others are there as names only. */
const mirrored = ['UTF8_STRING', 'text/plain', 'text/html', 'text/rtf', 'text/uri-list', 'image/png'];

/**
 * The clipboard as X has it: whoever copied last keeps the contents and gives them to everybody who pastes. What others
 * hold is read as soon as they take it, so that reading answers at once.
 */
export class ClipboardSelection {
  contents: Contents = new Map();
  /** Every type on offer, also those that were not read. */
  types: string[] = [];
  private isOwner = false;
  private connection: XConnection | null = null;
  private window = 0;
  private reading = 0;
  private lastReading: Promise<void> = Promise.resolve();
  private stopWaiting: () => void = () => {};

  async start(): Promise<void> {
    this.connection = await connectX11();
    const { connection } = this;
    if (!connection) return;
    const { client, root } = connection;
    this.window = client.AllocID();
    client.CreateWindow(this.window, root, -10, -10, 1, 1, 0, 0, 0, 0, {
      eventMask: x11.eventMask.PropertyChange ?? 0,
    });
    connection.onEvent((event) => void this.onEvent(connection, event));
    const fixes = await connection.ask<{ SelectSelectionInput(window: number, selection: number, mask: number): void }>(
      (_client, done) => client.require('fixes', done),
    );
    fixes?.SelectSelectionInput(this.window, await connection.atom(CLIPBOARD), 7);
    await this.read(connection);
  }

  own(contents: Contents): void {
    this.contents = contents;
    this.types = [...contents.keys()];
    this.isOwner = true;
    this.reading++;
    const { connection } = this;
    if (connection) {
      void connection.atom(CLIPBOARD).then((atom) => connection.client.SetSelectionOwner(this.window, atom, 0));
    }
  }

  private async onEvent(connection: XConnection, event: XEvent): Promise<void> {
    if (event.name === 'SelectionRequest' && event.owner === this.window) await this.give(connection, event);
    // The extension's event of the same name tells of a new owner.
    const isNewOwner =
      event.name === 'SelectionNotify' && event.window === this.window && event.requestor === undefined;
    if (isNewOwner && event.owner !== this.window) {
      this.isOwner = false;
      await this.read(connection);
    }
  }

  private async give(connection: XConnection, request: XEvent): Promise<void> {
    const { client } = connection;
    const { requestor = 0, target = 0, selection = 0, time = 0 } = request;
    const property = request.property || target;
    const name = (await connection.ask<string>((_client, done) => client.GetAtomName(target, done))) ?? '';
    let given = property;
    if (name === 'TARGETS') {
      const atoms = await Promise.all(['TARGETS', ...this.contents.keys()].map((type) => connection.atom(type)));
      client.ChangeProperty(0, requestor, property, await connection.atom('ATOM'), 32, atoms);
    } else {
      const data = this.contents.get(name);
      if (!data) given = 0;
      else if (data.length <= PIECE_BYTES) client.ChangeProperty(0, requestor, property, target, 8, data);
      else await this.giveInPieces(connection, requestor, property, target, data);
    }
    client.SendEvent(requestor, 0, 0, { name: 'SelectionNotify', time, requestor, selection, target, property: given });
  }

  /** Each piece follows when the other side has taken the last one; an empty piece ends the transfer. */
  private async giveInPieces(
    connection: XConnection,
    requestor: number,
    property: number,
    type: number,
    data: Buffer,
  ): Promise<void> {
    const { client } = connection;
    client.ChangeWindowAttributes(requestor, { eventMask: x11.eventMask.PropertyChange ?? 0 });
    let at = 0;
    let hasEnded = false;
    const stop = connection.onEvent((event) => {
      const isTaken = event.name === 'PropertyNotify' && event.wid === requestor && event.atom === property;
      if (!isTaken || event.state !== DELETED) return;
      if (hasEnded) return stop();
      const piece = data.subarray(at, at + PIECE_BYTES);
      at += piece.length;
      hasEnded = piece.length === 0;
      client.ChangeProperty(0, requestor, property, type, 8, piece);
    });
    client.ChangeProperty(0, requestor, property, await connection.atom('INCR'), 32, [data.length]);
  }

  /** One reading at a time, since all answers come through one property; a new owner ends the one that runs. */
  private read(connection: XConnection): Promise<void> {
    const run = ++this.reading;
    this.stopWaiting();
    this.lastReading = this.lastReading.then(() => (run === this.reading ? this.readAll(connection, run) : undefined));
    return this.lastReading;
  }

  private async readAll(connection: XConnection, run: number): Promise<void> {
    const targets = await this.convert(connection, 'TARGETS');
    const atoms = Array.from({ length: (targets?.length ?? 0) >> 2 }, (_, index) => targets?.readUInt32LE(index * 4));
    const names = await Promise.all(
      atoms.map((atom) => connection.ask<string>((client, done) => client.GetAtomName(atom ?? 0, done))),
    );
    const types = names.filter((name): name is string => Boolean(name));
    const contents: Contents = new Map();
    for (const type of mirrored.filter((wanted) => types.includes(wanted))) {
      const data = run === this.reading ? await this.convert(connection, type) : null;
      if (data) contents.set(type, data);
    }
    if (run !== this.reading || this.isOwner) return;
    this.types = types;
    this.contents = contents;
  }

  /** Asks the owner for one type; null when it has none, or is silent. */
  private async convert(connection: XConnection, type: string): Promise<Buffer | null> {
    const { client } = connection;
    const [selection, target, property] = await Promise.all(
      [CLIPBOARD, type, TRANSFER].map((name) => connection.atom(name)),
    );
    const answered = this.once(
      connection,
      (event) => event.name === 'SelectionNotify' && event.requestor === this.window && event.target === target,
    );
    client.ConvertSelection(this.window, selection as number, target as number, property as number, 0);
    const answer = await answered;
    if (!answer?.property) return null;
    const first = await connection.property(this.window, TRANSFER);
    if (first?.type !== (await connection.atom('INCR'))) {
      client.DeleteProperty(this.window, property as number);
      return first?.data ?? null;
    }
    const pieces: Buffer[] = [];
    for (;;) {
      const arrived = this.once(
        connection,
        (event) =>
          event.name === 'PropertyNotify' && event.wid === this.window && event.atom === property && event.state === 0,
      );
      client.DeleteProperty(this.window, property as number);
      if (!(await arrived)) return null;
      const piece = await connection.property(this.window, TRANSFER);
      if (!piece || piece.data.length === 0) break;
      pieces.push(piece.data);
    }
    client.DeleteProperty(this.window, property as number);
    return Buffer.concat(pieces);
  }

  private once(connection: XConnection, matches: (event: XEvent) => boolean): Promise<XEvent | null> {
    return new Promise((resolve) => {
      const finish = (event: XEvent | null) => {
        clearTimeout(timer);
        stop();
        resolve(event);
      };
      const timer = setTimeout(() => finish(null), ANSWER_MS);
      this.stopWaiting = () => finish(null);
      const stop = connection.onEvent((event) => {
        if (matches(event)) finish(event);
      });
    });
  }
}
