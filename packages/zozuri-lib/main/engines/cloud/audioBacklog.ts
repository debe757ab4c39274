import type { SoundSource } from '../../../../../common/zozuri/zozuriRecords';
import type { FedAudio } from './gapAccount';

/** Sound of both sources that waits for a connection: 16 s of one. */
const QUEUE_MAX_BYTES = 512_000;
/** Sound of one source that is kept until the relay has said that it holds it: 12 s. */
const REPLAY_MAX_BYTES = 384_000;

const sizeOf = (pieces: readonly FedAudio[]) => pieces.reduce((sum, { audio }) => sum + audio.length, 0);

/** Sound in the order in which it was heard; what no longer fits is dropped from its start. */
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

/** The sound that the relay may not have: heard while there was no connection, or sent and not yet acknowledged. */
export function createAudioBacklog(drop: (piece: FedAudio) => void) {
  const waiting = createQueue(QUEUE_MAX_BYTES, drop);
  const createSourceState = () => ({
    /** Sent on this connection, the first of them as its byte number `begin`. */
    sent: createQueue(REPLAY_MAX_BYTES, (piece) => {
      sources[piece.source].begin += piece.audio.length;
      drop(piece);
    }),
    begin: 0,
    /** For the next connection. */
    again: createQueue(REPLAY_MAX_BYTES, drop),
  });
  const sources: Record<SoundSource, ReturnType<typeof createSourceState>> = {
    mic: createSourceState(),
    system: createSourceState(),
  };
  const all = Object.values(sources);

  /** The next connection counts its bytes anew. */
  function endConnection(): void {
    for (const state of all) {
      state.again.push(...state.sent.takeAll());
      state.begin = 0;
    }
  }

  /** Drops the waiting sound: nobody will transcribe it any more. */
  function dropWaiting(): void {
    for (const piece of [...all.flatMap(({ again }) => again.takeAll()), ...waiting.takeAll()]) drop(piece);
  }

  return {
    /** Keeps a piece while there is no connection. */
    wait: (piece: FedAudio): void => waiting.push(piece),
    /** Notes that a piece is on its way. */
    sent: (piece: FedAudio): void => sources[piece.source].sent.push(piece),
    /** Keeps a piece that could not be sent, for another try. */
    sendAgain: (piece: FedAudio): void => sources[piece.source].again.push(piece),

    /** The relay holds so many bytes of what this connection has sent of a source. */
    acknowledge(source: SoundSource, bytes: number): void {
      const state = sources[source];
      for (let piece = state.sent.first(); piece; piece = state.sent.first()) {
        if (state.begin + piece.audio.length > bytes) return;
        state.begin += piece.audio.length;
        state.sent.shift();
      }
    },

    /** Sound that was sent in vain, both sources in the order in which they were heard. */
    takeUnacknowledged: (): FedAudio[] =>
      all.flatMap(({ again }) => again.takeAll()).toSorted((a, b) => a.fedAt - b.fedAt),
    takeWaiting: waiting.takeAll,

    endConnection,
    dropWaiting,
  };
}
