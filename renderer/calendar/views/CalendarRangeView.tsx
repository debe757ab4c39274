import { memo, useState } from 'react';
import { useInterval } from '../../foundation/controls/useInterval';
import { AgendaView } from './AgendaView';
import type { CalendarPanelProps } from './CalendarPanel';
import { MonthView } from './MonthView';
import { TimeGrid } from './TimeGrid';

const CLOCK_EVERY_MS = 60_000;

export interface CalendarRangeViewProps
  extends Pick<
    CalendarPanelProps,
    'view' | 'days' | 'events' | 'sources' | 'select' | 'create' | 'complete' | 'dayAgenda' | 'retry'
  > {
  zone: string;
  canCreate: boolean;
  /** Opens the day view for this date. */
  day: (date: string) => void;
}

/**
 * Shows the events of the visible days. Renders only when its props change and, for the current time, once a minute.
 */
export const CalendarRangeView = memo(function CalendarRangeView(props: CalendarRangeViewProps) {
  const [now, setNow] = useState(Date.now);
  useInterval(true, CLOCK_EVERY_MS, () => setNow(Date.now()));
  if (props.view === 'agenda') return <AgendaView {...props} now={now} />;
  if (props.view === 'month') return <MonthView {...props} now={now} />;
  return <TimeGrid {...props} now={now} />;
});
