/*
 * Takes a question from saving to the start of its answer, and applies the daily limit on the way.
 * A refused question gets the fixed `usedUp` answer through the same path as a planned one.
 */
import { DAY_MS } from '../../common/durations';
import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { finishAnswer, startAnswer } from './answering';
import { assistanceOf } from './assistance';
import { addTurn, type Conversation } from './conversation';
import { type PlannedAnswer, planAnswer, type Question } from './planAnswer';

const QUESTIONS_A_DAY = 100;

/**
 * With an empty text, no assistant turn is saved; clients only receive the failure.
 */
const usedUp: PlannedAnswer = {
  text: '',
  failure: 'You have used all of your questions for today. You can ask again tomorrow.',
};

/**
 * Counts the questions of the last 24 hours across all conversations. The new question is already
 * saved by then, so number 100 passes and number 101 is refused.
 */
function isUsedUp(company: Company, person: Person): boolean {
  const since = company.now() - DAY_MS;
  const turns = [...assistanceOf(company, person).conversations.values()].flatMap((conversation) => conversation.turns);
  return turns.filter(({ role, at }) => role === 'user' && at > since).length > QUESTIONS_A_DAY;
}

/** Saves a question and starts its answer. An unfinished previous answer is saved first. */
export function askQuestion(company: Company, person: Person, conversation: Conversation, question: Question): void {
  // Must come before `addTurn`, or the previous answer would be saved after the new question.
  finishAnswer(company, conversation);
  if (!question.text) conversation.title ??= question.attachments?.[0]?.name ?? null;
  addTurn(company, conversation, { role: 'user', text: question.text });
  const answer = isUsedUp(company, person) ? usedUp : planAnswer({ company, person, ...question });
  startAnswer(company, conversation, answer);
}
