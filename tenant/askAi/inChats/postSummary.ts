/*
 * Posts a summary of a room or thread in the assistant's name. The hourly limit is checked and the
 * request recorded at once, while the messages are read only when the timer fires, so the summary
 * includes what was written in the meantime.
 */
import { HOUR_MS } from '../../../common/durations';
import { sendMessage } from '../../chat/changeMessages';
import { replyFields } from '../../chat/makeMessage';
import type { Company } from '../../company/Company';
import { perCompany } from '../../company/perCompany';
import type { Message, Room } from '../../company/records';
import { refuse } from '../../http/refuse';
import { chatAccount } from './chatAccount';
import { summarizeChat } from './summarizeChat';

const SUMMARIES_AN_HOUR = 3;
const WRITING_MS = 1500;
const MOST_MESSAGES = 60;

/**
 * Times of recent requests. The key is the room, so its threads share one limit with it.
 */
const written = perCompany(() => new Map<Room, number[]>());

export function postSummary(company: Company, room: Room, threadRoot: Message | null): void {
  const recent = (written(company).get(room) ?? []).filter((at) => at > company.now() - HOUR_MS);
  if (recent.length >= SUMMARIES_AN_HOUR) refuse(429, 'rate_limited', 'This conversation was summarized just now.');
  // Stores only times from the last hour, plus this one. The request counts even if there turns
  // out to be nothing to summarize.
  written(company).set(room, [...recent, company.now()]);
  const account = chatAccount(company);
  const extras = () => ({ author_is_ai: true, ai_affordances: { provenance: 'summary' } });
  setTimeout(() => {
    const messages = (threadRoot ? [threadRoot, ...threadRoot.replies] : room.messages)
      // Leaves out messages whose text is hidden until the reader confirms them, because the summary would reveal it.
      .filter(({ system, text, ask, author }) => !system && text.trim() && ask !== 'read_receipt' && author !== account)
      .slice(-MOST_MESSAGES);
    // Without this, an empty chat would get a summary of “0 messages”.
    if (messages.length === 0) return;
    const { text } = summarizeChat(messages, 'Summary');
    sendMessage(company, room, account, { text: text.replace(/ \[\d+\]/g, ''), extras, ...replyFields(threadRoot) });
  }, WRITING_MS);
}
