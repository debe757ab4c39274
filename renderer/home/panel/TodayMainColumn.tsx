/*
 * Draws the main column of Today from the parts in the home state. The focus items and the
 * requests each have their own skeleton and error, so one can fail while the other stays usable.
 * Rows don't change the state themselves: they call the panel's callbacks, and the next render
 * shows the result. The message that nothing is waiting is derived from several parts together,
 * because one empty list doesn't prove it.
 */
import { CircleCheckBig } from 'lucide-react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { LastUpdateNotice } from '../../foundation/controls/LastUpdateNotice';
import { translator } from '../../foundation/text/translator';
import type { Verdict } from '../actions/todayActions';
import { FocusCard } from '../cards/FocusCard';
import { PickUpCard } from '../cards/PickUpCard';
import { ReviewCard } from '../cards/ReviewCard';
import { WaitingCards } from '../cards/WaitingCards';
import { YourNotesCard } from '../cards/YourNotesCard';
import type { DecisionRequest } from '../homeSchemas';
import type { TodaySelection } from '../todayModel';
import styles from './TodayMainColumn.module.css';
import type { TodayPanelProps } from './TodayPanel';
import { TodaySkeleton } from './TodaySkeleton';

/**
 * Used when the server's answer has no path of its own, or an empty one.
 */
const WAITING_PATH = '/inbox?view=waiting';

interface TodayMainColumnProps extends TodayPanelProps {
  /**
   * Only the length matters here: the hint about keys is offered when there is at least one row.
   */
  rowKeys: readonly string[];
  /**
   * With 0, a row can be reached with Tab; with -1, only code can focus it. Focus items, requests
   * and reviews all use this function.
   */
  tabIndexFor: (key: string) => 0 | -1;
  isHintShown: boolean;
  toggleHint: () => void;
  openRow: (selection: TodaySelection) => void;
  decideOrAsk: (request: DecisionRequest, verdict: Verdict) => void;
}

/** Shows requests and things to acknowledge. If they could not be loaded, shows the error. */
function Attention(props: TodayMainColumnProps) {
  const { state, schedule, now, online, busy, reload, open, openBrowser, tabIndexFor, openRow, decideOrAsk } = props;
  const { data, loading, error } = state.attention;
  const waiting = data?.waiting_on_you;
  const retry = () => reload('attention');
  // The skeleton appears only before the first data. During a later reload the old requests stay
  // on the screen.
  if (loading && !waiting) return <TodaySkeleton rows={4} />;
  // An error and rows can appear together, because a failed reload keeps the old data. A forbidden
  // response clears the data, so then only the error is left. If just some sources failed,
  // `degraded` isn't empty, and the same retry is offered above the rows.
  return (
    <>
      {error && <LastUpdateNotice loading={loading} error={error} populated={Boolean(waiting)} retry={retry} />}
      {waiting && waiting.degraded.length > 0 && (
        <p className={styles.line}>
          {translator.__('home_some_failed')}
          <button type="button" className={controls.link} onClick={retry}>
            {translator.__('drive_retry')}
          </button>
        </p>
      )}
      {waiting && (
        <WaitingCards
          waiting={waiting}
          now={now}
          online={online}
          busy={busy}
          tabIndexFor={tabIndexFor}
          zone={schedule?.zone ?? null}
          webPath={data.web_path || WAITING_PATH}
          onDetails={(row) => openRow({ kind: 'request', row })}
          onDecide={decideOrAsk}
          onOpen={open}
          onOpenBrowser={openBrowser}
        />
      )}
    </>
  );
}

/** Shows a message when no request or review is waiting, but not if the requests could not be loaded. */
function NothingToDo({ state: { focus, attention, review } }: Pick<TodayPanelProps, 'state'>) {
  // Missing reviews count as none, but missing requests don't: `waiting?.count` is then undefined
  // instead of 0, and no message appears.
  const waiting = attention.data?.waiting_on_you;
  // Ignores `loading`. Otherwise, the message that nothing is waiting would disappear for a moment at each reload.
  const isClear = waiting?.count === 0 && !review.data?.items.length && !waiting.degraded.length && !attention.error;
  if (!isClear) return null;
  // Only a focus list that has loaded and is empty allows the "all clear" message. Before loading,
  // the length is undefined, which differs from 0, so the more cautious line is shown.
  if (focus.data?.items.length !== 0 || focus.error) {
    return <p className={styles.line}>{translator.__('home_nothing_waiting')}</p>;
  }
  return (
    <div className={styles.clear}>
      <Icon icon={CircleCheckBig} size={32} strokeWidth={1.5} />
      <p>{translator.__('home_all_clear')}</p>
    </div>
  );
}

/** Everything that needs the user's attention, the most important first. */
export function TodayMainColumn(props: TodayMainColumnProps) {
  const { state, schedule, now, online, busy, reload, open, openBrowser, tabIndexFor, openRow } = props;
  const { focus, review } = state;
  // Null until the schedule has loaded, so the cards must be able to show times without a zone.
  const zone = schedule?.zone ?? null;
  // The focus card is drawn even without rows, so that it can offer a retry after a failure. A
  // forbidden part isn't reported to it as failed.
  return (
    <>
      {focus.loading && !focus.data ? (
        <TodaySkeleton rows={3} />
      ) : (
        <FocusCard
          online={online}
          busy={busy}
          tabIndexFor={tabIndexFor}
          rows={focus.data?.items ?? []}
          failed={focus.error !== null && !focus.forbidden}
          webPath={focus.data?.web_path ?? null}
          onRetry={() => reload('focus')}
          onDetails={(row) => openRow({ kind: 'focus', row })}
          onOpen={open}
          onOpenBrowser={openBrowser}
          onSnooze={props.snooze}
        />
      )}
      <Attention {...props} />
      {review.data && (
        <ReviewCard
          zone={zone}
          now={now}
          online={online}
          busy={busy}
          tabIndexFor={tabIndexFor}
          review={review.data}
          onStillAccurate={props.onStillAccurate}
          onOpenBrowser={openBrowser}
        />
      )}
      <NothingToDo state={state} />
      <PickUpCard
        items={props.pickUp}
        online={online}
        busy={busy}
        onDone={props.onActionDone}
        onOpenMeeting={props.onOpenMeeting}
      />
      <YourNotesCard notes={props.yourNotes} onOpen={props.onOpenMeeting} />
      {props.rowKeys.length > 0 && (
        <p className={styles.line}>
          <button type="button" className={controls.link} aria-expanded={props.isHintShown} onClick={props.toggleHint}>
            {translator.__('home_keys')}
          </button>
          {props.isHintShown && <span>{translator.__('home_keys_hint')}</span>}
        </p>
      )}
    </>
  );
}
