/*
 * Reads and changes what the assistant keeps for one person in one company. Handlers that concern
 * an answer find the conversation first and then the turn in it with `findAnswer`, so an unknown
 * turn ends in a 404 before anything changes. Feedback and escalation are written into the
 * metadata of the turn itself. Saved answers hold references to a conversation and a turn, and
 * `savedPayload` builds their rows from these at the time of the request.
 */
import { z } from 'zod';
import { cutAtWord } from '../../common/cutText';
import { assistanceOf, findConversation, type SavedAnswer } from '../askAi/assistance';
import type { Conversation, Turn } from '../askAi/conversation';
import { agents, forget, help, memoryOf, prompts } from '../askAi/library';
import { isoTime } from '../company/personPayload';
import { id, nonBlank, text } from '../http/fields';
import { refuse } from '../http/refuse';
import { route } from '../http/route';
import { storeBlob } from '../recorder/blobs';

/**
 * 8,388,608 bytes. A file of exactly this size is still accepted.
 */
const MOST_FILE_BYTES = 8 * 1024 * 1024;
const SAVED_PAGE = 20;
const MOST_EXCERPT_CHARS = 200;
const nothing = z.strictObject({});
const base = '/api/v1/ask_ai';

const answerRules = z.strictObject({ turn_id: text, conversation_id: text });
const feedbackRules = answerRules.extend({
  rating: z.enum(['up', 'down']),
  reason: text.optional(),
  comment: text.optional(),
});

const correctionRules = z.strictObject({
  question: text,
  original_answer: text,
  correct_answer: nonBlank,
  turn_id: text.optional(),
  conversation_id: text.optional(),
});

/**
 * Looks for the role as well as the id, so the id of a user's own turn also gives a 404.
 */
const findAnswer = ({ turns }: Conversation, id: string): Turn =>
  turns.find((turn) => turn.role === 'assistant' && turn.id === id) ??
  refuse(404, 'answer_not_found', 'This answer no longer exists.');

