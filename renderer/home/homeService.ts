/*
 * Sends the requests of the Today panel. The reading functions are named after the parts of the
 * panel and take just a token, so a caller can pick one by the name of the part. The writing
 * functions each build the body that the server expects. Nearly all go through `appRequest` with a
 * schema for the response. Nothing is stored here; results and errors go back to the caller.
 */
import { getMyActionItems } from '../aiNotepad/service/operations/actionItems';
import { translator } from '../foundation/text/translator';
import { AppRequestError, appRequest } from '../server/appRequest';
import type { Token } from '../server/chatService/serviceAnswers';
import { calendarV1 } from '../server/endpoints/calendarV1';
import { chatV1 } from '../server/endpoints/chatV1';
import { homeV1 } from '../server/endpoints/homeV1';
import type { Id } from '../server/endpoints/pathParts';
import {
  type ActionsAnswer,
  AttentionAnswer,
  anyObjectSchema,
  DecideAnswer,
  type DecisionRequest,
  FocusAnswer,
  type LeaveRequest,
  RemindersAnswer,
  ReviewAnswer,
  type ReviewItem,
  ScheduleAnswer,
  StillAccurateAnswer,
  WeekAnswer,
  WeekPreferenceAnswer,
  YouAnswer,
} from './homeSchemas';
import type { HomeAnswers, HomePart } from './homeSlice';

/**
 * Sent as the limit of a single request. Further items are not asked for.
 */
const ACTION_ITEMS = 50;

/**
 * The mapped type ties each part to the type of its own answer. A new `HomePart` without a
 * function here doesn't compile.
 */
const reads: { [Part in HomePart]: (token: Token) => Promise<HomeAnswers[Part]> } = {
  attention: async (token) => {
    const response = await appRequest(homeV1.section('attention'), token, AttentionAnswer);
    // The schema lets both cases through. Throwing makes the load fail, so the list that was
    // loaded before stays visible. Returning the response would replace it, for example with the
    // count of 0 that comes with the status "preparing".
    if (response.status !== 'ready' || !response.waiting_on_you)
      throw new AppRequestError(translator.__('home_waiting_failed'));
    return response;
  },
  focus: (token) => appRequest(homeV1.section('focus'), token, FocusAnswer),
  schedule: (token) => appRequest(homeV1.section('schedule'), token, ScheduleAnswer),
  // Starts with `&`, because the path from `homeV1.section` is expected to have a query already.
  // The path of the reminders below has none and gets a `?`.
  connected: (token) => appRequest(`${homeV1.section('schedule')}&calendars=connected`, token, ScheduleAnswer),
  actions: async (token): Promise<ActionsAnswer> => {
    // Renamed to `items`, the name that the other lists of the panel use too.
    const { action_items: items } = await getMyActionItems(token, { limit: ACTION_ITEMS });
    return { items };
  },
  you: (token) => appRequest(homeV1.section('you'), token, YouAnswer),
  review: (token) => appRequest(homeV1.section('review'), token, ReviewAnswer),
  week: (token) => appRequest(homeV1.section('week'), token, WeekAnswer),
  reminders: (token) => appRequest(`${chatV1.reminders}?include_delivered=today`, token, RemindersAnswer),
};

/**
 * Requests of the Today panel. They reject with an `AppRequestError`, except `actions`, which uses the notepad's
 * service.
 */
export const homeService = {
  ...reads,

  /** If the response was lost, send the same idempotency key again. The server then creates only one leave request. */
  requestLeave: (token: Token, leaveRequest: LeaveRequest, idempotencyKey: string) =>
    appRequest(homeV1.leaveRequests, token, anyObjectSchema, 'post', { leave_request: leaveRequest }, idempotencyKey),
  /** If the response was lost, send the same idempotency key again. The server then posts the thanks only once. */
  recognize: (token: Token, recipientId: number, content: string, idempotencyKey: string) =>
    appRequest(
      homeV1.recognitionPosts,
      token,
      anyObjectSchema,
      'post',
      { recipient_id: recipientId, content },
      idempotencyKey,
    ),
  // Needs just the two fields that identify the item, so a caller doesn't need the whole row.
  // There is nothing else to send, hence the empty body.
  stillAccurate: (token: Token, { subject_type: type, id }: Pick<ReviewItem, 'subject_type' | 'id'>) =>
    appRequest(homeV1.stillAccurate(type, id), token, StillAccurateAnswer, 'post', {}),
  setWeekPreference: (token: Token, enabled: boolean) =>
    appRequest(homeV1.weekPreference, token, WeekPreferenceAnswer, 'patch', { enabled }),
  // The reason is part of the body for an approval too, as an empty text if there is none.
  // `surface` is the same for each decision sent from here.
  decide: (
    token: Token,
    { source, id }: Pick<DecisionRequest, 'source' | 'id'>,
    verdict: 'approve' | 'reject',
    reason: string,
  ) => appRequest(homeV1.decide, token, DecideAnswer, 'post', { source, id, verdict, reason, surface: 'today' }),
  // The answer holds nothing that is needed, so an empty body is accepted as well.
  snooze: (token: Token, id: number, hours: number) =>
    appRequest(homeV1.focusSnooze(id), token, anyObjectSchema, 'post', { hours }),
  // The reason may be empty. The drawer marks it as optional.
  dismiss: (token: Token, id: number, reason: string) =>
    appRequest(homeV1.focusDismiss(id), token, anyObjectSchema, 'post', { reason }),
  /** Replies to an invitation. Without an `occurrenceId`, the reply is for the whole series. */
  rsvp: (token: Token, eventId: Id, occurrenceId: Id | null | undefined, state: string) =>
    appRequest(calendarV1.rsvp(eventId), token, anyObjectSchema, 'post', {
      state,
      comment: '',
      decline_reason_key: '',
      ...(occurrenceId != null && { occurrence_id: occurrenceId }),
    }),
};
