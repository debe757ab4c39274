/*
 * Holds a spoken conversation over a cable channel. A subscription is accepted only if the session
 * exists and belongs to the same person. After that, each `process_query` plans an answer, stores
 * question and answer as turns of the person's current conversation, and tells the client a short
 * preview, followed by the full text with its speech.
 */
import { execFile } from 'node:child_process';
import { readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { CableChannel, CableListener } from '../../cable/cableChannels';
import { assistanceOf, startConversation } from '../assistance';
import { addTurn } from '../conversation';
import { planAnswer } from '../planAnswer';
import { closeVoiceSession, findVoiceSession } from './voiceSessions';

const MOST_SPOKEN_CHARS = 200;

/** Prepares a text to be read aloud: without markup and marks such as [1], and not too long. */
const spoken = (text: string) =>
  text
    .replace(/\[\d+\]|[*_`#|“”]/g, '')
    .replace(/\s+/g, ' ')
    .slice(0, MOST_SPOKEN_CHARS);

/** Converts text to speech. Returns a WAV file as base64, or null when the program `flite` isn't installed. */
async function sayAloud(id: string, text: string): Promise<string | null> {
  const path = join(tmpdir(), `ask-ai-${id}-${Date.now()}.wav`);
  try {
    // The program is started without a shell, so quotes or dollar signs in the text reach it
    // unchanged.
    await promisify(execFile)('flite', ['-voice', 'slt', '-t', spoken(text), '-o', path]);
    return (await readFile(path)).toString('base64');
  } catch {
    return null;
  } finally {
    // With `force`, a missing file is no error, for example when the program couldn't start and
    // wrote nothing.
    await rm(path, { force: true });
  }
}

async function answerAloud({ company, person, tell }: CableListener, id: string, question: string): Promise<void> {
  const conversation = assistanceOf(company, person).current ?? startConversation(company, person);
  addTurn(company, conversation, { role: 'user', text: question });
  const { text, metadata } = planAnswer({ company, person, text: question, room: null, threadRoot: null });
  addTurn(company, conversation, { role: 'assistant', text, metadata });
  // The preview goes out before the speech is made, so the client doesn't have to wait for it to
  // show something.
  tell({ type: 'query_response_preview', text: `${text.slice(0, 60)}…` });
  const audio = await sayAloud(id, text);
  const isFarewell = /\b(?:good ?bye|bye)\b/i.test(question);
  const sound = audio && { audio_base64: audio, audio_format: 'wav' };
  // If there is no audio, spreading `sound` adds no fields and the client gets the text alone.
  // `end_session` only informs the client; the session itself stays open until the client sends
  // that action or leaves.
  tell({ type: 'query_response', text, ...sound, metadata: { end_session: isFarewell } });
}

export const voiceChannel: CableChannel = (listener, { session_id: id }) => {
  const { company, person } = listener;
  const session = findVoiceSession(company, (each) => each.id === id && each.person === person);
  if (!session) return null;
  // This can run twice, for `end_session` and then for leaving. The second call finds no session
  // and does nothing.
  const end = () => closeVoiceSession(company, person, session.id);
  return {
    perform(action, { transcript }) {
      if (action === 'end_session') end();
      if (action === 'process_query') void answerAloud(listener, session.id, String(transcript));
    },
    leave: end,
  };
};
