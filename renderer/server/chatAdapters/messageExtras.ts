/*
 * Reads the optional parts of a message, namely polls, voice transcripts, escalations and the
 * push-to-talk flag, and also scheduled messages. The converters return null for values they can't
 * use, and small number helpers settle how null, fractions and seconds are treated.
 * addMessageExtras applies the converters to a record that the caller owns and changes it in
 * place. messageExtrasOf does the same on a new record.
 */
import { mentionTagsToText } from '../../foundation/messageText/mentionMarkup';
import type { Escalation, Message, Poll, ScheduledMessage, VoiceTranscript } from './records';
import {
  eachOf,
  exactFlag,
  isPayload,
  nonBlankOrNull,
  numberOrNull,
  oneOf,
  type Payload,
  textOrEmpty,
  timeOrNull,
} from './valueRules';

const ESCALATION_STATES = ['pending', 'notified', 'everyone_confirmed', 'not_delivered', 'barred', 'expired'] as const;
const SCHEDULED_STATES = ['scheduled', 'sending', 'sent', 'failed', 'cancelled'] as const;
/**
 * Failed messages are included because they haven't been sent either.
 */
const PENDING_STATES = ['scheduled', 'sending', 'failed'];

/** Numbers below this are times in seconds. All others are in milliseconds. */
const FIRST_MILLIS = 1_000_000_000_000;

/** Returns a whole number. Null when the value is undefined or invalid. The values null and "" count as 0. */
function toWhole(value: unknown): number | null {
  const number = value === null || value === '' ? 0 : numberOrNull(value);
  // Fractions are cut toward zero, so 2.9 gives 2.
  return number === null ? null : Math.trunc(number);
}

/**
 * Keeps null as null, where toWhole would return 0. Use it for fields in which "none" and 0
 * differ.
 */
const toWholeIfGiven = (value: unknown): number | null => (value === null ? null : toWhole(value));

const toCount = (value: unknown): number => Math.max(toWhole(value) ?? 0, 0);

function toEpoch(value: unknown): number | null {
  const time = timeOrNull(value);
  // Only numbers are scaled: 1_714_557_600 is below the limit and becomes 1_714_557_600_000, while
  // a value already in milliseconds passes unchanged. Times from other types stay as timeOrNull
  // returns them.
  return typeof value === 'number' && time !== null && time < FIRST_MILLIS ? time * 1000 : time;
}

export function toPoll(value: unknown): Poll | null {
  const id = isPayload(value) ? toWhole(value.id) : null;
  // The test for !id covers both an unreadable ID and 0.
  if (!isPayload(value) || !id || id < 0) return null;
  // Votes are indexes starting at 0, so 0 must pass the filter while negative numbers are removed.
  // For authorId, null gives 0 and a missing value gives null, as toWhole defines it.
  return {
    id,
    question: textOrEmpty(value.question),
    options: eachOf(value.options, toPollOption),
    totalVotes: toCount(value.total_votes),
    voterCount: toCount(value.voter_count),
    myVotes: eachOf(value.my_votes, toWhole).filter((index) => index >= 0),
    closed: exactFlag(value.closed),
    allowMultiple: exactFlag(value.allow_multiple),
    authorId: toWhole(value.author_id),
  };
}

/** Returns an option even for an invalid value, because votes refer to options by their index. */
function toPollOption(value: unknown): Poll['options'][number] {
  // A value that isn't an object becomes an empty option with 0 votes. Returning null would make
  // eachOf drop it and shift the indexes behind it.
  const { text, votes }: Payload = isPayload(value) ? value : {};
  return { text: typeof text === 'number' ? String(text) : textOrEmpty(text), votes: toCount(votes) };
}

export function toVoiceTranscript(value: unknown): VoiceTranscript | null {
  if (!isPayload(value)) return null;
  // An unknown or missing status is shown as still pending, so only the two final states need to
  // be recognized.
  return {
    status: oneOf(['completed', 'failed'], value.status) ?? 'pending',
    text: nonBlankOrNull(value.text),
    error: nonBlankOrNull(value.error),
  };
}

export function toEscalation(value: unknown): Escalation | null {
  const state = isPayload(value) ? oneOf(ESCALATION_STATES, value.state) : null;
  // In contrast to a transcript, an unknown state has no fallback here and rejects the whole
  // escalation.
  if (!isPayload(value) || !state) return null;
  // The empty object lets the fields below become null when no backup person is given.
  const backup = isPayload(value.backup) ? value.backup : {};
  return {
    state,
    backupId: toWhole(backup.id),
    backupName: nonBlankOrNull(backup.name),
    escalateAt: toEpoch(value.escalate_at),
    escalatedAt: toEpoch(value.escalated_at),
    pendingCount: toWholeIfGiven(value.pending_count),
    waitLabel: nonBlankOrNull(value.wait_label),
    canCancel: exactFlag(value.can_cancel),
  };
}

export function toScheduledMessage(value: unknown): ScheduledMessage | null {
  const id = isPayload(value) ? toWhole(value.id) : null;
  if (!isPayload(value) || !id || id < 0) return null;
  const body = textOrEmpty(value.body);
  // body keeps the mention tags, while text has them replaced for display. An unknown status
  // becomes 'scheduled', so isScheduledMessagePending returns true for such a message. The two
  // message IDs stay null when the server sends null, instead of becoming 0.
  return {
    id,
    roomId: toWhole(value.room_id),
    body,
    text: mentionTagsToText(body),
    sendAt: toEpoch(value.send_at),
    status: oneOf(SCHEDULED_STATES, value.status) ?? 'scheduled',
    error: nonBlankOrNull(value.error),
    parentMessageId: toWholeIfGiven(value.parent_message_id),
    sentMessageId: toWholeIfGiven(value.sent_message_id),
  };
}

export const isScheduledMessagePending = ({ status }: Pick<ScheduledMessage, 'status'>): boolean =>
  PENDING_STATES.includes(status);

export type MessageExtras = Pick<Message, 'poll' | 'transcript' | 'escalation' | 'isPushToTalk'>;

/**
 * Adds polls, voice transcripts and similar parts of a message to a record. If the payload doesn't contain a part, the
 * field stays missing, so that an update doesn't delete the stored value.
 */
export function addMessageExtras(record: MessageExtras, message: Payload): void {
  // The comparison is with undefined alone, because null is a real update: toPoll returns null for
  // it, and that overwrites the stored poll. The parts below follow the same rule.
  if (message.poll !== undefined) record.poll = toPoll(message.poll);
  if (message.transcript !== undefined) record.transcript = toVoiceTranscript(message.transcript);
  if (message.escalation !== undefined) record.escalation = toEscalation(message.escalation);
  if (message.push_to_talk !== undefined) record.isPushToTalk = exactFlag(message.push_to_talk);
}

export function messageExtrasOf(message: unknown): MessageExtras {
  const extras: MessageExtras = {};
  // A value that isn't an object gives an empty record, which changes nothing when it is merged
  // into another.
  if (isPayload(message)) addMessageExtras(extras, message);
  return extras;
}