function savedPayload({ id: savedId, conversation, turn, savedAt }: SavedAnswer) {
  // The question is the turn directly before the answer. If the answer is the first turn, the
  // index is -1, and if it has left the conversation, the index is -2. Both give undefined, so the
  // payload falls back to an empty question. The excerpt loses its Markdown signs before it is
  // cut, so they don't count towards its length.
  const question = conversation.turns[conversation.turns.indexOf(turn) - 1];
  return {
    id: savedId,
    saved_at: isoTime(savedAt),
    available: conversation.turns.includes(turn),
    conversation_id: conversation.id,
    turn_id: turn.id,
    question: question?.text ?? '',
    excerpt: cutAtWord(turn.text.replace(/[*_`#]/g, ''), MOST_EXCERPT_CHARS),
  };
}

/**
 * Endpoints for the assistant's agents, prompts, attachments, memory and saved answers, and for feedback on its
 * answers.
 */
export const askAiLibrary = [
  route(`GET ${base}/agents`, {}, () => ({ agents })),
  route(`GET ${base}/help`, {}, () => ({ agents: help })),
  route(`GET ${base}/pinned_agent`, {}, ({ company, me }) => ({ pinned_agent: assistanceOf(company, me).pinnedAgent })),
  route(`DELETE ${base}/pinned_agent`, {}, ({ company, me }) => {
    assistanceOf(company, me).pinnedAgent = null;
    return { pinned_agent: null };
  }),

  route(`GET ${base}/prompts`, {}, () => ({ prompts, truncated: false })),
  route(`POST ${base}/prompts/:prompt/use`, { body: nothing }, ({ params }) =>
    prompts.some((prompt) => String(prompt.id) === params.prompt)
      ? { success: true }
      : refuse(404, 'not_found', 'This prompt no longer exists.'),
  ),

  route(
    `POST ${base}/attachments`,
    { body: z.strictObject({ 'files[]': z.instanceof(File) }) },
    async ({ company, body: { 'files[]': file } }) => {
      // The size is checked before `arrayBuffer` reads the whole file into memory.
      if (file.size > MOST_FILE_BYTES) refuse(413, 'file_too_large', 'This file is too large.');
      const blob = await storeBlob(company, file.name, file.type, new Uint8Array(await file.arrayBuffer()));
      return {
        attachments: [{ signed_id: blob.id, filename: file.name, content_type: file.type, byte_size: file.size }],
      };
    },
  ),

  route(`GET ${base}/memory`, { query: z.strictObject({ q: text.default('') }) }, ({ company, me, query }) => {
    // A blank search becomes an empty text, which is contained in every fact, so the whole memory
    // is returned. `total_count` counts the facts after the search.
    const words = query.q.trim().toLowerCase();
    const facts = memoryOf(company, me).filter(({ content }) => content.toLowerCase().includes(words));
    return { facts, pagination: { total_count: facts.length }, memory_enabled: true };
  }),
  route(`DELETE ${base}/memory`, {}, ({ company, me }) => {
    forget(company, me, () => true);
    return { success: true };
  }),
  route(`DELETE ${base}/memory/:fact`, {}, ({ company, me, params }) => {
    // Path parameters are texts, so the id of the fact is converted before it is compared.
    forget(company, me, (fact) => String(fact.id) === params.fact);
    return { success: true };
  }),

  route(`POST ${base}/answer_feedback`, { body: feedbackRules }, ({ company, me, body }) => {
    // After the two ids are taken out, `feedback` holds the rating and the optional reason and
    // comment. It replaces earlier feedback as a whole: a second rating without a comment also
    // removes the first comment.
    const { conversation_id: conversationId, turn_id: id, ...feedback } = body;
    findAnswer(findConversation(company, me, conversationId), id).metadata.answer_feedback = feedback;
    return { success: true, recorded: true };
  }),
  route(`POST ${base}/escalate`, { body: answerRules }, ({ company, me, body }) => {
    // Nobody could answer on the mock server, so no colleague is asked. Only the offer to ask one is removed.
    findAnswer(findConversation(company, me, body.conversation_id), body.turn_id).metadata.escalation_offer = false;
    return { success: true };
  }),

  // The user's correction of an answer isn't stored, because nobody reviews corrections on the mock server.
  route(`POST ${base}/correct_answer`, { body: correctionRules }, ({ company, me, body }) => {
    const { conversation_id: conversation, turn_id: turn } = body;
    // The result isn't used. The lookup makes the request fail with a 404 when both ids are given
    // but the answer doesn't exist.
    if (conversation && turn) findAnswer(findConversation(company, me, conversation), turn);
    return { success: true };
  }),

  route(
    `GET ${base}/saved_answers`,
    { query: z.strictObject({ conversation_id: text.optional(), before: id.optional() }) },
    ({ company, me, query: { conversation_id: only, before = Number.POSITIVE_INFINITY } }) => {
      // `before` is the id at which the previous page ended, and infinity lets the first page
      // start at the newest. `filter` creates a new array, so sorting doesn't reorder the stored
      // list.
      const rows = assistanceOf(company, me)
        .saved.filter((each) => each.id < before && (!only || each.conversation.id === only))
        .sort((one, other) => other.id - one.id);
      // With the ids 1 to 45, the first page has 45 to 26 and `next_before` 26, the second has 25
      // to 6, and the third has 5 to 1 and null. Exactly 20 rows also give null, because nothing
      // follows.
      const page = rows.slice(0, SAVED_PAGE);
      return {
        saved_answers: page.map((each) => savedPayload(each)),
        next_before: rows.length > SAVED_PAGE ? (page.at(-1)?.id ?? null) : null,
      };
    },
  ),
  route(
    `POST ${base}/saved_answers`,
    { body: z.strictObject({ conversation_id: text, turn_id: text }) },
    ({ company, me, body }) => {
      const { saved } = assistanceOf(company, me);
      const conversation = findConversation(company, me, body.conversation_id);
      const turn = findAnswer(conversation, body.turn_id);
      // Saving the same turn twice returns the existing entry with its first id and time instead
      // of adding another.
      let answer = saved.find((each) => each.turn === turn);
      if (!answer) {
        // The list is sorted and paged by this id, so newest first holds as long as later ids are
        // larger.
        answer = { id: company.nextId(), conversation, turn, savedAt: company.now() };
        saved.push(answer);
      }
      return { saved_answer: savedPayload(answer) };
    },
  ),
  route(`DELETE ${base}/saved_answers/:saved`, {}, ({ company, me, params }) => {
    const assistance = assistanceOf(company, me);
    // Puts a new array in place of the old one, so `saved` must be read from `assistance` again in
    // each request. An unknown id removes nothing and still counts as success.
    assistance.saved = assistance.saved.filter((each) => String(each.id) !== params.saved);
    return { success: true };
  }),
];
