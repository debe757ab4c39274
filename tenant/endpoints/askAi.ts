/*
 * Serves the assistant: its settings, questions, stored conversations and the search in chats. A
 * question is checked, its surroundings are collected, and it is handed to `askQuestion`; the
 * response only says that it is being processed. Conversations are looked up for the person who
 * asks, and the routes for listing, renaming and clearing work on the same stored objects. A chat
 * search answers directly and leaves a token, with which that person can turn the search into a
 * conversation.
 */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { answerFromChats } from '../askAi/answerFromChats';
import { cancelAnswer, finishAnswer } from '../askAi/answering';
import { askAiSettings } from '../askAi/askAiSettings';
import { askQuestion } from '../askAi/askQuestion';
import {
  assistanceOf,
  conversationPayload,
  findConversation,
  openConversation,
  startConversation,
} from '../askAi/assistance';
import { turnPayload } from '../askAi/conversation';
import { findFiles } from '../askAi/findFiles';
import { agents } from '../askAi/library';
import { readAttachments } from '../askAi/readAttachments';
import { CABLE_PATH } from '../cable/CableService';
import { CABLE_TOKEN_SECONDS, createCableToken } from '../cable/cableTokens';
import { findMessage, memberRoom } from '../chat/rooms';
import { perCompany } from '../company/perCompany';
import type { Person } from '../company/records';
import { id, nonBlank, pageNumber, perPage, text } from '../http/fields';
import { refuse } from '../http/refuse';
import { route } from '../http/route';

/**
 * The place in a chat that a question refers to. Being strict, it rejects keys that are not listed
 * here.
 */
const placeRules = z.strictObject({
  room_id: id,
  thread_root_id: id.optional(),
  message_id: id.optional(),
  verb: z.enum(['summarize', 'catch_up', 'draft_reply']).optional(),
  since_message_id: id.optional(),
});

const questionRules = z.strictObject({
  /** The question. Can be empty when files are attached. */
  message: text,
  surface: text.optional(),
  defer_follow_ups: z.boolean().optional(),
  conversation_id: text.optional(),
  attachment_signed_ids: z.array(text).optional(),
  chat_context: placeRules.optional(),
});

/**
 * A missing `q` becomes an empty text, which every text contains, so the lists are then
 * unfiltered.
 */
const searchRules = z.strictObject({ q: text.default('') });
const nothing = z.strictObject({});

/**
 * Questions from the chat search, keyed by token. With this token, the client can continue the question as a
 * conversation with the assistant.
 */
const carried = perCompany(() => new Map<string, { by: Person; question: string }>());

/**
 * There are no further pages of conversations; older ones are reached by searching.
 */
const MOST_LISTED = 25;
const base = '/api/v1/ask_ai';

