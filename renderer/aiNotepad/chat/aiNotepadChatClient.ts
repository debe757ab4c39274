import { log } from '../../foundation/log/log';
import { AiNotepadApiError, apiErrorMessage } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';
import type { Token } from '../service/notepadRequest';
import type { NotepadQuestion } from '../service/operations/chatAndAudio';
import { type NotepadChatEvent, parseSseFrame } from './parseSseFrame';

interface ChatRequest extends NotepadQuestion {
  sessionId: Token;
}

const END_OF_STREAM = '[DONE]';

/** Yields the lines of a stream. Ignores an incomplete last line, because the stream was interrupted there. */
async function* linesOf(body: ReadableStream<Uint8Array>): AsyncGenerator<string> {
  const reader = body.getReader();
  const decoder = new TextDecoder();
  let held = '';
  try {
    for (;;) {
      const { value, done } = await reader.read();
      if (done) return;
      const lines = (held + decoder.decode(value, { stream: true })).split('\n');
      held = lines.pop() ?? '';
      for (const line of lines) yield line.endsWith('\r') ? line.slice(0, -1) : line;
    }
  } finally {
    // Stops the download when the caller stops reading.
    void reader.cancel().catch(() => undefined);
  }
}

/** Groups the lines of a stream into events, which are separated by empty lines. */
async function* framesOf(lines: AsyncIterable<string>): AsyncGenerator<{ name: string; data: string }> {
  let name = '';
  let data: string[] = [];
  for await (const line of lines) {
    if (line === '') {
      yield { name, data: data.join('\n') };
      name = '';
      data = [];
    } else if (line.startsWith('event:')) name = line.slice('event:'.length).trim();
    else if (line.startsWith('data:')) data.push(line.slice('data:'.length).replace(/^ /, ''));
  }
  yield { name, data: data.join('\n') };
}

/**
 * Yields the text of the response in pieces, as events with the type "delta". The last event says how the response has
 * ended.
 */
async function* eventsOf(body: ReadableStream<Uint8Array>): AsyncGenerator<NotepadChatEvent> {
  for await (const { name, data } of framesOf(linesOf(body))) {
    const event = data && data !== END_OF_STREAM ? parseSseFrame(name, data) : null;
    if (!event) continue;
    yield event;
    if (event.type !== 'delta') return;
  }
  yield { type: 'error', code: 'stream_interrupted', message: 'Stream closed before completion' };
}

const failed = (code: string, message: string): NotepadChatEvent => ({ type: 'error', code, message });

/** Asks a question about notes and yields the response while it is being written. Never throws. */
export async function* streamNotepadChat(
  { sessionId, ...question }: ChatRequest,
  { signal }: { signal: AbortSignal },
): AsyncGenerator<NotepadChatEvent> {
  let body: Response['body'];
  try {
    ({ body } = await aiNotepadService.sendChatMessage(sessionId, question, signal));
  } catch (failure) {
    if (signal.aborted) yield { type: 'done' };
    else if (failure instanceof AiNotepadApiError) yield failed(failure.code, apiErrorMessage(failure));
    else {
      log.error('[ai/aiNotepadChatClient]', failure);
      yield failed('network_error', 'Network error');
    }
    return;
  }
  if (!body) {
    yield failed('empty_response', 'Empty response body');
    return;
  }
  try {
    yield* eventsOf(body);
  } catch (failure) {
    if (signal.aborted) yield { type: 'done' };
    else {
      log.error('[ai/streaming]', failure);
      yield failed('stream_read_error', 'Stream read error');
    }
  }
}
