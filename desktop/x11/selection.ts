import type { XEvent } from 'x11';
import { x11Connection } from './connectX11';
import { LONGEST_DATA, type XConnection } from './XConnection';

/** The data on the clipboard, keyed by type, for example "text/html". */
type Contents = ReadonlyMap<string, Buffer>;

const CLIPBOARD = 'CLIPBOARD';
const TRANSFER = '_DESKTOP_CLIPBOARD';
const PIECEWISE = 'INCR';
/** Milliseconds to wait for data from the program that owns the clipboard. The host is blocked during this time. */
const OWNER_MS = 1000;
/** Milliseconds that another program may take to receive a long text, which is sent in pieces. */
const TAKING_MS = 60_000;
const WRITTEN = 0;
const DELETED = 1;

/**
 * The clipboard of X11. It has no storage: the program that copied last keeps the contents, and sends them whenever
 * another program pastes.
 */
export class ClipboardSelection {
  private contents: Contents = new Map();
  private connection: XConnection | null = null;
  private window = 0;

  /** Returns the connection to the X server. Null if there is none. The clipboard then works only inside this app. */
  private open(): XConnection | null {
    const connection = x11Connection();
    if (connection && connection !== this.connection) {
      this.connection = connection;
      connection.tell((client) => {
        this.window = client.AllocID();
        client.CreateWindow(this.window, connection.root, -10, -10, 1, 1, 0, 0, 0, 0, {});
      });
      connection.watch(this.window);
      connection.onEvent((event) => {
        if (event.name === 'SelectionRequest' && event.owner === this.window) this.give(connection, event);
      });
    }
    return connection;
  }

  own(contents: Contents): void {
    this.contents = contents;
    const connection = this.open();
    const selection = connection?.atom(CLIPBOARD) ?? 0;
    connection?.tell((client) => client.SetSelectionOwner(this.window, selection));
  }

  /**
   * Returns the connection for reading another program's clipboard data. Null if this app has the data, or if the X
   * server doesn't respond.
   */
  private otherOwner(): XConnection | null {
    const connection = this.open();
    const selection = connection?.atom(CLIPBOARD) ?? 0;
    const owner = connection?.askNow<number>((client, done) => client.GetSelectionOwner(selection, done));
    return owner === this.window || owner === null ? null : connection;
  }

  types(): string[] {
    const connection = this.otherOwner();
    return connection ? this.typesOf(connection) : [...this.contents.keys()];
  }

  private typesOf(connection: XConnection): string[] {
    const atoms = this.convert(connection, 'TARGETS') ?? Buffer.alloc(0);
    return Array.from({ length: atoms.length >> 2 }, (_, index) => connection.atomName(atoms.readUInt32LE(index * 4)));
  }

  /**
   * Returns the clipboard's data in the first of `types` that the clipboard offers. Only offered types are requested,
   * because some programs return wrong data for any other type.
   */
  read(...types: string[]): Buffer | null {
    const connection = this.otherOwner();
    const offered = connection ? this.typesOf(connection) : [...this.contents.keys()];
    const type = types.find((name) => offered.includes(name));
    if (!type) return null;
    return connection ? this.convert(connection, type) : (this.contents.get(type) ?? null);
  }

  /**
   * Requests the clipboard's data in one type from another program. Null when the program doesn't offer this type or
   * doesn't respond.
   */
  private convert(connection: XConnection, type: string): Buffer | null {
    const { window } = this;
    const [selection, target, property] = [CLIPBOARD, type, TRANSFER].map((name) => connection.atom(name)) as [
      number,
      number,
      number,
    ];
    const piecewise = connection.atom(PIECEWISE);
    connection.tell((client) => client.ConvertSelection(window, selection, target, property));
    const isResponse = (event: XEvent) =>
      event.name === 'SelectionNotify' && event.requestor === window && event.target === target;
    if (!connection.eventNow(isResponse, OWNER_MS)?.property) return null;
    const take = () => {
      const taken = connection.propertyNow(window, TRANSFER);
      connection.deleteProperty(window, TRANSFER);
      return taken;
    };
    const whole = take();
    if (whole?.type !== piecewise) return whole?.data ?? null;
    const pieces: Buffer[] = [];
    const isPiece = (event: XEvent) =>
      event.name === 'PropertyNotify' && event.wid === window && event.atom === property && event.state === WRITTEN;
    while (connection.eventNow(isPiece, OWNER_MS)) {
      const piece = take();
      if (!piece?.data.length) return Buffer.concat(pieces);
      pieces.push(piece.data);
    }
    return null;
  }

  private give(connection: XConnection, request: XEvent): void {
    const { requestor = 0, target = 0, selection = 0, time = 0 } = request;
    const property = request.property || target;
    const type = connection.atomName(target);
    const data = this.contents.get(type);
    if (type === 'TARGETS') {
      const atoms = ['TARGETS', ...this.contents.keys()].map((name) => connection.atom(name));
      connection.setProperty(requestor, connection.atomName(property), 'ATOM', 32, atoms);
    } else if (data && data.length > LONGEST_DATA) this.giveInPieces(connection, requestor, property, target, data);
    else if (data) connection.tell((client) => client.ChangeProperty(0, requestor, property, target, 8, data));
    const given = data || type === 'TARGETS' ? property : 0;
    const response = { name: 'SelectionNotify', time, requestor, selection, target, property: given };
    connection.tell((client) => client.SendEvent(requestor, 0, 0, response));
  }

  /**
   * Sends long data to another program in pieces. The program deletes each piece to request the next one. An empty
   * piece ends the transfer.
   */
  private giveInPieces(connection: XConnection, requestor: number, property: number, type: number, data: Buffer): void {
    let at = 0;
    const stopWatching = connection.watch(requestor);
    const stopListening = connection.onEvent((event) => {
      if (event.wid !== requestor) return;
      if (event.name === 'DestroyNotify') return stop();
      if (event.name !== 'PropertyNotify' || event.atom !== property || event.state !== DELETED) return;
      const piece = data.subarray(at, at + LONGEST_DATA);
      at += piece.length;
      connection.tell((client) => client.ChangeProperty(0, requestor, property, type, 8, piece));
      if (piece.length === 0) stop();
    });
    const givingUp = setTimeout(() => stop(), TAKING_MS).unref();
    const stop = () => {
      clearTimeout(givingUp);
      stopListening();
      stopWatching();
    };
    const piecewise = connection.atom(PIECEWISE);
    connection.tell((client) => client.ChangeProperty(0, requestor, property, piecewise, 32, [data.length]));
  }
}
