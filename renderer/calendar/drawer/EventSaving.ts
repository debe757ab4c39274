import { translator } from '../../foundation/text/translator';
import { AppRequestError } from '../../server/appRequest';
import type { Payload } from '../../server/chatAdapters/valueRules';
import type { Token } from '../../server/chatService/serviceAnswers';
import { isRefused } from '../../server/lostAnswers/fateOf';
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
  /** The server may have made the change all the same. */
  isUnanswered: boolean;
}

const isSame = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

/**
 * Saves what one opening of the editor holds, and never twice. After a lost answer the same is sent again with the same key
 * before anything else is: only then it is known whether what was edited since is a change of an event that there is.
 */
export class EventSaving {
  private failed: UnsettledAttempt | null;
  /** What an attempt has made, as it turned out later. Null when the server didn't say more of it. */
  private made: { event: CalendarEventDetail | null; guests: readonly string[] } | undefined;

  /** `unsettled` is what an earlier page has sent and heard no more of. */
  constructor(unsettled: UnsettledAttempt | null = null) {
    this.failed = unsettled;
  }

  /** What was sent last, until it has come to something. */
  get unsettled(): UnsettledAttempt | null {
    return this.failed;
  }

  /** Resolves with the server's warning, or an empty text. */
  async save(token: Token, draft: EventDraft, existing: CalendarEventDetail | null): Promise<string> {
    const { failed } = this;
    if (failed && isSame(failed.draft, draft)) return this.send(token, failed).then(this.warningFor(draft));
    if (failed?.isUnanswered) await this.settle(token, failed);
    if (this.made && !this.made.event) throw new AppRequestError(translator.__('calendar_made_before_edit'));
    const attempt = { draft, existing: this.made?.event ?? existing, key: crypto.randomUUID() };
    return this.send(token, attempt).then(this.warningFor(draft));
  }

  /** Sends a former attempt again. One that is refused now was never done. */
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
      const answer = await saveCalendarEvent(token, attempt.draft, attempt.existing, attempt.key);
      this.failed = null;
      return answer;
    } catch (failure) {
      this.failed = { ...attempt, isUnanswered: !isRefused(failure) };
      throw failure;
    }
  }

  /** People are invited with a new event alone. */
  private warningFor =
    ({ inviteeIds }: EventDraft) =>
    ({ warning }: Payload): string =>
      this.made && !isSame(this.made.guests, inviteeIds) ? translator.__('calendar_guests_as_sent') : asText(warning);
}
