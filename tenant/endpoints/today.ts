import { z } from 'zod';
import { HOUR_MS } from '../../common/durations';
import { decideCard, findCard } from '../chat/cards';
import { isoTime } from '../company/personPayload';
import { id, nonBlank, text } from '../http/fields';
import { handleOnce } from '../http/handleOnce';
import { Reply } from '../http/Reply';
import { refuse } from '../http/refuse';
import { route, type SignedInCall } from '../http/route';
import { leaveOf, requestLeave } from '../today/leave';
import { schedulePayload } from '../today/schedule';
import { type FocusItem, focusPayload, isMainUser, reviewPayload, todayOf, youPayload } from '../today/today';
import { pendingRequestsFor } from '../today/waiting';
import { weekPayload } from '../today/week';

const NEXT_REVIEW = 180 * 24 * HOUR_MS;

type Call = Pick<SignedInCall, 'company' | 'me'>;

const sections = {
  attention: ({ company, me }: Call) => ({
    status: 'ready',
    web_path: '/inbox?view=waiting',
    waiting_on_you: pendingRequestsFor(company, me),
  }),
  focus: ({ company, me }: Call) => {
    const now = company.now();
    const items = isMainUser(company, me)
      ? todayOf(company).focus.filter(({ snoozedUntil }) => snoozedUntil <= now)
      : [];
    return { items: items.map(focusPayload), web_path: '/apps/ai-home' };
  },
  schedule: ({ company, me }: Call) => schedulePayload(company, me, false),
  you: ({ company, me }: Call) => youPayload(company, me),
  review: ({ company, me }: Call) => {
    const items = isMainUser(company, me) ? todayOf(company).reviews : [];
    return { items: items.map(reviewPayload), total: items.length, web_path: '/documents?view=review' };
  },
  week: ({ company, me }: Call) => weekPayload(company, me),
};
const sectionName = z.enum(Object.keys(sections) as [keyof typeof sections]);

function findFocus({ company, params }: SignedInCall): FocusItem {
  const item = todayOf(company).focus.find((each) => each.id === Number(params.item));
  return item ?? refuse(404, 'not_found', 'This item is already done.');
}

const leaveRules = z.strictObject({
  leave_type_id: id,
  start_date: z.iso.date(),
  end_date: z.iso.date(),
  half_day: z.boolean(),
  half_day_period: z.enum(['morning', 'afternoon']).optional(),
  notes: text.optional(),
});

export const today = [
  route(
    'GET /api/v1/home',
    {
      query: z.strictObject({
        surface: z.literal('desktop'),
        section: sectionName,
        calendars: z.literal('connected').optional(),
      }),
    },
    ({ company, me, query }) =>
      query.calendars ? schedulePayload(company, me, true) : sections[query.section]({ company, me }),
  ),

  route(
    'POST /api/v1/home/waiting_on_you/decide',
    {
      body: z.strictObject({
        source: z.literal('chat_card'),
        id,
        verdict: z.enum(['approve', 'reject']),
        reason: text,
        surface: z.literal('today'),
      }),
    },
    (call) =>
      handleOnce(call, () => {
        const { company, me, body } = call;
        const { verdict, reason } = body;
        decideCard(company, findCard(company, me, body.id), { by: me, verdict, reason, via: 'today' });
        const { count, to_decide: left } = pendingRequestsFor(company, me);
        return { waiting_on_you: { count, to_decide_count: left.count } };
      }),
  ),

  route(
    'POST /api/v1/home/focus/:item/snooze',
    { body: z.strictObject({ hours: z.number().int().positive() }) },
    (call) => {
      const item = findFocus(call);
      item.snoozedUntil = call.company.now() + call.body.hours * HOUR_MS;
      return { id: item.id, snoozed_until: isoTime(item.snoozedUntil) };
    },
  ),

  route('POST /api/v1/home/focus/:item/dismiss', { body: z.strictObject({ reason: text }) }, (call) => {
    const item = findFocus(call);
    const state = todayOf(call.company);
    state.focus = state.focus.filter((each) => each !== item);
    return { id: item.id, dismissed: true };
  }),

  route('POST /api/v1/home/review/:type/:item/still_accurate', { body: z.strictObject({}) }, ({ company, params }) => {
    const state = todayOf(company);
    const item = state.reviews.find((each) => each.id === Number(params.item));
    if (!item || params.type !== 'document') return refuse(404, 'not_found', 'This needs no review any more.');
    state.reviews = state.reviews.filter((each) => each !== item);
    return { next_review_at: isoTime(company.now() + NEXT_REVIEW) };
  }),

  route(
    'PATCH /api/v1/home/week/preference',
    { body: z.strictObject({ enabled: z.boolean() }) },
    ({ company, me, body }) => {
      const { withoutWeek } = todayOf(company);
      if (body.enabled) withoutWeek.delete(me);
      else withoutWeek.add(me);
      return { personal_enabled: body.enabled };
    },
  ),

  route('POST /api/v1/leave_requests', { body: z.strictObject({ leave_request: leaveRules }) }, (call) =>
    handleOnce(call, () => {
      const { company, me, body } = call;
      const { leave_type_id: typeId, start_date: start, end_date: end, half_day: isHalfDay } = body.leave_request;
      const type = leaveOf(company).types.find((each) => each.id === typeId);
      if (!type) return refuse(422, 'unknown_leave_type', 'There is no such kind of leave.');
      const leave = requestLeave(company, me, { type, start, end, isHalfDay });
      return new Reply(201, { leave_request: { id: leave.id, status: 'pending' } });
    }),
  ),

  route(
    'POST /api/v1/recognitions/posts',
    { body: z.strictObject({ recipient_id: id, content: nonBlank.max(1000) }) },
    (call) =>
      handleOnce(call, () => {
        const { company, me, body } = call;
        const to = company.people.get(body.recipient_id);
        if (!to || to === me) return refuse(422, 'unknown_recipient', 'Choose a colleague.');
        const { recognitions } = todayOf(company);
        const made = { id: recognitions.length + 1, from: me, to, text: body.content, at: company.now() };
        recognitions.unshift(made);
        return new Reply(201, { post: { id: made.id } });
      }),
  ),
];
