import type { SoundSource } from '../../../../../common/zozuri/zozuriRecords';
import type { AudioChunk } from './gapCollector';

/**
 * Maximum number of bytes of audio that wait for a connection. This is 8 seconds of the microphone and of the
 * computer's sound.
 */
const QUEUE_MAX_BYTES = 512_000;
/**
 * Maximum number of bytes of one source that are kept until the relay server has confirmed them. This is 12 seconds of
 * audio.
 */
const REPLAY_MAX_BYTES = 384_000;

const sizeOf = (pieces: readonly AudioChunk[]) => pieces.reduce((sum, { audio }) => sum + audio.length, 0);

/** Keeps audio in the order in which it was heard. When the queue is full, the oldest audio is dropped. */
function createQueue(mostBytes: number, drop: (piece: AudioChunk) => void) {
  let pieces: AudioChunk[] = [];
  let bytes = 0;
  const shift = () => {
    const piece = pieces.shift();
    bytes -= piece?.audio.length ?? 0;
    return piece;
  };
  return {
    first: () => pieces[0],
    shift,
    push(...more: AudioChunk[]): void {
      pieces.push(...more);
      bytes += sizeOf(more);
      while (bytes > mostBytes) {
        const piece = shift();
        if (piece) drop(piece);
      }
    },
    takeAll(): AudioChunk[] {
      const taken = pieces;
      pieces = [];
      bytes = 0;
      return taken;
    },
  };
}

/** Keeps audio that the relay server may not have received, so that the next connection can send it. */
export function createAudioBacklog(drop: (piece: AudioChunk) => void) {
  const waiting = createQueue(QUEUE_MAX_BYTES, drop);
  const createSourceState = () => ({
    /**
     * Audio that the relay server hasn't confirmed yet. `begin` is the number of bytes that the same connection has
     * sent before this audio.
     */
    sent: createQueue(REPLAY_MAX_BYTES, (piece) => {
      sources[piece.source].begin += piece.audio.length;
      drop(piece);
    }),
    begin: 0,
    /** Audio that must be sent again through the next connection. */
    again: createQueue(REPLAY_MAX_BYTES, drop),
  });
  const sources: Record<SoundSource, ReturnType<typeof createSourceState>> = {
    mic: createSourceState(),
    system: createSourceState(),
  };
  const all = Object.values(sources);

  /**
   * Called when the connection has ended. Its unconfirmed audio must be sent again, and the next connection counts its
   * bytes from 0.
   */
  function endConnection(): void {
    for (const state of all) {
      state.again.push(...state.sent.takeAll());
      state.begin = 0;
    }
  }

  /** Drops all audio that still had to be sent. Called when it can no longer be transcribed. */
  function dropWaiting(): void {
    for (const piece of [...all.flatMap(({ again }) => again.takeAll()), ...waiting.takeAll()]) drop(piece);
  }

  return {
    /** Keeps audio while there is no connection. */
    wait: (piece: AudioChunk): void => waiting.push(piece),
    /** Keeps audio that was sent, until the relay server confirms it. */
    sent: (piece: AudioChunk): void => sources[piece.source].sent.push(piece),
    /** Keeps audio that couldn't be sent. The next connection sends it. */
    sendAgain: (piece: AudioChunk): void => sources[piece.source].again.push(piece),

    /** Called when the relay server confirms how many bytes of a source it has received through this connection. */
    acknowledge(source: SoundSource, bytes: number): void {
      const state = sources[source];
      for (let piece = state.sent.first(); piece; piece = state.sent.first()) {
        if (state.begin + piece.audio.length > bytes) return;
        state.begin += piece.audio.length;
        state.sent.shift();
      }
    },

    /** Removes and returns the audio of both sources that must be sent again, in the order in which it was heard. */
    takeUnacknowledged: (): AudioChunk[] =>
      all.flatMap(({ again }) => again.takeAll()).toSorted((a, b) => a.fedAt - b.fedAt),
    takeWaiting: waiting.takeAll,

    endConnection,
    dropWaiting,
  };
}
