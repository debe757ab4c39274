/*
 * Answers the menu commands of a chat from the messages that the person can read there.
 * `messagesAsked` picks the messages that a command is about; they then go either to
 * `suggestReplies` for a draft or to `summarizeChat` for a summary. The messages used are attached
 * as sources.
 */
import { displayName } from '../../chat/roomPayload';
import { unreadMessages } from '../../chat/rooms';
import type { Message } from '../../company/records';
import { readableMessages, sourcesOf } from '../answerFromChats';
import type { Answerer, AskedQuestion, PlannedAnswer } from '../planAnswer';
import { suggestReplies } from './suggestReplies';
import { summarizeChat } from './summarizeChat';

const MOST_MESSAGES = 60;
/**
 * Number of messages taken on each side of the chosen one.
 */
const AROUND = 10;

function messagesAsked({ company, person, room, threadRoot, action }: AskedQuestion): Message[] {
  const all = readableMessages(company, person, { room, threadRoot });
  const { verb, message_id: around, since_message_id: since } = action ?? {};
  if (verb === 'catch_up') {
    const membership = room?.members.get(person.id);
    // Without a membership there is no reading position to start from, so nothing counts as
    // unread.
    const unread = room && membership ? unreadMessages(room, membership) : [];
    // The message with the id `since` is included, while replies shown only in a thread are left
    // out. Without `since`, the unread messages are narrowed to those in `all`, which drops
    // system, empty and masked ones.
    return since
      ? all.filter(({ id, threadOnly }) => id >= since && !threadOnly)
      : unread.filter((each) => all.includes(each));
  }
  const place = around ? all.findIndex(({ id }) => id === around) : -1;
  // A chosen message at index 25 gives indexes 15 to 35. At index 3 the start is held at 0,
  // because a negative start would count from the end. If no message was chosen or it isn't
  // readable, the latest 60 are used.
  return place < 0 ? all.slice(-MOST_MESSAGES) : all.slice(Math.max(0, place - AROUND), place + AROUND + 1);
}

function draftReply({ person, ...question }: AskedQuestion): PlannedAnswer {
  // Skips the person's own messages, so the draft replies to the latest one by someone else.
  const asked = messagesAsked({ person, ...question }).findLast(({ author }) => author !== person);
  if (!asked) return { text: 'There is no message here that waits for your reply.' };
  return { text: suggestReplies(asked)[0] ?? '', metadata: sourcesOf([asked]) };
}

/** Handles the client's menu commands in a chat: summarize, catch up and draft a reply. */
export const answerChatVerb: Answerer = (question) => {
  const { action, room, threadRoot, person } = question;
  if (!action || !room) return null;
  const name = displayName(room, person);
  const steps = [{ tool: 'read_messages', message: `Reading messages in ${name}` }];
  // Drafts leave before the check for an empty list, as `draftReply` has its own text for that
  // case.
  if (action.verb === 'draft_reply') return { steps, ...draftReply(question) };
  const messages = messagesAsked(question);
  if (messages.length === 0) {
    return { steps, text: action.verb === 'catch_up' ? 'You’re all caught up here.' : 'Nobody has written here yet.' };
  }
  const place = threadRoot ? `Thread in ${name}` : name;
  const { text, places } = summarizeChat(messages, action.verb === 'catch_up' ? `What you missed in ${name}` : place);
  return { steps, text, metadata: sourcesOf(places) };
};
