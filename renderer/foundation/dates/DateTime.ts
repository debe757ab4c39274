import dayjs, { type Dayjs } from 'dayjs';
import timezone from 'dayjs/plugin/timezone';
import utc from 'dayjs/plugin/utc';
import { MINUTE_MS } from '../../../common/durations';
import { Conf } from '../config/Conf';
import { storage } from '../session/storage';
import { localeDateFormat, localeTimeFormat, setDateLocale, twelveHourFormat } from './dateLocale';
import { getUserTimeZone, resolveTimeZone } from './timeZones';
import { dayDifference, zonedClock } from './zonedClock';

dayjs.extend(utc);
dayjs.extend(timezone);

const DEFAULT_DATE_FORMAT = 'MM/DD/YYYY';

/** Maps the tenant's date settings to patterns of the date library. */
const dateFormatTable: Readonly<Record<string, string>> = {
  'MM/DD/YYYY': DEFAULT_DATE_FORMAT,
  'DD/MM/YYYY': 'DD/MM/YYYY',
  'YYYY/MM/DD': 'YYYY/MM/DD',
  'DD.MM.YYYY': 'DD.MM.YYYY',
  'Mon DD, YYYY': 'MMM DD, YYYY',
  'Day Mon DD, YYYY': 'ddd MMM DD, YYYY',
  'Day, DD.MM.YYYY': 'ddd, DD.MM.YYYY',
};

/** If the tenant has set no date format, dates have the usual format of the language. */
const datePattern = (setting?: string) =>
  (setting ? Object.hasOwn(dateFormatTable, setting) && dateFormatTable[setting] : localeDateFormat()) ||
  DEFAULT_DATE_FORMAT;

const timePattern = (setting?: string) => {
  if (!setting) return localeTimeFormat();
  return setting === '24HRS' ? 'H:mm' : twelveHourFormat();
};

/**
 * Cache of formatted times, because lists show the same times repeatedly and formatting is slow. The keys leave out
 * seconds, because no pattern shows them.
 */
const written = new Map<string, string>();
const MOST_WRITTEN = 2000;

/** A time that is shown in the user's time zone, formats and language. */
export class DateTime {
  readonly timeStamp: number;
  readonly timeZone: string;
  readonly dateFormat: string;
  readonly timeFormat: string;

  constructor(stamp: number | string = Date.now(), zone?: string, dateFormat?: string, timeFormat?: string) {
    setDateLocale(storage.Get('appLanguage'));
    const settings = Conf.Get();
    this.timeStamp = this.autoCorrectTimeStamp(stamp);
    this.timeZone = resolveTimeZone(zone) ?? getUserTimeZone();
    this.dateFormat = datePattern(dateFormat ?? settings.DateFormat);
    this.timeFormat = timePattern(timeFormat ?? settings.TimeFormat);
  }

  /** Converts a timestamp with ten digits from seconds to milliseconds. */
  autoCorrectTimeStamp(stamp: number | string): number {
    const whole = Number.parseInt(String(stamp), 10);
    return String(whole).length === 10 ? whole * 1000 : whole;
  }

  valueOf(): number {
    return this.timeStamp;
  }

  toString(): string {
    return this.getZonedDate().locale('en').format('ddd MMM DD YYYY HH:mm:ss [GMT]ZZ');
  }

  toLogString(): string {
    return `${this.getZonedDate().locale('en').format('YYYY-MM-DD HH:mm:ss Z')} ${this.timeZone}`;
  }

  getZonedDate(): Dayjs {
    return dayjs(this.timeStamp).tz(this.timeZone);
  }

  getZonedNow(): Dayjs {
    return dayjs().tz(this.timeZone);
  }

  isToday(): boolean {
    return dayDifference(this.timeStamp, Date.now(), this.timeZone) === 0;
  }

  isYesterday(): boolean {
    return dayDifference(this.timeStamp, Date.now(), this.timeZone) === -1;
  }

  isSameDay(other: DateTime = new DateTime()): boolean {
    if (!(other instanceof DateTime)) {
      throw new Error('Previous date object should be of same instance type i.e., of DateTime class');
    }
    return dayDifference(this.timeStamp, other.timeStamp, this.timeZone) === 0;
  }

  /** Formats the time with a pattern of the date library. Seconds and the UTC offset aren't supported. */
  private show(pattern: string): string {
    const key = [Math.floor(this.timeStamp / MINUTE_MS), this.timeZone, pattern, dayjs.locale()].join('|');
    const known = written.get(key);
    if (known !== undefined) return known;
    const text = dayjs.utc(zonedClock(this.timeStamp, this.timeZone)).format(pattern);
    if (written.size >= MOST_WRITTEN) written.clear();
    written.set(key, text);
    return text;
  }

  showDate(): string {
    return this.show(this.dateFormat);
  }

  showTime(): string {
    return this.show(this.timeFormat);
  }

  showDateAndTime(): string {
    return `${this.showDate()} ${this.showTime()}`;
  }

  showTimeOrBothBasedOnToday(): string {
    return this.isToday() ? this.showTime() : this.showDateAndTime();
  }

  getHours(): number {
    return new Date(zonedClock(this.timeStamp, this.timeZone)).getUTCHours();
  }

  /** For example "3 hours ago", or "3 hours" with `isBare`. */
  getAgo(isBare = false): string {
    return dayjs(this.timeStamp).fromNow(isBare);
  }

  diffHours(): number {
    return dayjs().diff(this.timeStamp, 'hour');
  }
}
