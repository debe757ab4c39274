import { useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { DAY_MS } from '../../../../common/durations';
import { ReminderTimePicker } from '../../../composer/scheduled/ReminderTimePicker';
import { formatSendAtLocal, minSendAtLocal, timeZoneDisplayName } from '../../../composer/scheduled/scheduleTimes';
import type { AppDispatch } from '../../../foundation/store/store';
import { fillTemplate } from '../../../foundation/text/fillTemplate';
import { closeReminderDialog, saveCustomReminderAsync } from './reminderThunks';
import { selectReminderDialog } from './savedSlice';

const YEAR_MS = 365 * DAY_MS;

export function ReminderTimePickerContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const dialog = useSelector(selectReminderDialog);
  const [bounds] = useState(() => {
    const now = Date.now();
    const zoneLabel = fillTemplate('chat_your_time_zone', { zone: timeZoneDisplayName() });
    return { minLocal: minSendAtLocal(now), maxLocal: formatSendAtLocal(now + YEAR_MS), zoneLabel };
  });
  return (
    <ReminderTimePicker
      {...bounds}
      saving={dialog?.saving ?? false}
      error={dialog?.error ?? null}
      onSave={(localTime) => void dispatch(saveCustomReminderAsync(localTime))}
      onClose={() => dispatch(closeReminderDialog())}
    />
  );
}
