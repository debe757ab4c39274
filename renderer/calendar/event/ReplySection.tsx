/*
 * Collects the user's reply and sends it only when the save button is clicked. The unsent reply
 * belongs to the caller: each change passes a complete `EventReply` to `onReply`, and null drops
 * it. A chosen state opens the further fields, which depend on the event and on the calendar's
 * `rsvp` settings.
 */
import { Button, NativeSelect, Textarea } from '@mantine/core';
import { translator } from '../../foundation/text/translator';
import styles from './CalendarEvent.module.css';
import type { CalendarEventDetailsProps } from './CalendarEventDetails';
import type { EventReply, ReplyScope } from './eventReply';

type ReplySectionProps = Pick<
  CalendarEventDetailsProps,
  'detail' | 'config' | 'online' | 'busy' | 'reply' | 'onReply' | 'respond'
>;

const LONGEST_COMMENT = 500;

/**
 * States without an entry, "no" among them, get the label for declining.
 */
const stateLabels: Record<string, string> = { yes: 'calendar_accept', maybe: 'calendar_maybe' };
const scopeLabels: Record<ReplyScope, string> = {
  occurrence: 'calendar_this_occurrence',
  series: 'calendar_whole_series',
};

/**
 * Defined outside the component, so that React sees the same ref function at every render and
 * calls it only when the element appears or disappears. An inline function would run again after
 * each keystroke in the comment and scroll each time. The argument is null when the element is
 * removed, and some environments, such as jsdom, have no `scrollIntoView`.
 */
const bringIntoView = (buttons: HTMLElement | null) => buttons?.scrollIntoView?.({ block: 'nearest' });

/**
 * The user's reply to an invitation. A click on "Accept" or "Decline" doesn't send it yet, because a reason and a
 * comment may follow.
 */
export function ReplySection({ detail, config, online, busy, reply, onReply, respond }: ReplySectionProps) {
  const { rsvp } = config;
  const scopes = (['occurrence', 'series'] as const).filter((scope) => detail.rsvp_scopes.includes(scope));
  // Single events get a scope too, although the choice is shown only for recurring ones. If the
  // event offers only "series", or no scope at all, the result is "series".
  const firstScope = scopes.includes('occurrence') ? 'occurrence' : 'series';
  const written: EventReply = reply ?? { state: '', scope: firstScope, comment: '', reason: '' };
  // The first click turns the missing reply into a complete one. Later changes keep the other
  // values: going from "no" to "yes" empties the reason, but keeps the comment and the scope.
  const set = (part: Partial<EventReply>) => onReply({ ...written, ...part });
  const { state, scope, comment, reason } = written;

  const isNo = state === 'no';
  const lacksReason = isNo && rsvp.require_decline_reason && !reason;
  // As long as `state` is empty, the button marked as pressed is the answer in `detail.response`.
  // "Cancel" sets the reply to null, so the further fields disappear and that answer is marked
  // again.
  return (
    <section className={styles.reply} aria-label={translator.__('calendar_your_response')}>
      <h3>{translator.__('calendar_your_response')}</h3>
      <div className={styles.states}>
        {rsvp.states.map((each) => (
          <Button
            key={each}
            variant={each === (state || detail.response) ? 'light' : 'default'}
            aria-pressed={each === (state || detail.response)}
            disabled={!online || busy}
            onClick={() => set({ state: each, ...(each !== 'no' && { reason: '' }) })}
          >
            {translator.__(stateLabels[each] ?? 'calendar_decline')}
          </Button>
        ))}
      </div>
      {state && (
        <>
          {detail.recurring && (
            <NativeSelect
              label={translator.__('calendar_apply_to')}
              disabled={busy}
              data={scopes.map((value) => ({ value, label: translator.__(scopeLabels[value]) }))}
              value={scope}
              onChange={({ currentTarget }) => set({ scope: currentTarget.value as ReplyScope })}
            />
          )}
          {isNo && rsvp.decline_reasons.length > 0 && (
            <NativeSelect
              label={translator.__(
                rsvp.require_decline_reason ? 'calendar_reason_required' : 'calendar_reason_optional',
              )}
              disabled={busy}
              data={[
                { value: '', label: translator.__('calendar_choose_reason') },
                ...rsvp.decline_reasons.map(([value, label]) => ({ value, label })),
              ]}
              value={reason}
              onChange={({ currentTarget }) => set({ reason: currentTarget.value })}
            />
          )}
          {rsvp.allow_comment && (
            <Textarea
              label={translator.__('calendar_comment')}
              disabled={busy}
              maxLength={LONGEST_COMMENT}
              rows={3}
              value={comment}
              onChange={({ currentTarget }) => set({ comment: currentTarget.value })}
            />
          )}
          {/*
           * Scrolled into view after each choice, which changes the key. Below a long description, users would otherwise
           * not see "Save response", and think that "Accept" has sent the reply.
           */}
          <div key={state} ref={bringIntoView} className={styles.buttons}>
            <Button variant="default" disabled={busy} onClick={() => onReply(null)}>
              {translator.__('calendar_cancel')}
            </Button>
            <Button
              disabled={busy || !online || lacksReason}
              onClick={() => respond(state, scope, comment, isNo ? reason : '')}
            >
              {translator.__(busy ? 'calendar_saving' : 'calendar_save_response')}
            </Button>
          </div>
        </>
      )}
    </section>
  );
}
