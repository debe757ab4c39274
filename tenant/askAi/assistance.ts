/*
 * Keeps what the assistant holds for each person: conversations, the current one, saved answers
 * and the pinned agent. The state lives in memory and is created on first access by
 * `assistanceOf`, which the other functions go through. It returns the live object, so a change
 * made by one caller is seen by the others. Opening and starting a conversation both pass through
 * `openConversation`, which keeps `current` and `pinnedAgent` in step.
 */
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import { isoTime } from '../company/personPayload';
import type { Person } from '../company/records';
import { refuse } from '../http/refuse';
import { type Conversation, makeConversation, type Turn } from './conversation';
import { seedConversations } from './seedConversations';

export interface SavedAnswer {
  id: number;
  conversation: Conversation;
  turn: Turn;
  savedAt: number;
}

interface Assistance {
  conversations: Map<string, Conversation>;
  /** The conversation that the user opened last, on any device. */
  current: Conversation | null;
  saved: SavedAnswer[];
  /**
   * The agent that the user addressed last in the current conversation, for example with "@people". This agent also
   * answers the next questions.
   */
  pinnedAgent: { label: string; domain: string; agent: string } | null;
}

/**
 * Keyed by the `Person` object itself, so a copy of a person would get a separate state.
 */
const assistances = perCompany(() => new Map<Person, Assistance>());

export function assistanceOf(company: Company, person: Person): Assistance {
  const known = assistances(company).get(person);
  if (known) return known;
  // Seeding happens once per person; later calls return the stored state with all changes.
  const seeded = seedConversations(company, person).map((conversation) => [conversation.id, conversation] as const);
  const assistance: Assistance = { conversations: new Map(seeded), current: null, saved: [], pinnedAgent: null };
  assistances(company).set(person, assistance);
  return assistance;
}

export function openConversation(company: Company, person: Person, conversation: Conversation): void {
  const assistance = assistanceOf(company, person);
  // Must run before `current` is replaced, since it compares the two. Opening the same
  // conversation again keeps the agent.
  if (assistance.current !== conversation) assistance.pinnedAgent = null;
  assistance.current = conversation;
}

export function startConversation(company: Company, person: Person): Conversation {
  const conversation = makeConversation(company);
  // The conversation has to be in the map so that `findConversation` can find it by id later.
  assistanceOf(company, person).conversations.set(conversation.id, conversation);
  openConversation(company, person, conversation);
  return conversation;
}

/**
 * Looks only among this person's conversations and answers with a 404 if the id isn't there.
 */
export const findConversation = (company: Company, person: Person, id: string | undefined): Conversation =>
  assistanceOf(company, person).conversations.get(id ?? '') ??
  refuse(404, 'not_found', 'This conversation no longer exists.');

/**
 * A conversation without turns has no last message, so its `updatedAt` is sent as
 * `last_message_at`.
 */
export const conversationPayload = (company: Company, person: Person, conversation: Conversation) => ({
  id: conversation.id,
  title: conversation.title,
  pinned: conversation.pinned,
  active: assistanceOf(company, person).current === conversation,
  message_count: conversation.turns.length,
  updated_at: isoTime(conversation.updatedAt),
  last_message_at: isoTime(conversation.turns.at(-1)?.at ?? conversation.updatedAt),
});
