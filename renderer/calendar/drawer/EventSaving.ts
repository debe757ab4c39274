import { translator } from '../../foundation/text/translator';
import { AppRequestError } from '../../server/appRequest';
import type { Payload } from '../../server/chatAdapters/valueRules';
import type { Token } from '../../server/chatService/serviceAnswers';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { CalendarEventDetail } from '../calendarSchemas';
import { saveCalendarEvent } from '../calendarService';
import type { EventDraft } from '../event/eventDraft';
import { asText } from '../looseFields';

interface Attempt {
  draft: EventDraft;
  /** Null for a new event. */
  existing: CalendarEventDetail | null;
  key: string;
}

interface UnsettledAttempt extends Attempt {
  /** True when the server may have saved the event, because it has not rejected the request. */
  isUnanswered: boolean;
}

const isSame = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

/**
 * Saves an event, but never creates it twice. After a lost response, first repeats the earlier request with the same
 * idempotency key, to find out whether the event exists.
 */
export class EventSaving {
  private failed: UnsettledAttempt | null;
  /**
   * Set when `settle` has found that the event was saved after all. `event` is null if the response doesn't contain it.
   */
  private made: { event: CalendarEventDetail | null; guests: readonly string[] } | undefined;

  /** `unsettled` is the request that had not succeeded yet when the page was closed. */
  constructor(unsettled: UnsettledAttempt | null = null) {
    this.failed = unsettled;
  }

  /** The last request if it has not succeeded yet. Otherwise null. */
  get unsettled(): UnsettledAttempt | null {
    return this.failed;
  }

  /** Resolves with a warning for the user, or with an empty string. */
  async save(token: Token, draft: EventDraft, existing: CalendarEventDetail | null): Promise<string> {
    const { failed } = this;
    if (failed && isSame(failed.draft, draft)) return this.send(token, failed).then(this.warningFor(draft));
    if (failed?.isUnanswered) await this.settle(token, failed);
    if (this.made && !this.made.event) throw new AppRequestError(translator.__('calendar_made_before_edit'));
    const attempt = { draft, existing: this.made?.event ?? existing, key: crypto.randomUUID() };
    return this.send(token, attempt).then(this.warningFor(draft));
  }

  /**
   * Repeats a request whose response was lost. If the server rejects the request now, the event was never created or
   * changed.
   */
  private async settle(token: Token, attempt: Attempt): Promise<void> {
    try {
      const { event } = await this.send(token, attempt);
      this.made = { event: CalendarEventDetail.safeParse(event).data ?? null, guests: attempt.draft.inviteeIds };
    } catch (failure) {
      if (!isRefused(failure)) throw failure;
    }
  }

  private async send(token: Token, attempt: Attempt): Promise<Payload> {
    this.failed = { ...attempt, isUnanswered: true };
    try {
      const response = await saveCalendarEvent(token, attempt.draft, attempt.existing, attempt.key);
      this.failed = null;
      return response;
    } catch (failure) {
      this.failed = { ...attempt, isUnanswered: !isRefused(failure) };
      throw failure;
    }
  }

  /**
   * Returns the warning to show after saving, for example that the event has the guests of the first attempt and not
   * the latest ones.
   */
  private warningFor =
    ({ inviteeIds }: EventDraft) =>
    ({ warning }: Payload): string =>
      this.made && !isSame(this.made.guests, inviteeIds) ? translator.__('calendar_guests_as_sent') : asText(warning);
}
