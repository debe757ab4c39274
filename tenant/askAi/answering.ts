import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import { addTurn, type Conversation, type Turn } from './conversation';
import type { PlannedAnswer } from './planAnswer';

/**
 * An answer arrives as a series of frames: first the steps of the assistant, then the text in small pieces, then the
 * complete text.
 */

type Frame = Record<string, unknown>;
type Tell = (frame: Frame) => void;

const LISTENER_MS = 2000;
const STEP_MS = 500;
const PIECE_MS = 30;
const MOST_WRITING_MS = 12_000;
const EXTRAS_MS = 400;

interface Answering {
  answer: PlannedAnswer;
  /** Parts of the answer that are still to be sent, each after a delay. */
  frames: { afterMs: number; frame: Frame }[];
  written: string;
  timer: NodeJS.Timeout | undefined;
}

interface Channel {
  listeners: Set<Tell>;
  answering: Answering | null;
  /** The complete answer, if it was finished while no client was listening. The next client that listens gets it. */
  unheard: Frame | null;
}

const channels = perCompany(() => new WeakMap<Conversation, Channel>());

function channelOf(company: Company, conversation: Conversation): Channel {
  const known = channels(company).get(conversation);
  if (known) return known;
  const channel: Channel = { listeners: new Set(), answering: null, unheard: null };
  channels(company).set(conversation, channel);
  return channel;
}

const tellAll = ({ listeners }: Channel, frame: Frame) => {
  for (const tell of listeners) tell(frame);
};

/** Splits a text into pieces of one to three words. */
const piecesOf = (text: string): string[] => text.match(/(?:\s*\S+){1,3}/g) ?? [];

const toFollowUps = (questions: readonly string[]) => ({
  type: 'button_row',
  props: {
    contextual: true,
    buttons: questions.map((prompt) => ({ label: prompt, action: 'ask_follow_up', args: { prompt } })),
  },
});

function framesOf({ steps = [], text, confirmation }: PlannedAnswer): Answering['frames'] {
  const pieces = piecesOf(text);
  const pieceMs = Math.min(PIECE_MS, MOST_WRITING_MS / Math.max(1, pieces.length));
  return [
    { afterMs: 50, frame: { type: 'status', status: 'working', message: 'Working on your request...' } },
    ...steps.flatMap(({ tool, message }) => [
      { afterMs: 100, frame: { type: 'tool_progress', event: 'executing', tool_name: tool, message } },
      { afterMs: STEP_MS, frame: { type: 'tool_progress', event: 'completed', tool_name: tool } },
    ]),
    ...pieces.map((content) => ({ afterMs: pieceMs, frame: { type: 'chunk', content } })),
    ...(confirmation ? [{ afterMs: 50, frame: { type: 'confirmation_request', ...confirmation } }] : []),
  ];
}

/**
 * Stops sending the answer, saves the given text as a turn of the conversation, and returns this turn. Null when the
 * text is empty.
 */
function writeDown(company: Company, conversation: Conversation, text: string, metadata: Frame = {}): Turn | null {
  const channel = channelOf(company, conversation);
  clearTimeout(channel.answering?.timer);
  channel.answering = null;
  return text ? addTurn(company, conversation, { role: 'assistant', text, metadata }) : null;
}

function complete(company: Company, conversation: Conversation): void {
  const channel = channelOf(company, conversation);
  if (!channel.answering) return;
  const { text, metadata, followUps, failure } = channel.answering.answer;
  const turn = writeDown(company, conversation, text, metadata);
  const frame = failure
    ? { type: 'error', message: failure }
    : { type: 'complete', content: text, metadata: { turn_id: turn?.id, ...metadata } };
  if (channel.listeners.size === 0) channel.unheard = frame;
  tellAll(channel, frame);
  if (!turn || !followUps?.length) return;
  const extras = { conversation_id: conversation.id, turn_id: turn.id, follow_ups: toFollowUps(followUps) };
  turn.metadata = { ...metadata, follow_ups: extras.follow_ups };
  setTimeout(() => tellAll(channel, { type: 'answer_extras', ...extras }), EXTRAS_MS);
}

function goOn(company: Company, conversation: Conversation): void {
  const channel = channelOf(company, conversation);
  const { answering } = channel;
  if (!answering) return;
  const next = answering.frames.shift();
  if (!next) {
    complete(company, conversation);
    return;
  }
  answering.timer = setTimeout(() => {
    if (next.frame.type === 'chunk') answering.written += next.frame.content;
    tellAll(channel, next.frame);
    goOn(company, conversation);
  }, next.afterMs);
}

/**
 * Starts an answer. If a client begins to listen within `LISTENER_MS`, the answer is sent piece by piece. Otherwise,
 * the complete answer is saved after this time, and clients that were already listening before get it at once.
 */
export function startAnswer(company: Company, conversation: Conversation, answer: PlannedAnswer): void {
  finishAnswer(company, conversation);
  const channel = channelOf(company, conversation);
  const timer = setTimeout(() => complete(company, conversation), LISTENER_MS);
  channel.unheard = null;
  channel.answering = { answer, frames: framesOf(answer), written: '', timer };
}

/** Saves the complete answer without sending the rest, for example because the user has asked something else. */
export function finishAnswer(company: Company, conversation: Conversation): void {
  const { answering } = channelOf(company, conversation);
  if (answering) writeDown(company, conversation, answering.answer.text, answering.answer.metadata);
}

/** Stops the answer. The text that was already sent is saved. */
export function cancelAnswer(company: Company, conversation: Conversation): void {
  const channel = channelOf(company, conversation);
  if (!channel.answering) return;
  writeDown(company, conversation, channel.answering.written.trim());
  tellAll(channel, { type: 'cancelled' });
}

/** Calls `tell` for each new part of an answer in this conversation. Returns a function that stops these calls. */
export function listenToAnswers(company: Company, conversation: Conversation, tell: Tell): () => void {
  const channel = channelOf(company, conversation);
  const { answering, unheard } = channel;
  channel.listeners.add(tell);
  channel.unheard = null;
  if (unheard) tell(unheard);
  if (answering && answering.frames[0]?.frame.type === 'status') {
    clearTimeout(answering.timer);
    goOn(company, conversation);
  }
  return () => void channel.listeners.delete(tell);
}