export const askAi = [
  route(`GET ${base}/settings`, {}, ({ company, me }) => askAiSettings(company, me)),

  route(`POST ${base}/messages`, { body: questionRules }, async ({ company, me, body }) => {
    const { conversation_id: known, chat_context: place, attachment_signed_ids: attached = [] } = body;
    if (!body.message.trim() && attached.length === 0) refuse(422, 'invalid', 'Nothing was asked.');
    // Attachments, room and thread are looked up before a conversation is started, so that a
    // refusal there doesn't leave an empty one behind.
    const attachments = await readAttachments(company, attached);
    // Files are searched only for a question that stands alone. With a chat or attachments, the
    // question already has its material.
    const files = place || attached.length > 0 ? [] : await findFiles(company, me, body.message);
    const room = place ? memberRoom(company, place.room_id, me).room : null;
    const threadRoot = room && place?.thread_root_id ? findMessage(room, place.thread_root_id) : null;
    const conversation = known ? findConversation(company, me, known) : startConversation(company, me);
    openConversation(company, me, conversation);
    const assistance = assistanceOf(company, me);
    const agent = agents.find(({ alias }) => body.message.startsWith(`@${alias} `));
    // Removes the "@", the alias and the space: for the alias "legal" these are 5 + 2 = 7
    // characters.
    const asked = agent ? body.message.slice(agent.alias.length + 2) : body.message;
    // Pinned for the person's assistant and not only for this question, so later questions without
    // a prefix go to the same agent.
    if (agent) assistance.pinnedAgent = { label: agent.name, domain: agent.alias, agent: agent.alias };
    // Without a verb there is no action, and the two message ids are ignored.
    const action = place?.verb
      ? { verb: place.verb, message_id: place.message_id, since_message_id: place.since_message_id }
      : null;
    const question = { text: asked, room, threadRoot, action, files, attachments };
    askQuestion(company, me, conversation, { ...question, agent: assistance.pinnedAgent?.agent });
    return { conversation_id: conversation.id, status: 'processing' };
  }),

  route(`POST ${base}/cancel`, { body: z.strictObject({ conversation_id: text }) }, ({ company, me, body }) => {
    // Looking up the conversation for `me` keeps people from cancelling the answers of others.
    cancelAnswer(company, findConversation(company, me, body.conversation_id));
    return { success: true };
  }),

  route(`POST ${base}/cable_token`, {}, ({ company, me }) => ({
    success: true,
    cable_token: createCableToken(company, me),
    expires_in: CABLE_TOKEN_SECONDS,
    websocket: { url: `wss://${company.host}${CABLE_PATH}`, channel: 'AiResponseChannel' },
  })),

  route(`GET ${base}/conversations`, { query: searchRules }, ({ company, me, query }) => {
    const words = query.q.trim().toLowerCase();
    // An untitled conversation has null as its title, which matches nothing, not even an empty
    // search. It is then found through its turns.
    const speaksOf = (said: string | null) => Boolean(said?.toLowerCase().includes(words));
    // Conversations without turns are hidden, such as those just started or cleared. Pinned ones
    // come first, and within both halves the latest change decides, because equal pins give 0 and
    // `||` goes on to the time.
    const found = [...assistanceOf(company, me).conversations.values()]
      .filter(({ title, turns }) => turns.length > 0 && (speaksOf(title) || turns.some((turn) => speaksOf(turn.text))))
      .sort((one, other) => Number(other.pinned) - Number(one.pinned) || other.updatedAt - one.updatedAt);
    return {
      conversations: found.slice(0, MOST_LISTED).map((conversation) => conversationPayload(company, me, conversation)),
      can_update_conversations: true,
    };
  }),

  route(`POST ${base}/conversations`, { body: nothing }, ({ company, me }) => ({
    conversation: conversationPayload(company, me, startConversation(company, me)),
  })),

  route(`POST ${base}/conversations/:conversation/resume`, { body: nothing }, ({ company, me, params }) => {
    const conversation = findConversation(company, me, params.conversation);
    openConversation(company, me, conversation);
    return { conversation: conversationPayload(company, me, conversation) };
  }),

  route(
    `PATCH ${base}/conversations/:conversation`,
    { body: z.strictObject({ title: nonBlank.optional(), pinned: z.boolean().optional() }) },
    ({ company, me, params, body }) => {
      // Writes straight into the stored conversation. This relies on the strict rules above, which
      // let through only `title` and `pinned`; a key that wasn't sent keeps its old value.
      const conversation = Object.assign(findConversation(company, me, params.conversation), body);
      return { conversation: conversationPayload(company, me, conversation) };
    },
  ),

  route(`DELETE ${base}/conversations/:conversation`, {}, ({ company, me, params }) => {
    // Deletes only the messages. The conversation itself stays, because the user may still have it open and ask the
    // next question.
    const conversation = findConversation(company, me, params.conversation);
    // Called before the turns are emptied, so that anything it still adds to them is deleted too.
    finishAnswer(company, conversation);
    Object.assign(conversation, { turns: [], title: null, pinned: false });
    return { success: true };
  }),

  route(
    `GET ${base}/conversations/:conversation/messages`,
    { query: searchRules.extend({ page: pageNumber, per_page: perPage(20) }) },
    ({ company, me, params, query }) => {
      const { q, page, per_page: size } = query;
      const conversation = findConversation(company, me, params.conversation);
      const found = conversation.turns.filter((turn) => turn.text.toLowerCase().includes(q.trim().toLowerCase()));
      // Pages count from the newest message backwards, while each page stays in its original
      // order. With 45 matches and 20 per page, page 1 holds 25 to 44, page 2 holds 5 to 24, and
      // page 3 the first five. Later pages are empty, because the end can't fall below 0.
      const end = Math.max(0, found.length - (page - 1) * size);
      const start = Math.max(0, end - size);
      return {
        conversation_id: conversation.id,
        messages: found.slice(start, end).map(turnPayload),
        pagination: { current_page: page, per_page: size, total_count: found.length, has_more: start > 0 },
        has_more: start > 0,
      };
    },
  ),

  route('POST /api/v1/chat/ask_ai/search', { body: z.strictObject({ query: nonBlank }) }, ({ company, me, body }) => {
    const { foundIn, text: answer, metadata } = answerFromChats(company, me, body.query);
    // Without a source in the chats there is nothing to continue, so no token is handed out.
    if (foundIn === null) return { answer: null, citations: [] };
    const token = randomUUID();
    // The person is stored along with the question, because the token alone must not let somebody
    // else continue it.
    carried(company).set(token, { by: me, question: body.query });
    return { answer, citations: metadata.citations, carry_token: token };
  }),

  route(
    `POST ${base}/conversations/from_chat_search`,
    { body: z.strictObject({ carry_token: text }) },
    ({ company, me, body }) => {
      const search = carried(company).get(body.carry_token);
      // Covers an unknown token as well, since `undefined` is never equal to `me`. Both cases get
      // the same response, which doesn't reveal whether the token exists.
      if (search?.by !== me) return refuse(404, 'not_found', 'This answer has been forgotten.');
      const conversation = startConversation(company, me);
      askQuestion(company, me, conversation, { text: search.question, room: null, threadRoot: null });
      // Finishes the answer before the payload is built, whereas the messages route returns while
      // the question is still being processed.
      finishAnswer(company, conversation);
      return { conversation: conversationPayload(company, me, conversation) };
    },
  ),
];
