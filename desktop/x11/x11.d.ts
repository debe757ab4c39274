/** Types for the part of the `x11` package that is used here. */
declare module 'x11' {
  export interface XEvent {
    name: string;
    /** The window that the event is about. If its position or size has changed, its ID is in `wid1` instead. */
    wid: number;
    wid1?: number;
    atom?: number;
    state?: number;
    owner?: number;
    selection?: number;
    requestor?: number;
    target?: number;
    property?: number;
    time?: number;
    keycode?: number;
    buttons?: number;
    request?: number;
    damage?: number;
    /** The following fields belong to the event `ShapeNotify`. `shaped` is 0 if the window is a full rectangle. */
    window?: number;
    kind?: number;
    shaped?: number;
    width?: number;
    height?: number;
  }

  export interface XProperty {
    type: number;
    format: number;
    bytesAfter: number;
    data: Buffer;
  }

  /**
   * Called with the error or the response. If the function returns a falsy value, the client also emits the error as an
   * event.
   */
  type Done<Result = void> = (error: Error | null | undefined, response: Result) => unknown;

  export interface XClient {
    /** The atoms that are known so far, keyed by name. Atoms are the numbers that the server uses for names. */
    atoms: Record<string, number | undefined>;
    atom_names: Record<number, string | undefined>;
    /** The socket to the X server. `_handle` is private, but there is no public way to get the file descriptor. */
    stream: { _handle: { fd: number } | null };
    seq_num: number;
    pack_stream: { write(bytes: Buffer): void; put(request: Buffer): void; submit(): void };
    AllocID(): number;
    ReleaseID(id: number): void;
    CreateWindow(
      wid: number,
      parent: number,
      x: number,
      y: number,
      width: number,
      height: number,
      borderWidth: number,
      depth: number,
      kind: number,
      visual: number,
      values: Record<string, number>,
    ): void;
    DestroyWindow(wid: number): void;
    CreateGC(id: number, drawable: number, values: Record<string, number>): void;
    FreeGC(id: number): void;
    FreePixmap(id: number): void;
    CopyArea(
      from: number,
      to: number,
      gc: number,
      fromX: number,
      fromY: number,
      toX: number,
      toY: number,
      width: number,
      height: number,
    ): void;
    MapWindow(wid: number): void;
    UnmapWindow(wid: number): void;
    ChangeWindowAttributes(wid: number, values: Record<string, number>, done?: Done): void;
    GetWindowAttributes(wid: number, done: Done<{ mapState: number }>): void;
    ConfigureWindow(wid: number, values: Record<string, number>): void;
    RaiseWindow(wid: number): void;
    GetGeometry(
      wid: number,
      done: Done<{ xPos: number; yPos: number; width: number; height: number; depth: number }>,
    ): void;
    QueryTree(wid: number, done: Done<{ root: number; parent: number; children: number[] }>): void;
    QueryPointer(wid: number, done: Done<{ rootX: number; rootY: number }>): void;
    TranslateCoordinates(
      from: number,
      to: number,
      x: number,
      y: number,
      done: Done<{ destX: number; destY: number }>,
    ): void;
    InternAtom(onlyIfExists: boolean, name: string, done: Done<number>): void;
    GetAtomName(atom: number, done: Done<string>): void;
    ChangeProperty(
      mode: number,
      wid: number,
      name: number,
      type: number,
      format: 8 | 16 | 32,
      data: Buffer | string | readonly number[],
    ): void;
    DeleteProperty(wid: number, name: number): void;
    GetProperty(
      remove: 0 | 1,
      wid: number,
      name: number,
      type: number,
      offset: number,
      length: number,
      done: Done<XProperty>,
    ): void;
    SetSelectionOwner(owner: number, selection: number, time?: number): void;
    GetSelectionOwner(selection: number, done: Done<number>): void;
    ConvertSelection(requestor: number, selection: number, target: number, property: number, time?: number): void;
    SendEvent(destination: number, propagate: number, mask: number, event: object): void;
    SendClientMessage(
      destination: number,
      wid: number,
      type: number,
      format: 8 | 16 | 32,
      data: readonly number[],
      mask?: number,
    ): void;
    GrabKey(
      wid: number,
      ownerEvents: number,
      modifiers: number,
      keycode: number,
      pointerMode: number,
      keyboardMode: number,
      done?: Done,
    ): void;
    UngrabKey(wid: number, keycode: number, modifiers: number): void;
    GetInputFocus(done: Done<unknown>): void;
    GetKeyboardMapping(first: number, count: number, done: Done<number[][]>): void;
    GetImage(
      format: number,
      wid: number,
      x: number,
      y: number,
      width: number,
      height: number,
      planes: number,
      done: Done<{ depth: number; data: Buffer }>,
    ): void;
    // biome-ignore lint/suspicious/noExplicitAny: an extension is described where it is used
    require(name: string, done: Done<any>): void;
    on(event: 'event', listener: (event: XEvent) => void): void;
    on(event: 'error', listener: (error: Error) => void): void;
    on(event: 'end', listener: () => void): void;
    terminate(): void;
  }

  export interface XVisual {
    red_mask: number;
    green_mask: number;
    blue_mask: number;
  }

  export interface XScreen {
    root: number;
    root_depth: number;
    root_visual: number;
    pixel_width: number;
    pixel_height: number;
    /** Keyed by colour depth, then by the ID of the visual, which describes the pixel format. */
    depths: Record<number, Record<number, XVisual>>;
  }

  export interface XDisplay {
    client: XClient;
    min_keycode: number;
    max_keycode: number;
    screen: XScreen[];
  }

  export const eventMask: Record<
    'KeyPress' | 'KeyRelease' | 'StructureNotify' | 'SubstructureNotify' | 'SubstructureRedirect' | 'PropertyChange',
    number
  >;
  export function createClient(
    options: { display?: string; shm?: boolean },
    done: (error: Error | null, display: XDisplay) => void,
  ): { on(event: 'error' | 'end', listener: (error: Error) => void): void };
  const x11: { createClient: typeof createClient; eventMask: typeof eventMask };
  export default x11;
}
