interface LongMessageConnection {
  /** Sends a long message to the host and returns its ID. */
  send(text: string, parts: readonly Uint8Array[]): string;
  /** Requests a long message that the host has announced. */
  want(id: string): void;
}

/**
 * The page's side of the connection for long messages. This function is passed to the page as a string, so it can't use
 * imports or closures.
 */
export function openLongMessageSocket(
  address: string,
  onMessage: (id: string, text: string, parts: Uint8Array[]) => void,
): LongMessageConnection {
  let socket: WebSocket | null = null;
  let waiting: (string | Uint8Array<ArrayBuffer>)[] = [];
  let [id, text, missing] = ['', '', 0];
  let lastId = 0;
  let parts: Uint8Array[] = [];

  function receive({ data }: MessageEvent<string | ArrayBuffer>): void {
    if (typeof data === 'string') {
      const colon = data.indexOf(':');
      const [name = '', count] = data.slice(0, colon).split(' ');
      [id, text, missing] = [name, data.slice(colon + 1), Number(count)];
      parts = [];
    } else {
      parts.push(new Uint8Array(data));
      missing -= 1;
    }
    if (missing === 0) onMessage(id, text, parts);
  }

  function open(): void {
    if (socket) return;
    socket = new WebSocket(address);
    socket.binaryType = 'arraybuffer';
    socket.onmessage = receive;
    socket.onopen = () => {
      for (const piece of waiting) socket?.send(piece);
      waiting = [];
    };
    socket.onclose = () => {
      socket = null;
    };
  }

  function say(piece: string | Uint8Array<ArrayBuffer>): void {
    open();
    if (socket?.readyState === WebSocket.OPEN) socket.send(piece);
    else waiting.push(piece);
  }

  function send(message: string, bytes: readonly Uint8Array[]): string {
    // Each document in a window counts its messages from one. So the ID also contains the start time of the document.
    const name = `${performance.timeOrigin}/${++lastId}`;
    for (const piece of [`${name} ${bytes.length}:${message}`, ...(bytes as Uint8Array<ArrayBuffer>[])]) say(piece);
    return name;
  }

  return { send, want: (wanted) => say(`want:${wanted}`) };
}
