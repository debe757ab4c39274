/*
 * Answers a chat message that mentions the assistant. The mention is checked first, then
 * planAnswer settles the whole reply at once: a task proposal, a summary, or quotes of matching
 * messages. Only the delivery runs on timers: a typing signal, streamed pieces for a message in
 * the room, and at last sendMessage with the full text. The pieces and the final message carry the
 * same client_message_id, which ties them together.
 */
import { randomUUID } from 'node:crypto';
import { sendMessage } from '../../chat/changeMessages';
import { notifyRoom } from '../../chat/events';
import { replyFields } from '../../chat/makeMessage';
import type { Company } from '../../company/Company';
import type { Message } from '../../company/records';
import { createTask } from '../../tasks/tasks';
import { citationPayload, findRelevantMessages, plainExcerpt } from '../answerFromChats';
import { type ActionRequest, actionPayload, proposeAction } from './actionRequests';
import { chatAccount, hasAskAi } from './chatAccount';
import { summarizeChat } from './summarizeChat';

const THINKING_MS = 800;
const PIECE_MS = 60;
/**
 * Limits only the summary. The search for relevant messages gets everything that saidBefore
 * returns.
 */
const MOST_MESSAGES = 60;

interface Answer {
  text: string;
  places?: Message[];
  request?: ActionRequest;
}

/**
 * Returns earlier messages in the same room or thread. Leaves out messages whose text is hidden until the reader
 * confirms them, because the assistant's reply would reveal it.
 */
function saidBefore(company: Company, { id, room, inThread, parent }: Message): Message[] {
  // A thread consists of its parent and the replies. In the room, messages marked threadOnly are
  // left out.
  const said = inThread && parent ? [parent, ...parent.replies] : room.messages.filter(({ threadOnly }) => !threadOnly);
  const account = chatAccount(company);
  return said.filter(
    (each) =>
      each.id < id && !each.system && each.text.trim() && each.ask !== 'read_receipt' && each.author !== account,
  );
}

function planAnswer(company: Company, message: Message): Answer {
  const { name } = chatAccount(company);
  // Takes out the first occurrence of the assistant's name, so that it doesn't count as part of
  // the question.
  const question = plainExcerpt(message).replace(name, '').trim();
  // “Please create a task to call the printer” gives the title “call the printer”. Without words
  // after “task” there is no title, and the message is treated as a question.
  const [, title] = /\b(?:create|make|add) (?:a |me a )?task(?: to|:)?\s+(.+)/i.exec(question) ?? [];
  if (title) {
    const { author: owner } = message;
    const draft = { description: '', dueOn: null, dueTime: null, priority: 'normal', category: null };
    // Only handed over here, not called: the task doesn't exist until the proposed action is run.
    const run = () => void createTask(company, { ...draft, owner, title, message });
    const summary = `Create the task “${title}”`;
    return {
      text: 'I can do that, if you say yes.',
      request: proposeAction(company, { kind: 'create_task', summary, by: owner, run }),
    };
  }
  const said = saidBefore(company, message);
  // “summar” has no word boundary after it, so it covers both “summary” and “summarize”. With
  // nothing said before, the question goes on to the search.
  if (said.length > 0 && /\b(?:summar|catch|sum up|recap)/i.test(question)) {
    const { text, places } = summarizeChat(said.slice(-MOST_MESSAGES), 'Summary');
    // Source marks such as “ [1]” go, together with the space before them. The places stay,
    // because the citations are made from them.
    return { text: text.replace(/ \[\d+\]/g, ''), places };
  }
  const places = findRelevantMessages(said, question, false);
  if (places.length === 0) return { text: 'I could not find anything about this in this conversation.' };
  const lines = places.map((place) => `- **${place.author.name}**: “${plainExcerpt(place)}”`);
  return { text: `This is what was said here:\n\n${lines.join('\n')}`, places };
}

/**
 * Makes the assistant reply to a message that mentions it. In a thread, the whole reply appears at once. In the room
 * itself, it appears in small pieces.
 */
export function answerMention(company: Company, message: Message): void {
  if (!hasAskAi(company)) return;
  const account = chatAccount(company);
  // A typed name isn't enough: the text needs a link to the account. The closing bracket matters,
  // because without it the id 7 would also match a mention of 71.
  if (!message.text.includes(`](mention:${account.id})`)) return;
  const { room, inThread, parent } = message;
  // Planned before the timers start, so messages that arrive during the delay don't change the
  // answer.
  const { text, places = [], request } = planAnswer(company, message);
  const who = { user_id: account.id, user_name: account.name };
  const id = randomUUID();
  const affordances = () => ({
    provenance: 'mention',
    citations: places.map(citationPayload),
    ...(request && { action_request: actionPayload(request) }),
  });
  const extras = () => ({ author_is_ai: true, client_message_id: id, ai_affordances: affordances() });
  const typing = (isTyping: boolean) => notifyRoom(company, room, 'ask_ai:typing', { ...who, typing: isTyping });

  const finish = () => {
    typing(false);
    // The room may have been deleted while the answer was being written.
    if (!room.deleted) sendMessage(company, room, account, { text, extras, ...replyFields(inThread ? parent : null) });
  };
  const pieces = inThread ? [] : (text.match(/(?:\s*\S+){1,4}/g) ?? []);
  const tell = (place: number) => {
    const delta = pieces[place];
    if (delta === undefined) {
      finish();
      return;
    }
    const piece = { client_message_id: id, seq: place + 1, delta, provenance: 'mention' };
    notifyRoom(company, room, 'ask_ai:stream', { ...who, ...piece });
    // The next timer starts only after this piece has been sent, which keeps the pieces in the
    // order of seq.
    setTimeout(() => tell(place + 1), PIECE_MS);
  };
  typing(true);
  setTimeout(() => tell(0), THINKING_MS);
}
