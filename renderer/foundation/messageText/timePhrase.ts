/**
 * Patterns for English times and dates, to be used with the `i` flag. They limit the number of spaces between words,
 * because thousands of spaces would make the search extremely slow.
 */

const oneOf = (...words: string[]) => `(?:${words.join('|')})`;

const monthNames =
  'january february march april may june july august september october november december sept jan feb mar apr jun jul aug sep oct nov dec';
const weekdayNames =
  'monday mon tuesday tues tue wednesday wed thursday thurs thur thu friday fri saturday sat sunday sun';
const zoneNames =
  'pst pdt pt mst mdt mt cst cdt ct est edt et akst akdt hst utc gmt bst cest cet eest eet ist sgt hkt jst kst aest aedt aet nzst nzdt gst pkt';

const wordOf = (names: string) => String.raw`${oneOf(...names.split(' '))}\b\.?`;

export const MONTH = wordOf(monthNames);
export const WEEKDAY = wordOf(weekdayNames);
export const ZONE = oneOf(String.raw`(?:utc|gmt)\s?[+-]\s?\d{1,2}(?::?\d{2})?`, ...zoneNames.split(' '));

const DAY = String.raw`\d{1,2}(?:st|nd|rd|th)?`;
const MONTH_DATE = String.raw`(?:${MONTH}\s{1,4}${DAY}|${DAY}\s{1,4}(?:of\s{1,4})?${MONTH})(?:,?\s{1,4}\d{4})?`;
const DATE = oneOf(
  String.raw`(?:(?:next|this)\s{1,4})?${WEEKDAY}(?:,?\s{1,4}${MONTH_DATE})?`,
  MONTH_DATE,
  String.raw`\d{4}-\d{2}-\d{2}`,
  'today',
  'tonight',
  'tomorrow',
  'tmrw',
);
const HOUR = String.raw`\d{1,2}(?::\d{2})?`;
const TIME = oneOf(String.raw`${HOUR}\s?(?:[ap]m|[ap]\.m\.)`, String.raw`\d{1,2}:\d{2}`, 'noon', 'midnight');
const TO = String.raw`(?:\s?[-–—]\s?|\s{1,4}(?:to|until|till)\s{1,4})`;
const TIMES = String.raw`(?:(?:${TIME}|${HOUR})${TO}${TIME}|${TIME})(?:\s{1,4}${ZONE})?`;

/** A date with or without times, or times with or without a date. */
export const TIME_PHRASE = oneOf(
  String.raw`${DATE}(?:,?\s{1,4}(?:(?:at|from)\s{1,4}|@\s*)?${TIMES})?`,
  String.raw`${TIMES}(?:,?\s{1,4}(?:on\s{1,4})?${DATE})?`,
);
