import type { Company } from '../company/Company';
import type { Message, Person, Room } from '../company/records';
import { answerFromChats } from './answerFromChats';
import { addTurn, type Conversation, type Turn } from './conversation';

export interface Question {
  text: string;
  room: Room | null;
  threadRoot: Message | null;
}

/** Writes a question down, and the answer to it. */
export function askQuestion(company: Company, person: Person, conversation: Conversation, question: Question): Turn {
  addTurn(company, conversation, { role: 'user', text: question.text });
  const { text, metadata } = answerFromChats(company, person, question.text, question);
  return addTurn(company, conversation, { role: 'assistant', text, metadata });
}
