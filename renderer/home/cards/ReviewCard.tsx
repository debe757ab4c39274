/*
 * Lists documents to review, each with a button to open it and a button to confirm it, as far as
 * the item allows them. The card passes the shared values on to every row and binds each
 * confirmation to its item. Both the rows and the count below them open their links through
 * `onOpenBrowser`. No state is kept here, so a confirmed row stays until the parent passes a new
 * `review`.
 */
import { Button } from '@mantine/core';
import { translator } from '../../foundation/text/translator';
import type { ReviewAnswer, ReviewItem } from '../homeSchemas';
import { reviewChangedLabel } from '../rules/dayEvents';
import { reviewRowKey } from '../rules/rowKeys';
import { joinParts, reviewDueLabel } from '../rules/todayLabels';
import { RowLead } from './RowLead';
import { ShowingCount } from './rowPieces';
import styles from './rows.module.css';
import { TodayCard } from './TodayCard';
import { TodayRow } from './TodayRow';

/**
 * The values that the card passes on unchanged to its rows.
 */
interface ReviewProps {
  zone: string | null;
  now: number;
  online: boolean;
  busy: boolean;
  onOpenBrowser: (address: string) => void;
}

interface ReviewRowProps extends ReviewProps {
  item: ReviewItem;
  tabIndex: 0 | -1;
  /**
   * Takes no item, because the card has already bound it.
   */
  onStillAccurate: () => void;
}

/** A document whose owner has to confirm that it is still accurate. */
function ReviewRow(props: ReviewRowProps) {
  const { item, tabIndex, zone, now, online, busy, onStillAccurate, onOpenBrowser } = props;
  // As a constant, `url` keeps its checked type inside the click handler.
  const { url, due_at: dueAt, changed_at: changedAt } = item;
  // Without a date of change, no label is made, and the falsy value goes into the list of parts.
  const changed = changedAt && reviewChangedLabel(changedAt, zone, now);
  return (
    <TodayRow
      rowKey={reviewRowKey(item)}
      name={item.title}
      tabIndex={tabIndex}
      lead={<RowLead icon="file-check" />}
      buttons={
        (url || item.can_mark) && (
          <>
            {url && (
              <Button size="xs" variant="default" onClick={() => onOpenBrowser(url)}>
                {translator.__('home_review_open')}
              </Button>
            )}
            {item.can_mark && (
              <Button size="xs" variant="default" disabled={!online || busy} onClick={onStillAccurate}>
                {translator.__('home_review_still_accurate')}
              </Button>
            )}
          </>
        )
      }
    >
      <span className={styles.title}>{item.title}</span>
      <p className={styles.note}>
        {joinParts([item.app_name, item.container_name, reviewDueLabel(dueAt, zone, now), changed])}
      </p>
    </TodayRow>
  );
}

interface ReviewCardProps extends ReviewProps {
  /**
   * Can hold fewer items than its `total`.
   */
  review: ReviewAnswer;
  tabIndexFor: (key: string) => 0 | -1;
  onStillAccurate: (item: ReviewItem) => void;
}

/**
 * `common` collects the zone, the time, `online`, `busy` and `onOpenBrowser`. A new field in
 * `ReviewProps` therefore reaches the rows without a change here.
 */
export function ReviewCard({ review, tabIndexFor, onStillAccurate, ...common }: ReviewCardProps) {
  const { items, total, web_path: webPath } = review;
  // Checks the items and not `total`, so the card is also missing if the total is above zero but
  // no item was sent.
  if (items.length === 0) return null;
  // The count needs `web_path` for its "See all" button. With 3 items and a total of 8 it appears;
  // with 3 of 3 `ShowingCount` renders nothing.
  return (
    <TodayCard title={translator.__('home_to_review')}>
      {items.map((item) => (
        <ReviewRow
          key={reviewRowKey(item)}
          {...common}
          item={item}
          tabIndex={tabIndexFor(reviewRowKey(item))}
          onStillAccurate={() => onStillAccurate(item)}
        />
      ))}
      {webPath && <ShowingCount shown={items.length} total={total} onSeeAll={() => common.onOpenBrowser(webPath)} />}
    </TodayCard>
  );
}
