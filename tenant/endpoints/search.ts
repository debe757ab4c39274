/*
 * Searches messages by their text, and rooms and people by name. Message search gathers the rooms
 * the caller may look into, narrows their messages step by step, sorts them by newest id and cuts
 * out one page before it builds snippets. The name search folds both sides with foldSpacedName and
 * returns its matches without paging.
 */
import { z } from 'zod';
import { foldSpacedName } from '../../common/foldName';
import { isMasked } from '../chat/messagePayload';
import { displayName, roomPayload } from '../chat/roomPayload';
import { roomsOf } from '../chat/rooms';
import { storedText } from '../chat/storedText';
import { isoTime, personPayload } from '../company/personPayload';
import { flag, id, pageNumber, pageOf, perPage, text } from '../http/fields';
import { route } from '../http/route';
import { escapeHtml } from '../pages/pageFrame';

const SNIPPET_LENGTH = 160;

/** Returns the text around the first match, with all matches highlighted. */
function snippet(body: string, query: string): string {
  // The query must already be in lower case. A quarter of the length, 40 characters, is kept
  // before the match: a match at 100 starts the cut at 60, and one at 10 starts it at 0.
  const at = Math.max(0, body.toLowerCase().indexOf(query) - SNIPPET_LENGTH / 4);
  const shown = body.slice(at, at + SNIPPET_LENGTH);
  // A cut inside the text drops the broken first word. At most 39 characters and one space go,
  // which is no more than the 40 before the match, so the match stays. Escaping comes before
  // highlighting, as it would otherwise escape the mark elements too.
  const escaped = escapeHtml(at > 0 ? `…${shown.replace(/^\S{0,39}\s/, '')}` : shown);
  // The query is escaped like the text so that the two still match, and then its special
  // characters are made literal: a.b finds a real dot and not just any character.
  const pattern = escapeHtml(query).replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
  return escaped.replace(new RegExp(pattern, 'gi'), '<mark>$&</mark>');
}

export const search = [
  route(
    'GET /api/v1/chat/search',
    {
      query: z.strictObject({
        q: text,
        mode: text.optional(),
        room_id: id.optional(),
        sender_id: id.optional(),
        page: pageNumber,
        per_page: perPage(20),
        include_unjoined: flag.default(false),
      }),
    },
    ({ company, me, query }) => {
      // A blank query becomes an empty string, which the text filter below treats as no match, so
      // the result is empty.
      const words = query.q.trim().toLowerCase();
      const open = [...company.rooms.values()].filter(
        (room) => query.include_unjoined && room.isPublic && !room.deleted,
      );
      // A public room that the caller has joined is in both lists, and the set keeps it once, so
      // its messages are not found twice.
      const found = [...new Set([...roomsOf(company, me), ...open])]
        .filter((room) => !query.room_id || room.id === query.room_id)
        .flatMap((room) => room.messages)
        .filter((message) => words && message.text.toLowerCase().includes(words))
        .filter((message) => !isMasked(message, me))
        .filter((message) => !query.sender_id || message.author.id === query.sender_id)
        .sort((one, other) => other.id - one.id);
      // Paging comes after the masked messages are removed, so they neither take up places on a
      // page nor count towards hasMore.
      const { items, hasMore } = pageOf(found, query.page, query.per_page);
      return {
        results: items.map((message) => ({
          id: message.id,
          kind: 'message',
          room_id: message.room.id,
          room_name: message.room.name,
          user_id: message.author.id,
          thread_root_id: message.inThread ? (message.parent?.id ?? null) : null,
          body: storedText(message.text),
          snippet_html: snippet(message.text, words),
          created_at: isoTime(message.createdAt),
          joined: message.room.members.has(me.id),
        })),
        mode: 'keyword',
        query: query.q,
        has_more: hasMore,
        semantic_available: false,
        semantic_attempted: query.mode === 'semantic',
      };
    },
  ),

  route(
    'GET /api/v1/chat/search/conversations',
    {
      query: z.strictObject({ q: text, check_private_chats: flag.optional(), include_people: flag.default(false) }),
    },
    ({ company, me, query }) => {
      const words = foldSpacedName(query.q.trim());
      const conversations = roomsOf(company, me)
        .filter((room) => foldSpacedName(displayName(room, me)).includes(words))
        .map((room) => roomPayload(company, room, me));
      // People are left out unless the request asks for them, and the caller is not listed.
      const people = [...company.people.values()].filter(
        (person) => query.include_people && person !== me && foldSpacedName(person.name).includes(words),
      );
      return { conversations, people: people.map((person) => personPayload(company, person)) };
    },
  ),
];
