import { Menu } from '@mantine/core';
import { CalendarPlus } from 'lucide-react';
import { useDispatch, useSelector } from 'react-redux';
import { selectAppAccessible } from '../../../bootstrap/bootstrapSelectors';
import { openInCalendar } from '../../../calendar/openInCalendar';
import { ActionsDropdownItem } from '../../../foundation/controls/ActionsDropdown';
import { Icon } from '../../../foundation/controls/Icon';
import { getUserTimeZone } from '../../../foundation/dates/timeZones';
import type { AppDispatch } from '../../../foundation/store/store';
import { fillTemplate } from '../../../foundation/text/fillTemplate';
import { translator } from '../../../foundation/text/translator';
import { ChipMenu } from './ChipMenu';
import { detectedTimeFor, formatDetectedTime } from './detectedTimeFor';
import { eventOfTime } from './eventOfTime';

interface DetectedTimeChipProps {
  text: string;
  sentAt?: number | string | null;
  messageText?: () => string;
}

/**
 * Matches texts whose time can be invalid, for example February 29 or UTC+15. Only these are checked before the time
 * becomes clickable, because the check is slow.
 */
const MAY_NOT_EXIST = /feb|[+-]/i;

/** Menu entry that adds the time to the calendar. Missing when the user has no calendar. */
function AddToCalendar({ text, sentAt, messageText = () => '' }: DetectedTimeChipProps) {
  const dispatch = useDispatch<AppDispatch>();
  const hasCalendar = useSelector(selectAppAccessible('calendar')) === true;
  if (!hasCalendar) return null;
  const add = () => {
    const time = detectedTimeFor(text, sentAt, getUserTimeZone());
    if (time) dispatch(openInCalendar({ newEvent: eventOfTime(time, text, messageText()) }));
  };
  const icon = <Icon icon={CalendarPlus} size={16} />;
  return <ActionsDropdownItem icon={icon} label={translator.__('chat_detected_add_to_calendar')} onClick={add} />;
}

/**
 * A time in a message. Its tooltip and its menu show the same time in the user's time zone. Add new actions for times
 * to this menu.
 */
export function DetectedTimeChip(props: DetectedTimeChipProps) {
  const { text, sentAt } = props;
  if (MAY_NOT_EXIST.test(text) && !detectedTimeFor(text, sentAt, getUserTimeZone())) return text;
  // The tooltip is computed only when it is needed, because time zone calculations are slow.
  const hint = () => {
    const zone = getUserTimeZone();
    const time = detectedTimeFor(text, sentAt, zone);
    return time ? fillTemplate('chat_detected_your_time', { time: formatDetectedTime(time, zone) }) : '';
  };
  const menu = () => (
    <>
      <Menu.Label>{hint()}</Menu.Label>
      <AddToCalendar {...props} />
    </>
  );
  return <ChipMenu text={text} kind="datetime" hint={hint} menu={menu} />;
}
