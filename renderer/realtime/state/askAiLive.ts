/**
 * Keeps the live state of AI responses: per room, at most one typing notice and one partly
 * received text. Both functions change the passed record in place and take the time from the
 * caller. A stream starts with piece 1, grows only by consecutive pieces, and is then marked as
 * done or removed.
 */
type Id = string | number;

export interface AiTyping {
  userId: string | null;
  name: string;
  ts: number;
  stage?: string;
}

export interface AiStream {
  clientMessageId: string;
  userId: string | null;
  name: string;
  text: string;
  /** Ask AI sends its response in pieces. This is the number of the last piece in `text`, counted from 1. */
  seq: number;
  /**
   * True when a piece of the response was lost. Later pieces are then ignored, because the text would make no sense.
   */
  broken: boolean;
  done: boolean;
  ts: number;
  provenance?: string;
}

export interface AiTypingChange {
  roomId?: Id | null;
  userId?: Id | null;
  name?: string | null;
  typing?: boolean;
  stage?: string | null;
}

export interface AiStreamChange {
  roomId?: Id | null;
  clientMessageId?: string | null;
  userId?: Id | null;
  name?: string | null;
  seq?: number | null;
  delta?: string | null;
  done?: boolean;
  error?: boolean;
  /** True when the finished message has arrived, which replaces the partial response. */
  clear?: boolean;
  provenance?: string | null;
}

export const ASK_AI_NAME = 'Ask AI';

/**
 * Turns IDs into strings so that 7 and '7' count as the same user. The ID 0 is kept as '0'.
 */
const asText = (id?: Id | null) => (id === null || id === undefined ? null : String(id));
const filled = (value: unknown): value is string => typeof value === 'string' && value !== '';

export function changeAiTyping(byRoom: Record<string, AiTyping>, change: AiTypingChange, now: number): void {
  const { roomId, typing, name, stage } = change;
  if (!roomId) return;
  const userId = asText(change.userId);
  if (typing) {
    byRoom[roomId] = { userId, name: filled(name) ? name : ASK_AI_NAME, ts: now, ...(filled(stage) ? { stage } : {}) };
  } else if (userId !== null && byRoom[roomId]?.userId === userId) {
    // Only the user who is shown as typing can end the notice. A stop without a user ID changes
    // nothing.
    delete byRoom[roomId];
  }
}

export function changeAiStream(byRoom: Record<string, AiStream>, change: AiStreamChange, now: number): void {
  const { roomId, clientMessageId, name, seq, delta, provenance } = change;
  if (!roomId) return;
  const stream = byRoom[roomId];
  const isSame = stream?.clientMessageId === clientMessageId;

  if (change.error || change.clear || change.done) {
    // An ending without a message ID applies to whatever stream the room has. One with another
    // message's ID is ignored, so a late ending cannot close a newer stream.
    if (!stream || (clientMessageId && !isSame)) return;
    if (change.error || change.clear) delete byRoom[roomId];
    else stream.done = true;
    return;
  }

  if (!filled(clientMessageId) || !filled(delta) || typeof seq !== 'number') return;
  if (stream && isSame) {
    if (stream.broken) return;
    // After piece 3, only piece 4 is appended. Piece 5 or a repeated piece 3 marks the stream as
    // broken and leaves its text as it was.
    if (seq !== stream.seq + 1) {
      stream.broken = true;
      return;
    }
    stream.text += delta;
    stream.seq = seq;
    stream.ts = now;
    // The first provenance that arrives is kept, and later ones do not replace it.
    if (filled(provenance)) stream.provenance ??= provenance;
  } else if (seq === 1) {
    // A new message replaces the room's previous stream, but only from its first piece. If piece 2
    // is the first to arrive, it is dropped.
    byRoom[roomId] = {
      clientMessageId,
      userId: asText(change.userId),
      name: filled(name) ? name : ASK_AI_NAME,
      text: delta,
      seq,
      broken: false,
      done: false,
      ts: now,
      ...(filled(provenance) ? { provenance } : {}),
    };
  }
}
