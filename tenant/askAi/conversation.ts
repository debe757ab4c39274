import { randomUUID } from 'node:crypto';
import { cutAtWord } from '../../common/cutText';
import type { Company } from '../company/Company';
import { isoTime } from '../company/personPayload';

export interface Turn {
  role: 'user' | 'assistant';
  text: string;
  at: number;
  /** Clients send this id when the user saves, posts or corrects an answer. */
  id: string;
  /** Everything in an answer except its text, such as sources and charts. */
  metadata: Record<string, unknown>;
}

export interface Conversation {
  id: string;
  title: string | null;
  pinned: boolean;
  /** Oldest first. */
  turns: Turn[];
  updatedAt: number;
}

export const makeConversation = (company: Company): Conversation => ({
  id: randomUUID(),
  title: null,
  pinned: false,
  turns: [],
  updatedAt: company.now(),
});

const MOST_TITLE_CHARS = 80;

export function addTurn(
  company: Company,
  conversation: Conversation,
  turn: Pick<Turn, 'role' | 'text'> & Partial<Turn>,
): Turn {
  const added = { id: randomUUID(), at: company.now(), metadata: {}, ...turn };
  conversation.turns.push(added);
  conversation.updatedAt = added.at;
  conversation.title ??= cutAtWord(added.text, MOST_TITLE_CHARS) || null;
  return added;
}

export const turnPayload = ({ role, text, at, id, metadata }: Turn) => ({
  role,
  content: text,
  timestamp: isoTime(at),
  ...(role === 'assistant' && { metadata: { turn_id: id, ...metadata } }),
});
