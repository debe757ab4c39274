/*
 * Holds the assistant's fixed lists of agents, help topics and prompts, and what it remembers
 * about each person. Memories live in a map for each company and are filled with a few starting
 * facts on first use. Both remember and forget go through memoryOf, so those facts exist before
 * anything is added or removed, and both store a new array instead of changing the old one.
 */
import { DAY_MS } from '../../common/durations';
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import { isoTime } from '../company/personPayload';
import type { Person } from '../company/records';

/**
 * The alias is what a question names in its agent field to choose who answers.
 */
export const agents = [
  { alias: 'people', name: 'People', description: 'Leave, benefits and who is who', icon: 'fa-users' },
  { alias: 'stores', name: 'Stores', description: 'Opening hours, stock and deliveries', icon: 'fa-store' },
  { alias: 'writing', name: 'Writing', description: 'Texts for customers and colleagues', icon: 'fa-pen' },
];

export const help = [
  {
    name: 'Chats',
    slug: 'chats',
    icon: 'fa-comments',
    example_questions: ['What did we decide about the launch?', 'Who is working on the website?'],
  },
  {
    name: 'Stores',
    slug: 'stores',
    icon: 'fa-store',
    example_questions: ['When does the next delivery arrive?', 'Which store opens next?'],
  },
];

export interface Prompt {
  id: number;
  name: string;
  description: string;
  category: string;
  prompt_content: string;
  source: 'tenant' | 'system';
  featured: boolean;
}

/**
 * Shared by all companies, unlike the memories below.
 */
export const prompts: Prompt[] = [
  {
    id: 1,
    name: 'Weekly summary',
    description: 'What happened in your chats this week',
    category: 'Catch up',
    prompt_content: 'Summarize what was decided in my chats this week. Name who does what.',
    source: 'system',
    featured: true,
  },
  {
    id: 2,
    name: 'Prepare a meeting',
    description: 'Open questions about a subject',
    category: 'Meetings',
    prompt_content: 'I am about to meet colleagues about [subject]. What is still open?',
    source: 'system',
    featured: false,
  },
  {
    id: 3,
    name: 'Answer a customer',
    description: 'In the voice of the company',
    category: 'Writing',
    prompt_content: 'Write a friendly answer to this customer, in at most five sentences:\n\n',
    source: 'tenant',
    featured: true,
  },
];

interface Fact {
  id: number;
  content: string;
  fact_type: string;
  category: string;
  confidence: number;
  remembered_at: string;
}

/**
 * The key is the person object itself, not its id, so callers have to pass the same record each
 * time.
 */
const memories = perCompany(() => new Map<Person, Fact[]>());

export function memoryOf(company: Company, person: Person): Fact[] {
  const known = memories(company).get(person);
  // An empty list counts as known too. Somebody who had everything forgotten doesn't get the
  // starting facts back.
  if (known) return known;
  // An empty title leaves out the “as …” part.
  const contents = [
    ['role', `Works at ${company.seed.name}${person.title && ` as ${person.title}`}`],
    ['preference', 'Prefers short answers with a list of next steps'],
    ['preference', `Lives in the time zone ${person.timeZone}`],
  ] as const;
  // The starting facts get the ids 1 to 3 and are dated 3, 4 and 5 days back, so the list begins
  // with the most recent.
  const facts = contents.map(([type, content], index) => ({
    id: index + 1,
    content,
    fact_type: type,
    category: 'work',
    confidence: 0.9,
    remembered_at: isoTime(company.now() - (index + 3) * DAY_MS),
  }));
  // Stored so that later calls return the same facts, with dates that don't move along with the
  // clock.
  memories(company).set(person, facts);
  return facts;
}

export function remember(company: Company, person: Person, content: string): void {
  const facts = memoryOf(company, person);
  const known = { fact_type: 'told', category: 'personal', confidence: 1, remembered_at: isoTime(company.now()) };
  // New facts go first, which keeps the latest at the top. Telling the same fact twice gives two
  // entries with different ids.
  memories(company).set(person, [{ id: company.nextId(), content, ...known }, ...facts]);
}

/**
 * Removes every fact that the callback accepts. If it accepts none, the list keeps its content.
 */
export function forget(company: Company, person: Person, isMeant: (fact: Fact) => boolean): void {
  const kept = memoryOf(company, person).filter((fact) => !isMeant(fact));
  memories(company).set(person, kept);
}
