/*
 * Records a person's verdict on a chat card: the handler finds the card for that person, passes
 * the verdict to `decideCard` and returns the card's payload.
 */
import { z } from 'zod';
import { cardPayload, decideCard, findCard } from '../chat/cards';
import { route } from '../http/route';

export const cards = [
  route(
    'POST /api/v1/chat/cards/:card/decide',
    { body: z.strictObject({ verdict: z.string() }) },
    ({ company, me, params, body: { verdict } }) => {
      const card = findCard(company, me, Number(params.card));
      decideCard(company, card, { by: me, verdict });
      return { success: true, card: cardPayload(card) };
    },
  ),
];
