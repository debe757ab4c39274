/*
 * Draws the top of the Today panel: the title, a line that sums up the day, an optional status
 * suggestion, and the controls for reloading and for opening the web version. It keeps no state.
 * The summary is derived from the props at each render, and the buttons only call the panel's
 * callbacks.
 */
import { Globe, RefreshCw, Sun } from 'lucide-react';
import { ActionsDropdown, ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { calendarSummaryLines } from '../rules/dayEvents';
import { joinParts } from '../rules/todayLabels';
import styles from './TodayHeader.module.css';
import type { TodayPanelProps } from './TodayPanel';

type TodayHeaderProps = Pick<
  TodayPanelProps,
  'state' | 'schedule' | 'now' | 'online' | 'busy' | 'statusSuggestion' | 'reload' | 'openBrowser'
>;

function daySummary({ state, schedule, now }: TodayHeaderProps): string {
  const waiting = state.attention.data?.waiting_on_you;
  // The 0 is only a placeholder while no requests have loaded. `counts` is undefined then, so the
  // 0 is not shown.
  const { count: decide = 0 } = waiting?.to_decide ?? {};
  const counts = waiting && translateFormat('home_counts', { decide, acknowledge: waiting.to_acknowledge_count });
  // The calendar lines come before the counts. Either side can be missing, so `joinParts` has to
  // accept undefined.
  return joinParts([...(schedule ? calendarSummaryLines(schedule, now) : []), counts]);
}

export function TodayHeader(props: TodayHeaderProps) {
  // `reload` without an argument concerns the whole panel, whereas the cards name the part to
  // retry. The click handler wraps it so that the click event isn't passed as the part.
  const { online, busy, statusSuggestion, reload, openBrowser } = props;
  const refresh = translator.__('home_refresh');
  return (
    <header className={styles.header}>
      <div className={styles.words}>
        <h1>
          <Icon icon={Sun} size={24} />
          {translator.__('home_title')}
        </h1>
        <p>{daySummary(props)}</p>
        {statusSuggestion && (
          <p className={styles.suggestion}>
            {statusSuggestion.text}{' '}
            <button type="button" className={controls.link} disabled={!online || busy} onClick={statusSuggestion.run}>
              {statusSuggestion.action}
            </button>
          </p>
        )}
      </div>
      <div className={styles.tools}>
        <button
          type="button"
          className={controls.iconButton}
          title={refresh}
          aria-label={refresh}
          disabled={!online}
          onClick={() => reload()}
        >
          <Icon icon={RefreshCw} />
        </button>
        <ActionsDropdown label={translator.__('home_more')} tooltip>
          <ActionsDropdownItem
            icon={<Icon icon={Globe} />}
            label={translator.__('home_open_web')}
            onClick={() => openBrowser('/')}
          />
        </ActionsDropdown>
      </div>
    </header>
  );
}
