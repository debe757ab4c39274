import type { SoundSource } from '../../../../../common/zozuri/zozuriRecords';
import type { FedAudio } from './gapAccount';

/** Bytes of audio that can wait for a connection: 16 seconds of one source. */
const QUEUE_MAX_BYTES = 512_000;
/** Bytes of audio of one source that are kept until the relay confirms them: 12 seconds. */
const REPLAY_MAX_BYTES = 384_000;

const sizeOf = (pieces: readonly FedAudio[]) => pieces.reduce((sum, { audio }) => sum + audio.length, 0);

/** Keeps audio in the order in which it was heard. If the queue is full, the oldest audio is dropped. */
function createQueue(mostBytes: number, drop: (piece: FedAudio) => void) {
  let pieces: FedAudio[] = [];
  let bytes = 0;
  const shift = () => {
    const piece = pieces.shift();
    bytes -= piece?.audio.length ?? 0;
    return piece;
  };
  return {
    first: () => pieces[0],
    shift,
    push(...more: FedAudio[]): void {
      pieces.push(...more);
      bytes += sizeOf(more);
      while (bytes > mostBytes) {
        const piece = shift();
        if (piece) drop(piece);
      }
    },
    takeAll(): FedAudio[] {
      const taken = pieces;
      pieces = [];
      bytes = 0;
      return taken;
    },
  };
}

/** Keeps audio that the relay may not have received: heard without a connection, or sent and not yet confirmed. */
export function createAudioBacklog(drop: (piece: FedAudio) => void) {
  const waiting = createQueue(QUEUE_MAX_BYTES, drop);
  const createSourceState = () => ({
    /** Audio that was sent on this connection. `begin` is the number of bytes before it. */
    sent: createQueue(REPLAY_MAX_BYTES, (piece) => {
      sources[piece.source].begin += piece.audio.length;
      drop(piece);
    }),
    begin: 0,
    /** Audio to repeat on the next connection. */
    again: createQueue(REPLAY_MAX_BYTES, drop),
  });
  const sources: Record<SoundSource, ReturnType<typeof createSourceState>> = {
    mic: createSourceState(),
    system: createSourceState(),
  };
  const all = Object.values(sources);

  /** The next connection counts its bytes from 0 again. */
  function endConnection(): void {
    for (const state of all) {
      state.again.push(...state.sent.takeAll());
      state.begin = 0;
    }
  }

  /** Drops the waiting audio when it can no longer be transcribed. */
  function dropWaiting(): void {
    for (const piece of [...all.flatMap(({ again }) => again.takeAll()), ...waiting.takeAll()]) drop(piece);
  }

  return {
    /** Keeps audio while there is no connection. */
    wait: (piece: FedAudio): void => waiting.push(piece),
    /** Remembers audio that was sent. */
    sent: (piece: FedAudio): void => sources[piece.source].sent.push(piece),
    /** Keeps audio that couldn't be sent, for the next connection. */
    sendAgain: (piece: FedAudio): void => sources[piece.source].again.push(piece),

    /** Called when the relay confirms how many bytes of a source it has received on this connection. */
    acknowledge(source: SoundSource, bytes: number): void {
      const state = sources[source];
      for (let piece = state.sent.first(); piece; piece = state.sent.first()) {
        if (state.begin + piece.audio.length > bytes) return;
        state.begin += piece.audio.length;
        state.sent.shift();
      }
    },

    /** Returns the unconfirmed audio of both sources, in the order in which it was heard. */
    takeUnacknowledged: (): FedAudio[] =>
      all.flatMap(({ again }) => again.takeAll()).toSorted((a, b) => a.fedAt - b.fedAt),
    takeWaiting: waiting.takeAll,

    endConnection,
    dropWaiting,
  };
}
