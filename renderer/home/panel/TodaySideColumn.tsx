import { ScheduleCard } from '../schedule/ScheduleCard';
import type { ScheduleView } from '../todayModel';
import { KindMomentsCard } from '../you/KindMomentsCard';
import { TimeOffCard } from '../you/TimeOffCard';
import { WeekSummaryCard } from '../you/WeekSummaryCard';
import type { TodayPanelProps } from './TodayPanel';
import { TodaySkeleton } from './TodaySkeleton';

/** The schedule, and below it what there is of the person and their colleagues. */
export function TodaySideColumn(props: TodayPanelProps & { schedule: ScheduleView }) {
  const { schedule, now, online, busy, you, week, reload, open, openBrowser, onMessage } = props;
  const { integrationsPath } = schedule;
  const today = schedule.date ?? new Date(now).toISOString().slice(0, 10);
  return (
    <>
      {schedule.date || !schedule.loading ? (
        <ScheduleCard
          {...schedule}
          {...{ now, online, busy, onMessage }}
          notes={props.notesAvailable}
          onRetry={() => {
            reload('schedule');
            reload('connected');
          }}
          onAllInvites={() => open('/apps/calendar?panel=invites')}
          onConnect={() => integrationsPath && openBrowser(integrationsPath)}
          actions={{ onOpen: open, onJoin: openBrowser, onAnswer: props.answer, onNotes: props.takeNotes }}
          reminders={props.reminders}
          reminderActions={props.reminderActions}
        />
      ) : (
        <TodaySkeleton rows={4} />
      )}
      {you?.time_off && (
        <TimeOffCard
          timeOff={you.time_off}
          {...{ today, online }}
          onRequest={props.onRequestLeave}
          onOpenLeave={openBrowser}
        />
      )}
      {week && <WeekSummaryCard {...week} {...{ you, onMessage }} onClose={props.onCloseWeek} />}
      {you && !week && <KindMomentsCard {...{ you, online, onMessage }} onRecognize={props.onRecognize} />}
    </>
  );
}
