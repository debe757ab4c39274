import { Menu } from '@mantine/core';
import { getUserTimeZone } from '../../../foundation/dates/timeZones';
import { fillTemplate } from '../../../foundation/text/fillTemplate';
import { ChipMenu } from './ChipMenu';
import { detectedTimeFor, formatDetectedTime } from './detectedTimeFor';

interface DetectedTimeChipProps {
  text: string;
  sentAt?: number | string | null;
}

/** A leap day and a distance from UTC may be written that don't exist; any other time is sure to be one. */
const MAY_NOT_EXIST = /feb|[+-]/i;

/** Tells when a written time is for the reader. What can be done with a time gets its entry here. */
export function DetectedTimeChip({ text, sentAt }: DetectedTimeChipProps) {
  if (MAY_NOT_EXIST.test(text) && !detectedTimeFor(text, sentAt, getUserTimeZone())) return text;
  // Worked out once somebody looks: calendars are slow, and most people never do.
  const hint = () => {
    const zone = getUserTimeZone();
    const time = detectedTimeFor(text, sentAt, zone);
    return time ? fillTemplate('chat_detected_your_time', { time: formatDetectedTime(time, zone) }) : '';
  };
  return <ChipMenu text={text} kind="datetime" hint={hint} menu={() => <Menu.Label>{hint()}</Menu.Label>} />;
}
