import { z } from 'zod';
import { type Card, cardPayload, cardsOf } from '../chat/cards';
import { tellRoom } from '../chat/events';
import { refuse } from '../http/refuse';
import { route } from '../http/route';

const verdicts: Record<string, string[]> = {
  approval: ['approve', 'reject'],
  notice: ['seen'],
  open_shift: ['claim'],
  sign: ['sign'],
};

const outcomes: Record<string, Card['status']> = { approve: 'approved', reject: 'rejected' };

/** Approvals and the like, decided where they show in the chat. */
export const cards = [
  route(
    'POST /api/v1/chat/cards/:card/decide',
    { body: z.strictObject({ verdict: z.string() }) },
    ({ company, me, params, body: { verdict } }) => {
      const card = cardsOf(company).get(Number(params.card));
      const { message } = card ?? {};
      if (!card || !message?.room.members.has(me.id)) return refuse(404, 'card_not_found', 'This is no longer there.');
      if (card.status !== 'pending') {
        return refuse(409, 'already_decided', 'Somebody has decided this already.', { card: cardPayload(card) });
      }
      if (!(verdicts[card.kind] ?? ['acknowledge']).includes(verdict)) {
        return refuse(422, 'validation_error', 'This can not be decided that way.');
      }
      card.status = outcomes[verdict] ?? 'done';
      card.decided = { by: me, at: company.now() };
      const payload = cardPayload(card);
      tellRoom(company, message.room, 'message:updated', { id: message.id, update_kind: 'card', card: payload });
      return { success: true, card: payload };
    },
  ),
];
