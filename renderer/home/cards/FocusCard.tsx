/*
 * Draws the focus items as one card, with the first item in a larger row that has buttons and the
 * others in plain rows below it. The card keeps no state and reports each click to its caller.
 * Without items it shows either a retry message or nothing, depending on `failed`.
 */
import { Button } from '@mantine/core';
import controls from '../../foundation/controls/controls.module.css';
import { translator } from '../../foundation/text/translator';
import type { FocusItem } from '../homeSchemas';
import { focusRowKey } from '../rules/rowKeys';
import { joinParts } from '../rules/todayLabels';
import { SNOOZE_HOURS } from '../rules/todayPresets';
import styles from './FocusCard.module.css';
import { RowLead } from './RowLead';
import { RowTitleButton, SampleBadge, SeeAllButton } from './rowPieces';
import rowStyles from './rows.module.css';
import { TodayCard } from './TodayCard';
import { TodayRow } from './TodayRow';

interface FocusCardProps {
  rows: readonly FocusItem[];
  /**
   * Matters only while `rows` is empty. Items that are already there stay visible after a failure.
   */
  failed: boolean;
  /**
   * Without a path, the card has no "See all" button.
   */
  webPath: string | null;
  online: boolean;
  busy: boolean;
  /**
   * Gives 0 for a row that the Tab key can reach, and -1 for a row that only code or a click can
   * focus.
   */
  tabIndexFor: (key: string) => 0 | -1;
  onRetry: () => void;
  onDetails: (row: FocusItem) => void;
  onOpen: (path: string) => void;
  onOpenBrowser: (path: string) => void;
  onSnooze: (row: FocusItem, hours: number) => void;
}

/**
 * The words are the same in the large row and in the plain ones, so both use this component.
 */
function FocusWords({ row, onDetails }: { row: FocusItem; onDetails: FocusCardProps['onDetails'] }) {
  return (
    <>
      <RowTitleButton row={row} onDetails={() => onDetails(row)} />
      <SampleBadge row={row} />
      <p className={rowStyles.note}>{joinParts([row.summary, row.waiting_label])}</p>
    </>
  );
}

function FirstRow({
  row,
  online,
  busy,
  tabIndexFor,
  onDetails,
  onOpen,
  onSnooze,
}: FocusCardProps & { row: FocusItem }) {
  // Either button can be missing. Only snoozing is blocked while offline or busy; the button of
  // `action` keeps working, because it just hands over a path.
  const { action } = row;
  // `undefined` leaves the attribute out. With `false`, React would write `data-urgent="false"`,
  // and a style that only checks for the attribute would still match.
  return (
    <div className={styles.first} data-urgent={row.high_priority || undefined}>
      <TodayRow
        rowKey={focusRowKey(row)}
        name={row.title}
        tabIndex={tabIndexFor(focusRowKey(row))}
        buttons={
          (action || row.can_snooze) && (
            <>
              {action && (
                <Button size="xs" onClick={() => onOpen(action.path)}>
                  {action.label}
                </Button>
              )}
              {row.can_snooze && (
                <Button
                  size="xs"
                  variant="default"
                  disabled={!online || busy}
                  onClick={() => onSnooze(row, SNOOZE_HOURS)}
                >
                  {translator.__('home_snooze_4h')}
                </Button>
              )}
            </>
          )
        }
      >
        <FocusWords row={row} onDetails={onDetails} />
      </TodayRow>
    </div>
  );
}

/** The most important items of the day. The first one is larger. */
export function FocusCard(props: FocusCardProps) {
  const { rows, failed, webPath, tabIndexFor, onRetry, onDetails, onOpenBrowser } = props;
  // Three rows give one `first` and two `others`. An empty list leaves `first` undefined, which
  // the next check relies on.
  const [first, ...others] = rows;
  if (!first) {
    return failed ? (
      <p className={styles.failed} role="status">
        {translator.__('home_focus_failed')}
        <button type="button" className={controls.link} onClick={onRetry}>
          {translator.__('drive_retry')}
        </button>
      </p>
    ) : null;
  }
  // `{...props}` also contains the whole `rows` list, but the first row reads only its own `row`.
  return (
    <TodayCard
      title={translator.__('home_do_this_first')}
      action={webPath && <SeeAllButton onClick={() => onOpenBrowser(webPath)} />}
    >
      <FirstRow key={focusRowKey(first)} {...props} row={first} />
      {others.length > 0 && <p className={styles.then}>{translator.__('home_then')}</p>}
      {others.map((row) => (
        <TodayRow
          key={focusRowKey(row)}
          rowKey={focusRowKey(row)}
          name={row.title}
          tabIndex={tabIndexFor(focusRowKey(row))}
          lead={<RowLead icon="bolt" />}
        >
          <FocusWords row={row} onDetails={onDetails} />
        </TodayRow>
      ))}
    </TodayCard>
  );
}
