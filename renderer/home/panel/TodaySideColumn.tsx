/*
 * Draws the second column of the Today panel: the schedule, time off, and either the week summary
 * or the kind moments. Placeholder rows replace the schedule card only while a load runs and no
 * date is known yet, so a reload with a known date keeps the card visible. A click in a card
 * stores what its dialog needs in local state, and the dialog, drawn beside the cards, clears that
 * state when it closes.
 */
import { useState } from 'react';
import type { TimeOff } from '../homeSchemas';
import { zonedDayNumber } from '../rules/todayLabels';
import { ScheduleCard } from '../schedule/ScheduleCard';
import type { ScheduleView } from '../todayModel';
import { KindMomentsCard, type Suggested } from '../you/KindMomentsCard';
import { LeaveRequestDialog } from '../you/LeaveRequestDialog';
import { RecognizeDialog } from '../you/RecognizeDialog';
import { TimeOffCard } from '../you/TimeOffCard';
import { WeekSummaryCard } from '../you/WeekSummaryCard';
import type { TodayPanelProps } from './TodayPanel';
import { TodaySkeleton } from './TodaySkeleton';

/**
 * The intersection makes `schedule` non-null. The panel mounts this column only while it has a
 * schedule, so the dialog state lasts no longer than that.
 */
export function TodaySideColumn(props: TodayPanelProps & { schedule: ScheduleView }) {
  const { schedule, now, online, busy, you, week, reload, open, openBrowser, onMessage } = props;
  const { integrationsPath } = schedule;
  // The state of the open dialog is stored here and not in the cards. Otherwise, the dialog would close when its card
  // disappears.
  const [leave, setLeave] = useState<TimeOff | null>(null);
  const [colleague, setColleague] = useState<Suggested | null>(null);
  const timeOff = you?.time_off;
  const leavePath = leave?.web_path;
  // `schedule.date` can be missing, but the leave dialog needs a day even then. The fallback cuts
  // the ISO string after ten characters, which leaves a date such as 2024-03-05.
  const today = schedule.date ?? new Date(zonedDayNumber(now, schedule.zone)).toISOString().slice(0, 10);
  return (
    <>
      {schedule.date || !schedule.loading ? (
        <ScheduleCard
          {...schedule}
          now={now}
          online={online}
          busy={busy}
          onMessage={onMessage}
          notes={props.notesAvailable}
          onRetry={() => {
            // Retrying loads two parts by name, because `reload` without an argument would load
            // the whole panel.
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
      {timeOff && <TimeOffCard timeOff={timeOff} online={online} onRequest={() => setLeave(timeOff)} />}
      {week && <WeekSummaryCard {...week} you={you} onMessage={onMessage} onClose={props.onCloseWeek} />}
      {you && !week && <KindMomentsCard you={you} online={online} onMessage={onMessage} onRecognize={setColleague} />}
      {leave && (
        <LeaveRequestDialog
          open
          types={leave.types}
          today={today}
          onClose={() => setLeave(null)}
          onSubmit={props.onRequestLeave}
          onOpenLeave={leavePath ? () => openBrowser(leavePath) : undefined}
        />
      )}
      {colleague && (
        <RecognizeDialog
          userId={colleague.user_id}
          name={colleague.name}
          onClose={() => setColleague(null)}
          onSend={(text, key) => props.onRecognize(colleague.user_id, text, key)}
        />
      )}
    </>
  );
}
