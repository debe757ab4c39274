import type { Company } from '../company/Company';
import type { Message, Person, Room } from '../company/records';
import { answerFromChats } from './answerFromChats';
import { answerWithNumbers } from './answerWithNumbers';
import { askForConfirmation, askForProfile } from './askForMore';
import type { FoundFile } from './findFiles';
import { answerChatVerb } from './inChats/answerChatVerb';
import { type AttachedFile, answerFromAttachments } from './readAttachments';
import { rememberFact } from './rememberFact';
import { writeReport } from './writeReport';

export interface Question {
  text: string;
  room: Room | null;
  threadRoot: Message | null;
  /** Files in the drive that match the question. */
  files?: readonly FoundFile[];
  attachments?: readonly AttachedFile[];
  /** Alias of the assistant's agent that should answer, for example "people". */
  agent?: string;
  /** Set when the question comes from a menu command, for example "Summarize". */
  action?: ChatAction | null;
}

export interface ChatAction {
  verb: 'summarize' | 'catch_up' | 'draft_reply';
  message_id?: number;
  since_message_id?: number;
}

export interface AskedQuestion extends Question {
  company: Company;
  person: Person;
}

export interface PlannedAnswer {
  /**
   * Steps of the assistant, for example "Reading messages". Clients show them one after the other before the text
   * appears.
   */
  steps?: { tool: string; message: string }[];
  text: string;
  /** Everything in the answer except its text: sources, charts, forms. */
  metadata?: Record<string, unknown>;
  /**
   * A request to confirm an action, shown after the text. Has the fields `confirmation_id`, `message`, `action` and
   * `entry_title`.
   */
  confirmation?: Record<string, unknown>;
  followUps?: string[];
  /** Error message, if the question can't be answered. */
  failure?: string;
}

/** Answers a question, or returns null to leave it to the next function in `answerers`. */
export type Answerer = (question: AskedQuestion) => PlannedAnswer | null;

const refuseSecrets: Answerer = ({ text }) =>
  /\b(?:passwords?|salar(?:y|ies)|credit cards?)\b/i.test(text)
    ? { text: 'I can’t help with passwords, salaries or payment details. Please ask your administrator.' }
    : null;

const answerOutOfChats: Answerer = ({ company, person, files = [], ...question }) => {
  const { text, metadata, foundIn } = answerFromChats(company, person, question.text, question);
  const isFound = foundIn !== null;
  const count = metadata.citations.length + files.length;
  const sources = files.map((file, index) => ({ ...file, marker: `[${index + 1}]` }));
  const lines = sources.map(({ title, excerpt, marker }) => `- **${title}**${excerpt && `: “${excerpt}”`} ${marker}`);
  const provenance = { ...metadata.provenance, citation_count: count, verified_count: count, sources };
  const steps = [{ tool: 'search_chats', message: 'Searching your chats' }];
  if (foundIn) steps.push({ tool: 'read_messages', message: `Reading messages in ${foundIn}` });
  if (files[0]) steps.push({ tool: 'read_files', message: `Reading ${files[0].title}` });
  const parts = [(isFound || files.length === 0) && text, lines.length > 0 && `In your drive:\n\n${lines.join('\n')}`];
  return {
    steps,
    text: parts.filter(Boolean).join('\n\n'),
    // If nothing was found, the client offers to ask a colleague.
    metadata: { ...metadata, provenance, ...(!isFound && files.length === 0 && { escalation_offer: true }) },
    ...(foundIn && { followUps: [`What else is new in ${foundIn}?`, 'Who should I ask about this?'] }),
  };
};

/** The assistant calls these functions in this order, and uses the first answer that isn't null. */
const answerers: Answerer[] = [
  refuseSecrets,
  answerChatVerb,
  askForConfirmation,
  askForProfile,
  rememberFact,
  answerFromAttachments,
  writeReport,
  answerWithNumbers,
  answerOutOfChats,
];

const chatAction = ({ action, room, threadRoot }: AskedQuestion) =>
  action && {
    chat_action: {
      ...action,
      room_id: room?.id,
      thread_root_id: threadRoot?.id ?? null,
      in_thread: threadRoot !== null,
      postable: action.verb !== 'draft_reply',
      may_reply: action.verb === 'draft_reply',
    },
  };

export function planAnswer(question: AskedQuestion): PlannedAnswer {
  for (const answerer of answerers) {
    const answer = answerer(question);
    if (answer) {
      const metadata = { ...answer.metadata, agent_domain: question.agent, ...chatAction(question) };
      return { ...answer, metadata };
    }
  }
  throw new Error('Nobody answers.');
}
